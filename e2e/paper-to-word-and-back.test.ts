// A paper goes to Word and comes back with one word more. Compared with the paper, that word is all that is new, and the numbers that the
// text refers to still follow.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { convertDocxToDoc } from '../shared/documents/docx/docx-to-page.ts';
import { equationHtml } from '../shared/math/tex-to-mathml.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

let program: Program;
beforeAll(async () => {
  program = await startProgram();
}, 60_000);
afterAll(() => program?.end());

const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAoAAAAKCAIAAAACUFjqAAAAEklEQVR4nGP8z4APMOGVHbHSAEEsAROxCnMTAAAAAElFTkSuQmCC';
/**
 * The span is empty: the number in it is filled in by the open page, from the place of the thing
 * that it refers to.
 */
const to = (id: string, kind = 'number-of') =>
  `<span data-lx-field="${kind}" data-lx-ref="${id}" contenteditable="false"></span>`;
const caption = (kind: string, words: string) => `<figcaption data-lx-caption="${kind}">${words}</figcaption>`;
const figure = (id: string) =>
  `<figure id="${id}"><img src="${PICTURE}" width="80" height="80" alt="">${caption('figure', `Of ${id}`)}</figure>`;
const table = (id: string) =>
  `<table id="${id}"><caption>${caption('table', `Of ${id}`)}</caption><tbody><tr><td>a</td><td>b</td></tr></tbody></table>`;
const note = (key: string) => `<sup data-lx-fn="${key}" contenteditable="false"></sup>`;
const equation = (tex: string) => equationHtml(tex, { display: true, numbered: true });

/**
 * The reference to the sea comes before its figure, which is the second one, so it has to become
 * Figure 2; costs is Table 2 in the same way. The (2) for the equation is plain text. The last
 * closing tag replaces the one that the pattern in the test takes out together with the old
 * content.
 */
const PAPER = `<h1>Tides</h1>
<p>See Figure ${to('sea')} on page ${to('sea', 'page-of')}, Table ${to('costs')} and (2)${note('a')}.</p>
<h2>One</h2>${figure('harbour')}<p>It holds ${equationHtml('a^2+b^2=c^2')} here${note('b')}.</p>${equation('E=mc^2')}${table('prices')}
<h2>Two</h2>${equation('F=ma')}${figure('sea')}<p>After Figure ${to('harbour')}.</p>${table('costs')}<p>The end</p>
<section data-lx-footnotes><p data-lx-fn-note="a">Twice a day.</p><p data-lx-fn-note="b">Always.</p></section></section>`;

test('a paper says the same after it went to Word and came back', async () => {
  const file = (name: string) => join(program.workspace, name);
  // As a function, the replacement is taken literally; in a string, a dollar sign could be read as
  // a pattern.
  writeFileSync(
    file('Tides.html'),
    blankDocumentHtml('Tides').replace(/<h1[\s\S]*?<\/section>/, () => PAPER),
  );
  const page = await program.open();
  await page.goto(new URL('/app/~local/Tides.html', page.url()).href);
  const frame = await documentFrame(page);
  const first = frame.getByText('See Figure');
  // The export has to wait until the references are filled in. The page number is left open, as it
  // depends on the layout.
  await expect.poll(() => first.textContent()).toMatch(/^See Figure 2 on page .*, Table 2 and \(2\)\.$/);

  await page.getByTestId('bar-menu-file').click();
  await page.getByTestId('menu-file.export').click();
  await page.getByTestId('export-docx').click();
  const [download] = await Promise.all([
    page.waitForEvent('download', { timeout: 60_000 }),
    page.getByTestId('export-confirm').click(),
  ]);
  const written = new Uint8Array(readFileSync(await download.path()));
  // Handing back the very same picture keeps the pictures from counting as a difference.
  const back = convertDocxToDoc(written, { title: 'Back', keepPicture: () => PICTURE }).html;
  // Two equations stand on lines of their own and are numbered; the one within the sentence is
  // not.
  expect(back.match(/data-lx-equation-number/g)).toHaveLength(2);
  // The file lies beside the paper in the workspace, where the comparison can offer it by its
  // name.
  writeFileSync(file('Back.html'), back.replace('The end', 'The very end'));

  await page.keyboard.press('Alt+/');
  // Until the search has the focus, typed letters would go elsewhere, perhaps into the paper.
  await page.locator('[data-testid="menu-search"]:focus-within').waitFor();
  await page.keyboard.type('compare');
  await page.keyboard.press('Enter');
  await page.getByTestId('compare-with').getByText('Back').click();
  const suggestions = page.getByTestId('suggestion');
  await suggestions.first().waitFor();
  // The list must have exactly one entry. A caption, note, number or equation that came back
  // otherwise would show up as a further suggestion.
  expect(await suggestions.allInnerTexts()).toEqual([expect.stringMatching(/^very\s/)]);
});
