// Small pages, exported in the formats that they are offered in, and read back: a file says what the page says, in its order.
import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { convertDocxToDoc } from '#shared/documents/docx/docx-to-page.ts';
import type { RenderedFormat } from '#shared/exports/export-route.ts';
import { sheetDocumentHtml, sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { loadWorkbookLibrary, readWorkbook } from '../sheets/workbook-library.ts';
import { startExports, type TestExports } from './test-exports.ts';
import { wordsOfSheets } from './test-pdf.ts';

/**
 * All tests share this one workspace and its browser, so every test stores its page before it asks
 * for an export; what an earlier one left under the same name is overwritten.
 */
let exports: TestExports;
beforeAll(async () => void (exports = await startExports()));
afterAll(() => exports.end());

/**
 * `kind` names both the folder and the stylesheet in it, so it has to be one that `startExports`
 * has put among the static files.
 */
const page = (kind: string, body: string) =>
  `<!doctype html><html lang="en"><title>Page</title><link rel="stylesheet" href="/static/${kind}/${kind}-widget.css">${body}</html>`;
const doc = (...blocks: string[]) =>
  page(
    'doc',
    `<article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-look="modern"><section data-lx-doc-tab>${blocks.join('')}</section></article>`,
  );
/**
 * Boxes stand side by side, 28% wide and 30% apart: they begin at 5%, 35% and 65%, and the third
 * ends at 93%. A fourth would begin at 95% and run over the slide's edge.
 */
const slide = (...boxes: string[]) => {
  const placed = boxes.map(
    (content, at) =>
      `<div data-lumivex-box style="left:${5 + at * 30}%;top:10%;width:28%;height:70%">${content}</div>`,
  );
  return page(
    'presentation',
    `<div data-lx-visual="presentation@v1" data-lumivex-presentation><section data-lumivex-slide data-lumivex-canvas>${placed.join('')}</section></div>`,
  );
};
/**
 * The tab's name matters: the `xlsx` reader below looks for its sheet as `Sheets.Costs`.
 */
const sheet = (...rows: string[]) => sheetDocumentHtml('Page', [sheetTabHtml('Costs', rows.join(''))]);

/** Without letters: a computer may have no font for those of formulas. */
const FORMULA =
  '<span data-lx-equation="inline" data-lx-tex="10^{2}"><math><msup><mn>10</mn><mn>2</mn></msup></math></span>';
/**
 * The annotation stands before the general tag in the pattern, so it goes together with its
 * content. Were only its tags taken away, the source of a formula would be left among the words.
 */
const wordsOf = (markup: string) =>
  markup
    .replace(/<msup><mn>10<\/mn><mn>2<\/mn><\/msup>/g, '102')
    .replace(/<annotation.*?<\/annotation>|<[^>]*>/gs, '');

/**
 * One reader for each format. They may differ in spacing, since the comparison drops white space,
 * but they have to keep the order in which the file holds its words.
 */
const READ: Record<RenderedFormat, (file: Uint8Array) => string | Promise<string>> = {
  docx(file) {
    const { html } = convertDocxToDoc(file, { title: 'Page', keepPicture: (name) => name });
    // What stands before the first section, such as the title, isn't part of the page's words.
    return wordsOf(html.slice(html.indexOf('<section')));
  },
  pptx(file) {
    // The digit right after `slide` keeps out the other entries below that folder, such as
    // `_rels/slide1.xml.rels`.
    const slides = Object.entries(unzipSync(file)).filter(([name]) => /^ppt\/slides\/slide\d/.test(name));
    // Newer content is stored twice, as a choice and as a fallback for older programs. Without the
    // choices, each of its words counts once.
    const markup = slides.map(([, part]) => strFromU8(part).replace(/<mc:Choice.*?<\/mc:Choice>/gs, ''));
    // The text is taken as it stands in the XML, without decoding entities: an ampersand in a test
    // page would come back as `&amp;` and not match.
    return markup.flatMap((part) => [...part.matchAll(/<a:t>([^<]*)/g)].map(([, text]) => text)).join('');
  },
  pdf: async (file) => (await wordsOfSheets(file)).join(''),
  async xlsx(file) {
    const library = await loadWorkbookLibrary();
    const { Sheets } = readWorkbook(library, file, {}, 'de');
    // This gives cells as they are shown, so 12.5 comes back as "12.50". The tab between them is
    // white space, which the comparison drops.
    return library.utils.sheet_to_csv(Sheets.Costs!, { FS: '\t' });
  },
  // Commas go wherever they stand, also within a cell, so a sheet that is tested as CSV can't
  // expect words with a comma.
  csv: (file) =>
    strFromU8(file)
      .replace(/[\ufeff"]/g, '')
      .replaceAll(',', ''),
};

test.each<[what: string, html: string, words: string, formats: RenderedFormat[]]>([
  [
    'a bill whose sums stand beside their labels',
    doc(
      '<p>Ada Lee<br>2 Quay</p><h1>Bill</h1>',
      '<table><tr><td><p>Rent</p><p><br></p><p>Water</p></td><td><p>700</p><p><br></p><p>30</p></td></tr></table>',
      '<p>Please pay by <b>14 April</b>.</p><ul><li>Cash<ul><li>Coins</li></ul></li></ul><p>Yours</p>',
    ),
    'Ada Lee 2 Quay Bill Rent Water 700 30 Please pay by 14 April. Cash Coins Yours',
    ['docx', 'pptx', 'pdf'],
  ],
  [
    'columns, folded text and cells that span others',
    doc(
      '<div style="display:flex"><div style="flex:1"><p>Left</p><p>below</p></div><div style="flex:1"><p>Right</p></div></div>',
      '<details><summary>More</summary><p>Inside</p></details>',
      '<table><tr><th colspan="2">Head</th></tr><tr><td rowspan="2">Both</td><td>Up</td></tr><tr><td>Down</td></tr></table>',
    ),
    'Left below Right More Inside Head Both Up Down',
    ['docx', 'pptx', 'pdf'],
  ],
  [
    'a slide with points, a formula and a table',
    slide(
      '<h1>Rivers</h1><ul><li>Rhine</li><li>Elbe</li></ul>',
      `<p>Since ${FORMULA} grows</p>`,
      '<table><tr><th>Name</th><th>km</th></tr><tr><td>Rhine</td><td>1,233</td></tr></table>',
    ),
    'Rivers Rhine Elbe Since 102 grows Name km Rhine 1,233',
    ['pptx', 'pdf', 'docx'],
  ],
  [
    'a sheet with days and sums',
    sheet(
      '<tr><td>Day</td><td>Sum</td></tr>',
      '<tr><td data-lx-grid-value="35492">3-Mar-97</td><td data-lx-grid-value="12.5">12.50</td></tr>',
      '<tr><td data-lx-grid-value="46084">03.03.2026</td><td data-lx-grid-formula="=B2*2" data-lx-grid-value="25">25.00</td></tr>',
    ),
    'Day Sum 3-Mar-97 12.50 03.03.2026 25.00',
    ['xlsx', 'csv', 'pdf'],
  ],
])('%s', { timeout: 120_000 }, async (_, html, words, formats) => {
  exports.put('Page.html', html);
  // Compatible characters are folded first, so a raised ² becomes a plain 2. Then white space,
  // bullets and carets go: "10^2" and "10 ²" both end as "102". What is left to compare is the
  // characters and their order.
  const bare = (text: string) => text.normalize('NFKC').replace(/[\s•◦▪^]+/g, '');
  const said: Partial<Record<RenderedFormat, string>> = {};
  for (const format of formats)
    said[format] = bare(await READ[format](await exports.file('Page.html', { format })));
  // All formats are compared at once, so a failure shows which of them differ and which agree.
  expect(said).toEqual(Object.fromEntries(formats.map((format) => [format, bare(words)])));
});

test('captions of a Word file count themselves, and its films lead to where they are shown', async () => {
  const drawn = '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="60"><path d="M0 0h90v60z"/></svg>';
  // The drawing has double quotes of its own, which would end the `src` attribute if they weren't
  // encoded.
  const picture = `<img src="data:image/svg+xml,${encodeURIComponent(drawn)}" alt="">`;
  exports.put(
    'Captions.html',
    doc(
      `<figure>${picture}<figcaption data-lx-caption="figure">Quay</figcaption></figure>`,
      '<table><caption><figcaption data-lx-caption="table">Sums</figcaption></caption><tr><th>Rent<th>Water<tr><td>700<td>30</table>',
      '<div data-veskarune-embed="youtube" data-original-url="https://films.example/1">Film</div>',
    ),
  );
  const file = await exports.file('Captions.html', { format: 'docx' });
  const { html } = convertDocxToDoc(file, { title: 'Page', keepPicture: (name) => name });
  // A caption may hold markup around or before its words, so the whole content is caught up to the
  // closing tag and `wordsOf` strips it afterwards.
  const captions = Array.from(html.matchAll(/data-lx-caption="(\w+)"[^>]*>(.*?)<\/figcaption>/g));
  expect(captions.map(([, kind, words]) => `${kind}: ${wordsOf(words!)}`)).toEqual([
    'figure: Quay',
    'table: Sums',
  ]);
  expect(html).toContain('<a href="https://films.example/1">');
});

test('what refers to a figure or a page follows in the office program, and is such a reference again when the file comes back', async () => {
  // `sums` is the id of the table's caption below; both fields point to it, one for its number and
  // one for its page.
  const field = (kind: string, shown: string) =>
    `<span data-lx-field="${kind}" data-lx-ref="sums" contenteditable="false">${shown}</span>`;
  exports.put(
    'References.html',
    doc(
      `<p>See Table ${field('number-of', '1')} on page ${field('page-of', '1')}.</p>`,
      '<table><caption><figcaption id="sums" data-lx-caption="table">Sums</figcaption></caption><tr><th>Rent<th>Water<tr><td>700<td>30</table>',
    ),
  );
  const file = await exports.file('References.html', { format: 'docx' });
  const written = strFromU8(unzipSync(file)['word/document.xml']!);
  const places = Array.from(written.matchAll(/<w:bookmarkStart w:name="([^"]*)"/g), ([, name]) => name);
  // Takes `REF` and `PAGEREF` alike, and catches the name of the bookmark that follows.
  const fields = Array.from(written.matchAll(/<w:instrText[^>]*>\s*(?:PAGE)?REF\s+(\w+)/g), ([, name]) => name);
  // The count is needed too: with no fields at all, the list of those without a bookmark would
  // also be empty.
  expect([fields.length, fields.filter((name) => !places.includes(name))]).toEqual([2, []]);
  const { html } = convertDocxToDoc(file, { title: 'Page', keepPicture: (name) => name });
  // The id needn't be `sums` any more. The `\1` only asks that the caption has the same id that
  // the reference names.
  expect(html).toMatch(
    /See Table <span data-lx-field="number-of" data-lx-ref="(\w+)"[^>]*>1<\/span>.*<figcaption [^>]*id="\1"/s,
  );
});
