// The menus over an open page: they work by mouse and by key, and the next letter lands where it would have without them.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * The tests share this program, page and frame and run in order. Words typed in one are looked for
 * in the next, as "and salt and oil" becomes "and salt and oil today", so the order has to stay.
 */
let program: Program;
let page: Page;
let frame: Frame;
/**
 * Reads the file from the disk on each call, so that expect.poll can ask until the save has
 * arrived.
 */
const saved = () => readFileSync(join(program.workspace, 'Notes.html'), 'utf8');

beforeAll(async () => {
  program = await startProgram();
  // The dot stops at a line break, so this takes out the heading's line and the one after it. If
  // the blank document were laid out otherwise, replace would give it back unchanged and the first
  // click would find no "Bread and salt".
  const text = blankDocumentHtml('Notes').replace(/<h1.*\n.*<\/p>/, '<h1>Notes</h1>\n<p>Bread and salt</p>');
  writeFileSync(join(program.workspace, 'Notes.html'), text);
  page = await program.open();
  await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
  frame = await documentFrame(page);
});
afterAll(() => program?.end());

test('a format from a menu lands on the selected words, and typing goes on there', async () => {
  // Clicking near the left edge puts the caret before "Bread", so the next key selects the first
  // word; a click in the middle would select another.
  await frame.getByText('Bread and salt').click({ position: { x: 2, y: 8 } });
  await page.keyboard.press('Control+Shift+ArrowRight');
  await page.getByTestId('bar-menu-format').click();
  await page.getByRole('menuitem', { name: 'Text', exact: true }).hover();
  await page.getByTestId('menu-format.bold').click();
  // The space after the word may have been selected or not, hence the optional one; \1 wants the
  // closing tag to be the same as the opening one.
  await expect.poll(saved).toMatch(/<(b|strong)[^>]*>Bread ?<\/\1>/);
  await page.keyboard.press('End');
  await page.keyboard.type(' and oil');
  await expect.poll(saved).toContain('and salt and oil');
});

test('a border from the menu is chosen with its look, and typing goes on in its paragraph', async () => {
  // Nobody clicks into the text first: the caret is still where the test before left it.
  await page.getByTestId('bar-menu-format').click();
  await page.getByRole('menuitem', { name: 'Paragraph border' }).hover();
  await page.getByTestId('menu-format.borderLook').click();
  const dialog = page.getByTestId('border-dialog');
  await dialog.getByRole('combobox').selectOption('left');
  await dialog.getByLabel('Width of the line').fill('3');
  await dialog.getByRole('group', { name: 'Colour behind the words' }).getByRole('button').nth(4).click();
  await dialog.getByRole('button', { name: 'Apply' }).click();
  // Both styles must stand in one tag, the border before the background, since [^>]* can't run
  // past its end.
  await expect.poll(saved).toMatch(/<p[^>]*border-left: 3pt[^>]*background-color[^>]*>/);
  await page.keyboard.type(' today');
  await expect.poll(saved).toContain('and salt and oil today');
});

test('who selects the same words everywhere hears in how many places', async () => {
  // The caret stands after "today", so this selects that one word, which the document has once.
  await page.keyboard.press('Control+Shift+ArrowLeft');
  await page.getByTestId('bar-menu-edit').click();
  await page.getByTestId('menu-edit.selectMatching').click();
  await page.getByText('These words stand here only once.').waitFor();
});

test('an open menu goes with Escape, and the caret stays in the text', async () => {
  await frame.getByText('and oil').click();
  await page.keyboard.press('End');
  await page.getByTestId('bar-menu-insert').click();
  await page.getByTestId('bar-menu').waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('bar-menu').waitFor({ state: 'detached' });
  await page.keyboard.type(', pepper');
  await expect.poll(saved).toContain('and oil today, pepper');
});

test('the menus are worked with the arrow keys', async () => {
  // Focus and Enter instead of a click, so that the mouse has no part in it. The label of the open
  // menu then tells which one the arrows have reached.
  await page.getByTestId('bar-menu-insert').focus();
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => page.getByTestId('bar-menu').getAttribute('aria-label')).toBe('Format');
  await page.keyboard.press('ArrowLeft');
  await expect.poll(() => page.getByTestId('bar-menu').getAttribute('aria-label')).toBe('Insert');
  await page.keyboard.press('Escape');
  await page.getByTestId('bar-menu').waitFor({ state: 'detached' });
});
