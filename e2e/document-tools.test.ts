// The tools of a document, opened from its menus: sources are cited and listed, and two drafts are compared.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * `frame` belongs to the document that is open. The last test goes to another file and has to
 * fetch it anew.
 */
let program: Program;
let page: Page;
let frame: Frame;
const file = (name: string) => join(program.workspace, name);
/**
 * Looks at Draft.html unless another name is given, and asks again until the saved text fits.
 */
const soon = (text: RegExp, name = 'Draft.html') =>
  expect.poll(() => readFileSync(file(name), 'utf8')).toMatch(text);
/**
 * Both drafts come from here and differ in their last words alone, time and patience, so the
 * comparison has one small difference to find.
 */
const draft = (words: string) =>
  blankDocumentHtml('Draft').replace(/<h1.*\n.*<\/p>/, `<h1>Bread</h1>\n<p>${words}</p><p>Oil</p>`);

beforeAll(async () => {
  program = await startProgram();
  writeFileSync(file('Draft.html'), draft('Bread needs salt and time'));
  writeFileSync(file('Second.html'), draft('Bread needs salt and patience'));
  // A sheet and not a text document. The comparison must not offer it as another draft.
  writeFileSync(file('Prices.html'), '<article data-lx-visual="sheet@v1" data-lx-sheet></article>');
  page = await program.open();
  await page.goto(new URL('/app/~local/Draft.html', page.url()).href);
  frame = await documentFrame(page);
});
afterAll(() => program?.end());

async function openTool(name: string): Promise<void> {
  await page.getByTestId('bar-menu-tools').click();
  await page.getByTestId(`menu-tools.${name}`).click();
}

test('a source is written down, cited at the caret and listed; the style changes all of it', async () => {
  await frame.getByText('Bread needs').click();
  // The citation goes where the caret is, so the caret is put behind the last word before the tool
  // opens.
  await page.keyboard.press('End');
  await openTool('citations');
  await page.getByTestId('add-source').click();
  await page.getByTestId('source-title').fill('The Bread Book');
  await page.getByTestId('source-last').fill('Miller');
  await page.getByTestId('source-year').fill('1999');
  await page.getByTestId('save-source').click();
  await page.getByPlaceholder('Page').fill('12');
  await page.getByTestId('cite').click();
  // The page number is kept twice: as an attribute and in the words that a reader sees. The space
  // before the citation may be there or not.
  await soon(/time ?<span[^>]*data-lx-cite-at="12"[^>]*>\(Miller, 1999, p\. 12\)<\/span>/);
  await page.getByTestId('insert-bibliography').click();
  await soon(/<section[^>]*data-lx-bibliography[^>]*>.*<em[^>]*>The Bread Book\.<\/em>/s);
  await page.getByRole('button', { name: 'MLA' }).click();
  // The citation already in the text is rewritten when the style changes: the year and the "p."
  // go, and (Miller, 1999, p. 12) becomes (Miller 12).
  await soon(/>\(Miller 12\)<\/span>/);
  await page.getByTestId('citations-panel').getByRole('button', { name: 'Close' }).click();
});

test('another draft is compared: one change is taken, and both drafts stay as they were', async () => {
  const before = readFileSync(file('Second.html'), 'utf8');
  await openTool('compare');
  const others = page.getByTestId('compare-with');
  // Second has to be listed before Prices is counted. In a list that is still empty, the count of
  // zero would prove nothing.
  await others.getByText('Second').waitFor();
  expect(await others.getByText('Prices').count()).toBe(0);
  await others.getByText('Second').click();
  const change = page.getByTestId('suggestion').filter({ hasText: 'patience' });
  await change.getByRole('button', { name: 'Accept' }).click();
  await change.waitFor({ state: 'detached' });
  // The result is a file of its own. The pattern allows one tag between "and" and "patience", so
  // an old word still standing there in its own element would not fit.
  await soon(/salt and <?[^<]*patience/, 'Compared with Second.html');
  // Compared whole with what was read before the tool opened, so even a small rewrite of the other
  // draft would show.
  expect(readFileSync(file('Second.html'), 'utf8')).toBe(before);
  await soon(/salt and time/);
});

test('a line is signed by hand, checked, and found changed after the text was', async () => {
  await page.goto(new URL('/app/~local/Second.html', page.url()).href);
  frame = await documentFrame(page);
  await frame.getByText('Oil').click();
  await page.getByTestId('bar-menu-insert').click();
  await page.getByRole('menuitem', { name: 'More to insert' }).hover();
  await page.getByTestId('menu-insert.signatureLine').click();
  const line = frame.locator('figure[data-lx-signature]');
  await line.click();
  // The box is measured in the window's own coordinates, which are what the mouse calls expect.
  const pad = (await page.getByTestId('sign-pad').boundingBox())!;
  await page.mouse.move(pad.x + 40, pad.y + 60);
  await page.mouse.down();
  // Moving in six steps sends several positions along the way, as a hand would, in place of one
  // jump.
  await page.mouse.move(pad.x + 160, pad.y + 30, { steps: 6 });
  await page.mouse.move(pad.x + 220, pad.y + 70, { steps: 6 });
  await page.mouse.up();
  await page.getByTestId('signer-name').fill('Ada Lindqvist');
  await page.getByTestId('sign-consent').check();
  await page.getByTestId('sign').click();
  await soon(/data-lx-signature-id="sig_.*Ada Lindqvist/s, 'Second.html');

  const verdict = page.getByTestId('signature-verdict');
  await line.click();
  await expect.poll(() => verdict.getAttribute('data-verdict')).toBe('verified');
  await page.keyboard.press('Escape');
  // The letter goes into another paragraph than the signature. The verdict has to change all the
  // same, so it covers the text of the document and not just the signed line.
  await frame.getByText('Bread needs').click();
  await page.keyboard.type('x');
  await line.click();
  await expect.poll(() => verdict.getAttribute('data-verdict')).toBe('changed');
});
