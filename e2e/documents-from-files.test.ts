// Other people's files are opened for writing: a printed PDF, a Word file and a table become pages beside them.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { docxOf } from '../apps/desktop/app/drive/viewer/test-files.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Thirty repeats make a paragraph of many printed lines. It has to come back as one paragraph and
 * not as one for each line.
 */
const SENTENCES = 'The boats leave at six, and whoever wants to come along waits beside the old crane. '.repeat(
  30,
);
const WORDS = 'alder ash beech birch cedar elm fir hazel holly larch lime maple oak pine willow'.split(' ');
/**
 * The fifteen words give fifteen more headings, each with a paragraph, so the text runs on beyond
 * the first printed page. With "What to bring" that makes the 16 headings expected below.
 */
const PRINTED = `<!doctype html><html lang="en"><body style="font: 12pt/1.5 serif">
  <h1>The regatta</h1><p>${SENTENCES}</p><h2>What to bring</h2><ul><li>Gloves</li><li>Tea</li></ul>
  ${WORDS.map((word) => `<h2>Next</h2><p>${word} comes then.</p>`).join('')}</body></html>`;

let program: Program;
let service: SampleService;
/**
 * One window for each workspace, under the name that also stands in the address. It is empty until
 * beforeAll fills it, and the tests take turns with the two windows.
 */
const windows = {} as Record<'~local' | 'harbour', Page>;

beforeAll(async () => {
  [program, service] = await Promise.all([startProgram(), startSampleService()]);
  const files = {
    'regatta.pdf': await printedPdf(),
    'letter.docx': docxOf('<w:p><w:r><w:t>Dear Ben</w:t></w:r></w:p>'),
    'rows.csv': 'name,price\nTea,2',
  };
  // The same three files go into both places, the program's own workspace and the service's
  // harbour, so each case can be run in either.
  for (const folder of [join(program.workspace, 'Papers'), service.fileOf('harbour/Papers')]) {
    mkdirSync(folder, { recursive: true });
    for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  }
  windows['~local'] = await program.open();
  windows.harbour = await service.open('ada', '/app/harbour/Papers/rows.csv');
});
afterAll(() => Promise.all([program.end(), service.end()]));

async function printedPdf(): Promise<Buffer> {
  const browser = await chromium.launch(TEST_BROWSER);
  const page = await browser.newPage();
  await page.setContent(PRINTED);
  // The margins leave room for a page number at the foot of each page. The empty header takes the
  // place of the one Chromium would print by itself.
  const pdf = await page.pdf({
    format: 'A4',
    margin: { top: '2cm', bottom: '2cm', left: '2cm', right: '2cm' },
    displayHeaderFooter: true,
    headerTemplate: '<i></i>',
    footerTemplate: '<p style="font-size: 8px; margin: auto">Page <span class="pageNumber"></span></p>',
  });
  await browser.close();
  return pdf;
}

// Each file is opened once in each workspace. "as const" keeps the names as exact types, so that
// `workspace` can be used as a key of `windows`.
test.each([
  ['~local', 'regatta.pdf', 'Open as a document', 'What to bring'],
  ['harbour', 'regatta.pdf', 'Open as a document', 'What to bring'],
  ['~local', 'letter.docx', 'Open as a document', 'Dear Ben'],
  ['harbour', 'letter.docx', 'Open as a document', 'Dear Ben'],
  ['~local', 'rows.csv', 'Open as a sheet', 'price'],
  ['harbour', 'rows.csv', 'Open as a sheet', 'price'],
] as const)('in %s, %s opens with "%s"', async (workspace, name, door, text) => {
  const page = windows[workspace];
  await page.goto(new URL(`/app/${workspace}/Papers/${name}`, page.url()).href);
  await page.getByRole('button', { name: door }).click();
  // Waits for the text inside the frame that is open for editing, so a mere preview of the file is
  // not enough. The text may occur more than once, hence first().
  await page.frameLocator('iframe[src*="mode=edit"]').getByText(text).first().waitFor();
  // A PDF holds placed text, so its headings, lists and paragraphs have to be worked out again.
  // The other two kinds are done once their text shows.
  if (name !== 'regatta.pdf') return;
  const frame = await documentFrame(page);
  const outline = await frame.evaluate(() => ({
    title: document.querySelector('h1')?.textContent,
    headings: document.querySelectorAll('h2').length,
    items: [...document.querySelectorAll('li')].map((item) => item.textContent),
    paragraphs: [...document.querySelectorAll('[data-lx-doc-tab] p')].map((p) => p.textContent),
  }));
  expect(outline).toMatchObject({ title: 'The regatta', headings: 16, items: ['Gloves', 'Tea'] });
  // The list must be exact and in order. A page number taken for text, or a paragraph split where
  // a line or page ends, would make it fail. The trim removes the space after the last repeat.
  expect(outline.paragraphs).toEqual([SENTENCES.trim(), ...WORDS.map((word) => `${word} comes then.`)]);
});
