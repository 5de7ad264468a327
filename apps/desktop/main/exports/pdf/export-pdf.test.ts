// What is printed, read from the PDF itself: the paper, what stands on each sheet, and in its margins.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startExports, type TestExports } from '../test-exports.ts';
import {
  aboveFoot,
  codeOnLastSheet,
  hasPoppler,
  leftOf,
  paperOf,
  picturesOn,
  wordsOfSheets,
} from '../test-pdf.ts';

/**
 * One set of exports serves all tests here. It is started once, and ended after the last test.
 */
let exports: TestExports;
beforeAll(async () => void (exports = await startExports()));
afterAll(() => exports.end());

/**
 * `kind` picks the widget's style sheet. `style` comes after it in the head, so at equal weight
 * the rules of a test win.
 */
const page = (style: string, body: string, kind = 'doc') =>
  `<!doctype html><html lang="en"><head><title>Page</title><link rel="stylesheet" href="/static/${kind}/${kind}-widget.css"><style>${style}</style></head><body>${body}</body></html>`;

/**
 * Stores the page under its name, exports it the way the app is asked for a file, and gives the
 * words of the PDF with one string for each sheet. An empty sheet is an empty string.
 */
async function print(
  name: string,
  html: string,
  qrUrl?: string,
): Promise<{ pdf: Uint8Array; sheets: string[] }> {
  exports.put(`${name}.html`, html);
  const pdf = await exports.file(`${name}.html`, { format: 'pdf', qrUrl });
  return { pdf, sheets: await wordsOfSheets(pdf) };
}

test('a document is printed on its own paper, and its margins, contents and numbers tell the pages of the print', async () => {
  const number = '<span data-lx-field="page">1</span>';
  const { pdf, sheets } = await print(
    'Report',
    page(
      '@page { size: letter; margin: 2in } @page :first { margin: 0 }',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged" data-lx-watermark="DRAFT"
        data-lx-page-size="b5" data-lx-page-orientation="landscape" data-lx-page-margin="0.5in">
      <section data-lx-doc-tab data-lx-page-number-format="roman">
        <header data-lx-doc-header><p>Ours</p></header>
        <nav data-lx-toc><a href="#end">The end <span data-lx-field="page-of" data-lx-ref="end">99</span></a></nav>
        <p style="height:8in">One</p><p style="height:5in">Two</p><h2 id="end">End</h2>
        <footer data-lx-doc-footer><p>Sheet ${number} of <span data-lx-field="pages">1</span></p></footer>
      </section>
      <section data-lx-doc-tab data-lx-page-numbering="restart" data-lx-first-page-different>
        <p style="height:5.8in">Three</p><p>Four</p><footer data-lx-doc-footer><p>No. ${number}</p></footer>
      </section></main>`,
    ),
  );
  // B5 is 6.9 by 9.8 inches, here on its side. Letter paper would show 8.5 and 11.
  expect(await paperOf(pdf)).toBe('9.8 × 6.9');
  // The index of the first sheet of the second section is also the number of sheets in the first.
  // Were it 3, the sheets before it would say i, ii and iii, "of iii".
  const total = sheets.findIndex((words) => words.includes('Three'));
  const roman = ['i', 'ii', 'iii', 'iv', 'v'];
  expect(total).toBeGreaterThan(2);
  for (const [at, words] of sheets.slice(0, total).entries()) {
    expect(words).toContain('Ours');
    expect(words).toContain(`Sheet ${roman[at]} of ${roman[total - 1]}`);
  }
  // The contents came with 99, which must give way to the number of the sheet where the heading
  // stands, in the section's own numerals: at index 2 it is iii.
  const end = sheets.findIndex((words) => /\bEnd\b/.test(words));
  expect(sheets[0]).toMatch(new RegExp(`The end ${roman[end]}\\b`));
  // The first page of the second section is bare, but still counts. As the numbering starts again
  // there, the sheet after it is 2, whatever came before.
  expect(sheets[total]).not.toContain('No.');
  expect(sheets[total + 1]).toContain('No. 2');
  expect(sheets).toHaveLength(total + 2);
  // Letters of the watermark may come out of the PDF with spaces or breaks between them, so
  // everything but word characters is taken away first.
  for (const words of sheets) expect(words.replace(/\W/g, '')).toContain('DRAFT');
});

// Without the paged mode no pages are known on the screen, so the 1 in the contents can be put
// right only by looking at a print. Two paragraphs of 8in don't fit on one sheet, which puts the
// heading behind the first.
test('the contents of a text without pages tell those that its print has', async () => {
  const { sheets } = await print(
    'Running on',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab>
        <nav data-lx-toc><a href="#end">The end <span data-lx-field="page-of" data-lx-ref="end">1</span></a></nav>
        <p style="height:8in">One</p><p style="height:8in">Two</p><h2 id="end">End</h2></section></main>`,
    ),
  );
  const end = sheets.findIndex((words) => /\bEnd\b/.test(words)) + 1;
  expect(end).toBeGreaterThan(1);
  expect(sheets[0]).toContain(`The end ${end}`);
});

// The header mixes words, pictures within a line and a floating one, which must all reach the
// margin. The footer is just a picture, so counting pictures shows whether it was printed.
test('all words and pictures of a header are printed in its margin, and none of a footer that begins on the second page', async () => {
  const logo = (colour: string, style = '') =>
    `<img style="${style}" src="data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><path fill="${colour}" d="M0 0h20v20H0z"/></svg>`)}">`;
  const { pdf, sheets } = await print(
    'Letter',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab data-lx-first-page-different>
        <header data-lx-doc-header><p>Quay ${logo('red')} and ${logo('blue')} Lab</p>
        <p>Since 1901 ${logo('green', 'float:right')}</p></header><p>Text</p><hr data-lx-break="page"><p>More</p>
        <footer data-lx-doc-footer><p>${logo('gold')}</p></footer></section></main>`,
    ),
  );
  for (const words of ['Quay', 'and', 'Lab', 'Since 1901']) expect(sheets[0]).toContain(words);
  // The header brings three pictures to both sheets. The gold one of the footer joins them on the
  // second, as the first page is different.
  expect([await picturesOn(pdf, 1), await picturesOn(pdf, 2)]).toEqual([3, 4]);
});

// Eight lines need more room than the margin has, so the text has to move down on both sheets and
// must not be printed over.
test('a header that is higher than the margin is printed whole, and the text begins below it', async () => {
  const lines = Array.from({ length: 8 }, (_, at) => `<p>Line ${at}</p>`).join('');
  const { pdf, sheets } = await print(
    'Letterhead',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        <header data-lx-doc-header>${lines}</header><p>Text</p><hr data-lx-break="page"><p>More</p></section></main>`,
    ),
  );
  expect(sheets).toHaveLength(2);
  for (const words of sheets)
    expect(words).toContain('Line 0 Line 1 Line 2 Line 3 Line 4 Line 5 Line 6 Line 7');
  const [first, last, text] = await Promise.all(
    ['Line 0', 'Line 7', 'Text'].map((words) => aboveFoot(pdf, words)),
  );
  // Heights are inches from the foot of the sheet, so a larger number stands higher. The first
  // line has to keep clear of the upper edge, and the text has to begin at least 0.15in under the
  // last line of the header.
  expect(first).toBeLessThan(10.9);
  expect(last! - text!).toBeGreaterThan(0.15);
});

test('what reaches into the margin is printed there, and the text keeps its size and its lines', async () => {
  // Two halves side by side need 6.506in, a little more than a line has. If the page were made
  // smaller to fit what is too wide, both would stand in one line. At their true size they stand
  // below each other, need 9.2in, and part over two sheets.
  const half = (text: string) =>
    `<span style="display:inline-block;width:3.253in;height:4.6in;vertical-align:top">${text}</span>`;
  const { pdf: plain } = await print(
    'Plain',
    page('', '<main data-lx-visual="doc@v1" data-lx-doc><p>Text</main>'),
  );
  // The usual left margin is one inch, which the cases below are measured against.
  expect(await leftOf(plain, 'Text')).toBe(1);
  // The first is too wide by a hair, the second clearly, and the third begins in the left margin
  // instead of ending in the right one.
  for (const style of ['width:6.501in', 'width:7in', 'margin-left:-0.9in']) {
    const { pdf, sheets } = await print(
      'Margin',
      page(
        '',
        `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
          <p style="${style}">Wide</p><p style="orphans:1;widows:1">${half('One')}${half('Two')}</p></section></main>`,
      ),
    );
    expect(sheets, style).toEqual(['Wide One', 'Two']);
    // A margin of -0.9in on a text that begins at 1in leaves 0.1in. The two wide ones still begin
    // at 1in.
    expect(await leftOf(pdf, 'Wide'), style).toBe(style.startsWith('margin') ? 0.1 : 1);
  }
});

// The band asks for the full width of the window, which must become that of the paper and not a
// reason to shrink the text. The table has to give way by itself.
test('a text that is as wide as the window keeps its size, and its wide tables end on the paper', async () => {
  // 900 pixels are about 9.4in, more than the paper is wide. The ninth cell, 'Last', shows whether
  // the table was narrowed.
  const table = `<table style="width:900px"><tr>${'<td>Cell'.repeat(8)}<td>Last</table>`;
  const picture = '<div style="width:100vw;margin-left:calc(50% - 50vw)">Band</div>';
  // Once without a section, and once with one whose own style lifts the limit on its width.
  for (const tab of ['', '<section data-lx-doc-tab style="width:100%;max-width:none">']) {
    const { pdf } = await print(
      'Wide',
      page('', `<main data-lx-visual="doc@v1" data-lx-doc>${tab}${picture}<p>Text</p>${table}</main>`),
    );
    // The band is pulled out of the text to the left edge of the window, so on paper it has to
    // begin at 0 while the text stays at its margin.
    expect(await leftOf(pdf, 'Band'), tab).toBe(0);
    expect(await leftOf(pdf, 'Text'), tab).toBe(1);
    expect(await leftOf(pdf, 'Last'), tab).toBeLessThan(7.5);
  }
});

// Either column is 12in high and can't stay whole. Floating boxes of that height must not be
// pushed to the next sheet, nor the second one behind the first.
test('columns of text that are higher than a page begin side by side', async () => {
  const column = (side: string, words: string) =>
    `<div style="float:${side};width:48%"><p style="height:6in">${words}</p><p style="height:6in">More</p></div>`;
  const { sheets } = await print(
    'Side by side',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        <p>Begin</p>${column('left', 'One')}${column('right', 'Two')}</section></main>`,
    ),
  );
  for (const words of ['Begin', 'One', 'Two']) expect(sheets[0]).toContain(words);
});

// The header begins where the text does, and the footer keeps its alignment: a short text set to
// the right begins beyond 6.5in.
test('heads and feet stand where the screen shows them', async () => {
  const number = '<span data-lx-field="page">1</span>';
  const { pdf } = await print(
    'Feet',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        <header data-lx-doc-header><p>Ours</p></header><p>Text</p>
        <footer data-lx-doc-footer><p style="text-align:right">Page ${number}</p></footer></section></main>`,
    ),
  );
  expect(await leftOf(pdf, 'Ours')).toBe(1);
  expect(await leftOf(pdf, 'Page 1')).toBeGreaterThan(6.5);
});

// Three fields of 2in fit on a sheet, but not below a text of 7in. The form has to move as one and
// not part after its first field.
test('a form that fits on a page is printed on one, as the screen shows it', async () => {
  const field = (label: string) =>
    `<div class="veska-rune-form-group"><p>${label}</p><textarea style="height:2in"></textarea></div>`;
  const { sheets } = await print(
    'Form',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        <p style="height:7in">Text</p><form>${['One', 'Two', 'Three'].map(field).join('')}</form></section></main>`,
    ),
  );
  expect(sheets).toEqual(['Text', 'One Two Three']);
});

// Mixes what decides where a page ends: a heading that goes with the text after it, a block of
// code that stays whole, and a list in a list.
test('the pages of a print end where those on the screen do', async () => {
  const { sheets } = await print(
    'Pages',
    page(
      'pre{height:2in}',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        <p style="height:8in">One</p><p>Short</p><h2>Head</h2><p>Two</p><p style="height:6in">Three</p><pre>a\nb\nc\nd\ne</pre>
        <p style="height:6.6in">Four</p><ul><li>Row<ul><li>below<li>below</ul></ul></section></main>`,
    ),
  );
  // The signs before the points of a list are text in a PDF, and are taken out before the words
  // are compared.
  expect(sheets.map((words) => words.replaceAll('• ', ''))).toEqual([
    'One Short',
    'Head Two Three',
    'a b c d e Four',
    'Row below below',
  ]);
});

// 7in of text and a picture of 3in are too much for one sheet. The paragraph beside the picture
// would still fit on the first, but must not part from it. The cell over two rows ties the rows of
// the table together.
test('a picture goes to the next page with the text beside it, and a table with merged cells goes whole', async () => {
  const { sheets } = await print(
    'Whole',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        <p style="height:7in">One</p><figure data-lx-flow="wrap-left"><div style="width:2in;height:3in">Picture</div></figure>
        <p>Beside</p><p style="height:7in">Below</p>
        <table><tr><td rowspan="2" style="height:1in">A<td style="height:1in">B<tr><td style="height:1in">C</table></section></main>`,
    ),
  );
  // Words that stand side by side can be read from the PDF in either order, so they are sorted.
  expect(sheets.map((words) => words.split(' ').sort().join(' '))).toEqual([
    'One',
    'Below Beside Picture',
    'A B C',
  ]);
});

// The floating box takes no part in the flow, so the inch below the paragraph and the inch above
// the heading fall together into one. 3, 1 and 4 inches with the heading fit on a sheet; with both
// inches counted they don't.
test('a picture with text around it makes no room above the heading after it', async () => {
  // An inch too much: the last line wouldn't fit.
  const { sheets } = await print(
    'Around',
    page(
      'h2{margin:1in 0 0!important}',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        <p style="height:3in;margin:0 0 1in">One</p><div style="float:right;width:1in;height:1in"></div>
        <h2>Head</h2><p style="height:4in">Two</p></section></main>`,
    ),
  );
  expect(sheets).toEqual(['One Head Two']);
});

// A case has its name, the text that fills the first sheet, what follows it, and the words of each
// sheet. In the first, 6.7in and two rows of 0.8in make 8.3in; a third row would end at 9.1in, and
// goes to the next sheet.
test.each([
  [
    'a table that the page would print whole',
    '<p style="height:6.7in">One</p>',
    `<table>${rows(0.8, 'A', 'B', 'C')}</table>`,
    ['One A B', 'C'],
  ],
  [
    'a table with a name',
    '<p style="height:7.6in">One</p>',
    `<table><caption>Name<thead><tr><th>Head</thead>${rows(0.6, 'A', 'B')}</table>`,
    ['One', 'Name Head A B'],
  ],
  [
    'a table wider than the paper',
    '<p style="height:4in">One</p>',
    `<table style="width:1300px">${rows(1, 'A', 'B', 'C', 'D', 'E', 'F')}</table>`,
    ['One A B C D', 'E F'],
  ],
  [
    'a point higher than a page',
    '<p style="height:8in">One</p>',
    `<ul><li>Words<br>above<ul>${'<li><p style="height:1.9in">Row'.repeat(5)}</ul></ul>`,
    ['One', 'Words above Row Row Row Row', 'Row'],
  ],
  [
    'columns that go on behind it',
    '<p style="height:7in">One</p>',
    `<div data-lx-doc-columns="2"><p>A</p><h3>Head</h3><p>${'Row<br>'.repeat(20)}</p></div>`,
    ['One A', `Head${' Row'.repeat(20)}`],
  ],
  [
    'a page that is full where it is ended',
    '<p style="height:8.95in;margin:0 0 20px">One</p>',
    '<hr data-lx-break="page"><p>Two</p><hr data-lx-break="page"><hr data-lx-break="page"><p>Three</p>',
    ['One', 'Two', '', 'Three'],
  ],
])('pages end as on the screen at %s', async (name, text, more, expected) => {
  // The rule for print asks that tables and points stay whole, which would move them as a block.
  // The cases show that the breaks of the screen win over it.
  const { sheets } = await print(
    name,
    page(
      '@media print{table,li{break-inside:avoid}}',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>
        ${text}${more}</section></main>`,
    ),
  );
  // Points have another sign in an inner list, so both are taken out. An empty string in what is
  // expected stands for a sheet that was ended twice.
  expect(sheets.map((words) => words.replace(/[•◦] /g, ''))).toEqual(expected);
});

// A remark between two rows is a node of the table too, and must not be taken for a row. Points
// within a line have no height to break at.
test('remarks in the markup of a table, and entries that stand in one line, change nothing in a print', async () => {
  const table = '<table><tr><td>A<td>One</tr><!-- second --><tr><td>B<td>Two</table>';
  const tags = `<ul>${'<li style="display:inline-block;width:1in">Tag</li>'.repeat(2)}<li style="display:inline">Last</ul>`;
  const { pdf } = await print(
    'Remarks',
    page(
      '',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>${table}${tags}</section></main>`,
    ),
  );
  // The second cells of both rows begin at the same place, so the columns still line up.
  expect(await leftOf(pdf, 'Two')).toBe(await leftOf(pdf, 'One'));
  // Two tags of one inch stand before the last entry, so it begins two inches after the first.
  // Stacked, they would begin at the same place.
  expect((await leftOf(pdf, 'Last'))! - (await leftOf(pdf, 'Tag'))!).toBeCloseTo(2);
});

/**
 * Rows of one cell with the given height. The end tags may be left out in HTML. As a declared
 * function it can be used by the table of cases above, which is built while the module loads.
 */
function rows(height: number, ...words: string[]): string {
  return words.map((word) => `<tr><td style="height:${height}in">${word}`).join('');
}

// Numbers the rows from 1, so that the words of a sheet tell which rows it holds.
test('the head of a table stands on each of its sheets, and a high first row on the one where it fits', async () => {
  const high = (...heights: number[]) => heights.map((height, at) => rows(height, `${at + 1}`)).join('');
  const tables = (mode: string) =>
    page(
      'table{margin:0!important}',
      `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="${mode}"><section data-lx-doc-tab>
        <table><thead><tr><th>Head<tbody>${high(2, 2, 2, 2, 2)}</table><p style="height:1in">Text</p>
        <table>${high(3, 7)}</table></section></main>`,
    );
  // Four rows of 2in fill the first sheet with the head. The fifth takes the head along and leaves
  // room for the text and the first row of the next table, 3in high. The 7in row after it needs a
  // sheet of its own.
  const sheets = ['Head 1 2 3 4', 'Head 5 Text 1', '2'];
  expect((await print('Paged', tables('paged'))).sheets).toEqual(sheets);
  // Without pages on the screen the breaks may fall elsewhere later on, so just the head on the
  // second sheet is checked.
  expect((await print('Pageless', tables('pageless'))).sheets[1]).toMatch(/^Head 5/);
});

// The lines fill the sheet so far that the margin below the last one no longer fits. It must not
// open an empty second sheet.
test('the space after the last line has no sheet of its own', async () => {
  const text =
    '<section data-lx-doc-tab><p style="height:7.8in">One</p><p>two</p><p>three</p><p>four</p></section>';
  const html = page('', `<main data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged">${text}</main>`);
  expect((await print('Full', html)).sheets).toEqual(['One two three four']);
});

// The second slide holds a box of 1500 pixels, far higher than a slide, with a word below it. Both
// words on one sheet show that it was made smaller and not cut or parted.
test('each slide has a sheet of its own, also one that has grown; notes and skipped slides are not printed', async () => {
  const slide = (text: string, more = '') => `<section data-lumivex-slide ${more}><h2>${text}</h2></section>`;
  const { pdf, sheets } = await print(
    'Deck',
    page(
      '',
      `<main data-lx-visual="presentation@v1">${slide('One')}${slide('Skipped', 'data-lx-skip')}
        <section data-lumivex-slide>Two<div style="height:1500px"></div>below<aside data-lumivex-notes>Psst</aside></section>
        ${slide('Three')}</main>`,
      'presentation',
    ),
  );
  expect(sheets).toEqual(['One', 'Two below', 'Three']);
  expect(await paperOf(pdf)).toBe('11.7 × 6.9');
});

// 1400 pixels are about 14.6in. The words at both ends of the row on one A4 sheet show that the
// whole width was fitted.
test('other pages get A4: what is wider is made smaller, unless the page says itself how it is printed', async () => {
  const wide = `<div style="width:1400px;display:flex;justify-content:space-between"><b>left</b><b>right</b></div>`;
  const plain = await print('Wide', page('', wide, 'fluid'));
  expect(await paperOf(plain.pdf)).toBe('8.3 × 11.7');
  expect(plain.sheets).toEqual(['left right']);
  const own = await print('Own', page('@page { size: 5in 4in }', 'Card', 'fluid'));
  expect(await paperOf(own.pdf)).toBe('5.0 × 4.0');
});

// Reading the code from a sheet needs Poppler, so the test is skipped without it. It prints three
// files, and gets a minute for them.
test.skipIf(!hasPoppler)(
  'a code on every page leads to the public page',
  async () => {
    const text = '<section data-lx-doc-tab><p style="height:8in">One<p style="height:8in">Two</section>';
    // One page for each way of printing: a document, a deck and any other page. The code is added
    // by different rules in each.
    const kinds = {
      doc: page('', `<main data-lx-visual="doc@v1" data-lx-doc>${text}</main>`),
      deck: page(
        '',
        '<main data-lx-visual="presentation@v1"><section data-lumivex-slide>One</section></main>',
        'presentation',
      ),
      other: page('', '<p style="height:8in">One<p style="height:8in">Two', 'fluid'),
    };
    // The address has an encoded space, which must come out of the code as it went in.
    const url = 'https://ada.sites.example.com/Reading%20list/';
    for (const [name, html] of Object.entries(kinds)) {
      const { pdf } = await print(`Code ${name}`, html, url);
      expect(codeOnLastSheet(pdf), name).toBe(url);
    }
  },
  60_000,
);
