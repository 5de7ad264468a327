// What the open page's chip tells: a page that contradicts itself is put right from it, and an untitled one gets a name.
import { readFileSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const REPORT = 'harbour/Spring fair/Report/index.html';

let service: SampleService;
let program: Program;
/**
 * Tests put the page that they open here, so that chip, sheet and afterEach work on it; a test has
 * to assign it before it uses them.
 */
let page: Page;

beforeAll(async () => {
  [service, program] = await Promise.all([startSampleService(), startProgram()]);
});
afterEach(() => page.close());
// The question marks let the cleaning up go through when the start failed and left these unset.
afterAll(() => Promise.all([service?.end(), program?.end()]));

const chip = () => page.getByTestId('page-intel-chip');
const sheet = () => page.getByTestId('page-intel-sheet');

test('a contradiction is shown in the page, put right there, and taken back by one undo', async () => {
  page = await service.open('ada', `/app/${REPORT}`);
  const frame = await documentFrame(page);
  await chip().getByText('1 issue').click();
  await sheet()
    .getByRole('button', { name: /The stall fee is 120 EUR in one place/ })
    .click();
  await sheet().waitFor({ state: 'detached' });
  // A CSS highlight is a set of ranges, and a range as a string is the text that it covers. With
  // no highlight registered the list is empty, so the poll goes on instead of failing.
  const lit = () => frame.evaluate(() => [...(CSS.highlights.get('lx-page-intel') ?? [])].map(String));
  await expect.poll(lit).toEqual(['The stall fee is 120 EUR', 'the stall fee of 135 EUR']);

  await chip().click();
  await sheet().getByRole('button', { name: 'Correct it' }).click();
  const said = () => readFileSync(service.fileOf(REPORT), 'utf8');
  await expect.poll(said).toContain('the stall fee of 120 EUR includes a lamp');
  await chip().getByText(/issue/).waitFor({ state: 'detached' });
  // The click takes the focus from the sheet back into the document, where the undo keys have to
  // arrive.
  await frame.locator('h1').click();
  await page.keyboard.press('Control+z');
  await expect.poll(said).toContain('the stall fee of 135 EUR includes a lamp');
});

test('a picture that did not load is shown where it stands', async () => {
  // Sixty paragraphs push the picture far below the first screen. Only a page that has scrolled to
  // it can pass 500 pixels below.
  const text = '<p>Salt</p>'.repeat(60);
  // Nothing is written to media/gone.png, so the picture has nothing to load.
  writeFileSync(
    `${program.workspace}/Gone.html`,
    blankDocumentHtml('Gone').replace('</h1>', `</h1>${text}<p><img src="media/gone.png" alt="The quay"></p>`),
  );
  page = await program.open();
  await page.goto(new URL('/app/~local/Gone.html', page.url()).href);
  const frame = await documentFrame(page);
  await chip().getByText('1 issue').click({ timeout: 20_000 });
  await sheet().getByRole('button', { name: 'A picture on this page didn’t load' }).click();
  await frame.getByTestId('issue-flash').waitFor();
  await expect.poll(() => frame.evaluate(() => scrollY)).toBeGreaterThan(500);
});

test('an untitled document is named after the title that was written in it', async () => {
  page = await program.open();
  await page.getByRole('button', { name: 'New', exact: true }).first().click();
  await page.getByRole('menuitem', { name: 'Document' }).click();
  const frame = await documentFrame(page);
  await frame.locator('h1').click();
  await page.keyboard.type('Letters from the north');
  await chip().getByText('1 idea').click({ timeout: 20_000 });
  await sheet().getByText('Name it “Letters from the north”').waitFor();
  await sheet().getByRole('button', { name: 'Rename' }).click();
  await page.getByRole('heading', { name: 'Letters from the north', exact: true }).waitFor();
  // There was nothing else to see in it: the person writes on.
  await sheet().waitFor({ state: 'detached' });
  // There is no click before this: the words reach the title only if the caret still stands at its
  // end after the renaming.
  await page.keyboard.type(' wind');
  const path = `${program.workspace}/Letters from the north`;
  // The document may be kept as one file or as a folder with an index.html. A path that isn't
  // there adds an empty string, so the joined text is that of whichever exists.
  await expect
    .poll(() => ['.html', '/index.html'].map((end) => tryRead(path + end)).join(''))
    .toContain('Letters from the north wind');
});

/**
 * A file that can't be read counts as empty, which lets a poll ask again until the renamed file is
 * there.
 */
function tryRead(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}
