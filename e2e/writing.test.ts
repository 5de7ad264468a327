// Somebody writes notes as one does all day: a checklist, formats, headings made afterwards, and formulas from elsewhere.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * The tests share one program, one page and one document, and run in order, each going on from the
 * text that the last one left. The row "milk" of the first is what the fourth changes in the file,
 * and the first row is where the fifth goes on writing. They act by keyboard and mouse and judge
 * mostly by the file on disk, which is polled because saving comes some time after the typing.
 */
let program: Program;
let page: Page;
let frame: Frame;
/**
 * Counts what this page asks for, not what the second window does. It goes from 0 to 1 at the
 * first pasted formula and has to stay at 1 after the reload.
 */
let converterRequests = 0;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  page.on('request', (request) => {
    if (request.url().includes('tex-converter')) converterRequests++;
  });
  await page.getByTestId('first-page').click();
  frame = await documentFrame(page);
  await page.keyboard.type('Notes\n');
}, 60_000);
afterAll(() => program.end());

/**
 * Looked up at each call, because the file exists only once the first page has been made.
 */
const file = (): string => join(program.workspace, globSync('*/*.html', { cwd: program.workspace })[0]!);
/**
 * Without these two attributes, whole pieces of markup can be compared as fixed text.
 */
const saved = (): string =>
  readFileSync(file(), 'utf8').replace(/ data-(lumivex-ele-id|lx-placeholder)="[^"]*"/g, '');

test('a tick stays when the row typed after it is taken back', async () => {
  await page.keyboard.type('[] milk');
  const row = (await frame.locator('li').boundingBox())!;
  // Eight pixels from the row's left edge is where it takes a tick, beside its text.
  await page.mouse.click(row.x + 8, row.y + row.height / 2);
  await frame.locator('li[data-lx-checked]').waitFor();
  await page.keyboard.press('Enter');
  // Takes back only the new row. The end of the list right after "milk" proves that it is gone,
  // while the tick made before it stays.
  await page.keyboard.press('Control+z');
  await expect.poll(saved).toContain('<li data-lx-checked="">milk</li></ul>');
});

test('pasted TeX is drawn by a converter that was not fetched before, and saved as drawn', async () => {
  expect(converterRequests).toBe(0);
  await page.keyboard.press('Control+End');
  await page.keyboard.type('\n\n');
  await page.evaluate(() => navigator.clipboard.writeText('Half is $\\frac12$.'));
  await page.keyboard.press('Control+v');
  await frame.locator('[data-lx-equation="inline"] mfrac').waitFor();
  await expect.poll(saved).toMatch(/<p>Half is <span [^>]*data-lx-tex="\\frac12"><math.*<mfrac>/);
  expect(converterRequests).toBe(1);
});

test('a bold word that is dragged into the title is bold there, and has no look of its own', async () => {
  await page.keyboard.press('Control+End');
  await page.keyboard.type('\nso ');
  await page.keyboard.press('Control+b');
  await page.keyboard.type('bold');
  const word = (await frame.locator('strong').boundingBox())!;
  const [x, y] = [word.x + word.width / 2, word.y + word.height / 2];
  await page.mouse.dblclick(x, y);
  const title = (await frame.locator('h1').boundingBox())!;
  await page.mouse.down();
  // The double click has selected the word, so pressing on it again and moving a little starts a
  // drag, not a new selection.
  await page.mouse.move(x + 10, y, { steps: 3 });
  // The left edge of the title: whatever is dropped there comes before its first letter.
  await page.mouse.move(title.x + 1, title.y + title.height / 2, { steps: 3 });
  await page.mouse.up();
  await expect.poll(saved).toContain('<h1><strong>bold</strong>Notes</h1>');
});

test('TeX that another program wrote into the file is drawn when the page is served', async () => {
  const address = page.url();
  // The page is left first, so that the file changes while this window doesn't show it.
  await page.goto('about:blank');
  writeFileSync(file(), readFileSync(file(), 'utf8').replace('milk', '\\(\\sqrt2\\) milk'));
  await page.goto(address);
  frame = await documentFrame(page);
  await frame.locator('li [contenteditable="false"] msqrt').waitFor();
  expect(converterRequests).toBe(1);
});

test('a second window on the page shows what is written in the first, and the other way round; each takes back its own', async () => {
  const second = await program.open();
  await second.goto(page.url());
  const there = await documentFrame(second);
  const words = (one: Frame) => one.locator('article').first().textContent();
  await frame.locator('li').first().click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and bread');
  await expect.poll(() => words(there)).toContain('and bread');
  await there.locator('h1').first().click();
  await second.keyboard.press('End');
  await second.keyboard.type(' of May');
  await expect.poll(() => words(frame)).toContain('of May');
  // The first window's words are older than the second's, so each undo has to pass over what the
  // other wrote.
  await page.keyboard.press('Control+z');
  await second.keyboard.press('Control+z');
  await expect.poll(saved).not.toMatch(/and bread|of May/);
  await expect.poll(async () => (await words(frame)) === (await words(there))).toBe(true);
});
