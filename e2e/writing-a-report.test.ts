// Somebody writes a report: contents that follow the headings, notes, a captioned table that the text refers to, and the
// ruler. Everything is done with the keys and the mouse, taken back, and still there after a reload.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * All the scenarios write in the same report, and the later ones count on the earlier: the last
 * one expects both notes from the second.
 */
let program: Program;
let page: Page;
let frame: Frame;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  await page.getByTestId('first-page').click();
  frame = await documentFrame(page);
  // The hash and the space turn the line into a heading, which the scenarios then find as an h1.
  // The other lines are ordinary paragraphs, each with words of its own to be found by.
  await page.keyboard.type('Report\nOne line\nAnother line\n# Ships\nMany came');
}, 60_000);
afterAll(() => program.end());

const saved = (): string => {
  const [file] = globSync('*/*.html', { cwd: program.workspace });
  // The element ids are taken out so that they cannot get between a tag and its attributes: the
  // pattern for the indented paragraph expects the style right behind the tag's name.
  return readFileSync(join(program.workspace, file!), 'utf8').replace(/ data-lumivex-ele-id="[^"]*"/g, '');
};

/** Runs a command of the menus, found by its words. */
async function command(words: string): Promise<void> {
  await page.keyboard.press('Alt+/');
  const field = page.getByTestId('menu-search').getByRole('combobox');
  // Opening the menu and focusing its field take a moment, and letters typed before that would go
  // into the report.
  await expect.poll(() => field.evaluate((el) => el === document.activeElement)).toBe(true);
  await page.keyboard.type(words);
  await page.keyboard.press('Enter');
  await field.waitFor({ state: 'detached' });
  // The keyboard goes back into the text, or into what the command has opened.
  const isOpen = () => page.getByRole('dialog').isVisible();
  // Callers type straight on after a command, so it returns only when the keys have somewhere to
  // go: a dialog, or the document with the focus.
  await expect.poll(async () => (await isOpen()) || frame.evaluate(() => document.hasFocus())).toBe(true);
}

async function endOf(selector: string, text: string): Promise<void> {
  // The text may be any part of the element, and the first match counts. The End key goes to the
  // end of the clicked line, which is the end of the element as long as it fills just one line.
  await frame.locator(selector, { hasText: text }).first().click();
  await page.keyboard.press('End');
}

test('the contents follow a heading, and a click on an entry leads to it', async () => {
  await endOf('p', 'One line');
  await command('table of contents');
  await endOf('h1', 'Ships');
  // The contents already exist at this point, so the entry has to take on the longer heading
  // without being made again.
  await page.keyboard.type(' and boats');
  const entry = frame.locator('nav a', { hasText: 'Ships and boats' });
  await entry.click();
  await frame.locator('h1[data-lxp-landed]', { hasText: 'Ships' }).waitFor();
  await expect.poll(saved).toMatch(/<nav data-lx-toc=""[^>]*>.*>Ships and boats<span/);
});

test('a note goes with its mark, and comes back with it', async () => {
  // A new note is known by its line break, which a note with text no longer has. So the same
  // locator finds the second note after the first is filled. It waits for the element to be
  // attached, as a bare break need not count as visible.
  const emptyNote = frame.locator('[data-lx-fn-note] br');
  await endOf('p', 'Another line');
  await command('footnote');
  await emptyNote.waitFor({ state: 'attached' });
  await page.keyboard.type('The second');
  // The second mark is set further up than the first. The notes must follow the order of the marks
  // in the text, not the order in which they were made.
  await endOf('p', 'One line');
  await command('footnote');
  await emptyNote.waitFor({ state: 'attached' });
  await page.keyboard.type('The first');
  const notes = () => frame.locator('[data-lx-fn-note]').allTextContents();
  await expect.poll(notes).toEqual(['The first', 'The second']);
  // What is written before a pause is a step of its own.
  await page.waitForTimeout(1500);
  await endOf('p', 'One line');
  // The mark is the last thing in the line, so one Backspace removes it, and its note has to go
  // too.
  await page.keyboard.press('Backspace');
  await expect.poll(notes).toEqual(['The second']);
  await page.keyboard.press('Control+z');
  await expect.poll(notes).toEqual(['The first', 'The second']);
});

test('the text tells the number of a table that has a caption', async () => {
  await endOf('p', 'Many came');
  await page.keyboard.press('Enter');
  await command('grid rows');
  await command('caption');
  await page.keyboard.type('Ships by year');
  await endOf('p', 'Many came');
  await page.keyboard.type(', see table ');
  await command('cross-ref');
  await page.getByTestId('reference-dialog').getByText('Table 1').click();
  // The field holds the bare number, although the dialog lists the table as "Table 1".
  await expect.poll(() => frame.locator('[data-lx-field="number-of"]').textContent()).toBe('1');
});

test('an indent that is dragged on the ruler, and all the rest, is there again after a reload', async () => {
  await command('ruler');
  await endOf('p', 'Another line');
  // The handle is taken by its place on the screen, which it has only while the ruler is shown.
  const knob = (await frame.locator('.lx-ruler [data-handle="left"]').boundingBox())!;
  await page.mouse.move(knob.x + 5, knob.y + 6);
  await page.mouse.down();
  // The pointer goes from 5 to 101, which is 96 pixels. At 96 pixels and 72 points to the inch
  // this is the margin of 72pt expected below. The steps in between make it a drag and not one
  // jump.
  await page.mouse.move(knob.x + 101, knob.y + 6, { steps: 4 });
  await page.mouse.up();
  await command('line numbers');
  await frame.locator('.lx-doc-linenos span').first().waitFor();
  await expect
    .poll(saved)
    .toMatch(/data-lx-line-numbers="continuous"[\s\S]*<p style="margin-left: 72pt;">Another/);
  // The text is kept once the indent and the line numbers are in the file. Loading the page again
  // must not change it.
  const before = saved();
  await page.reload();
  frame = await documentFrame(page);
  await frame.locator('.lx-ruler').waitFor();
  await frame.locator('.lx-doc-linenos span').first().waitFor();
  expect(await frame.locator('[data-lx-fn-note]').allTextContents()).toEqual(['The first', 'The second']);
  expect(saved()).toBe(before);
});
