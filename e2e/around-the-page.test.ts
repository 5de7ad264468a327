// What stands around an open document: its tabs, links to its sections, finding and replacing, shortcuts and menus.

import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * The three variables are shared by the tests, which run in order on one document: each finds the
 * tabs, words and tables that the ones before it left behind.
 */
let program: Program;
let page: Page;
let frame: Frame;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  await page.getByTestId('first-page').click();
  frame = await documentFrame(page);
  // Typed Markdown headings become sections. The later tests rely on exactly these words: "apple"
  // occurs twice, in "One apple." and inside "Two apples.".
  await page.keyboard.type('My plan\n## Steps\nOne apple.\n## Later\nTwo apples.');
}, 60_000);
afterAll(() => program.end());

/**
 * Reads the first HTML file one folder below the workspace. Before there is one, join gets
 * undefined and throws, which expect.poll treats as a failed try and repeats.
 */
const saved = (): string =>
  readFileSync(join(program.workspace, globSync('*/*.html', { cwd: program.workspace })[0]!), 'utf8');

test('a sub-tab is added and named, and a link leads another window to a section', async () => {
  const rail = page.getByTestId('doc-tabs-rail');
  await rail.getByRole('button', { name: 'More for Tab 1' }).click();
  await page.getByRole('menuitem', { name: 'Add a sub-tab' }).click();
  await rail.getByLabel('Name of the tab').fill('Notes');
  await page.keyboard.press('Enter');
  // Keys go to whatever has the focus. Without this wait, the start of the text could still land
  // in the field for the tab's name.
  await expect.poll(() => page.evaluate(() => document.activeElement?.localName)).toBe('iframe');
  await page.keyboard.type('## Ideas\nA pear.');
  // The dot does not match a line break, so name, level, heading and words must stand in this
  // order on one line of the file.
  await expect.poll(saved).toMatch(/title="Notes" data-lx-doc-tab-level="1".*Ideas.*A pear\./);

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await rail.getByRole('button', { name: 'Copy link to section: Ideas' }).click();
  const other = await program.open();
  // The link is taken from the real clipboard, so the other window opens exactly what the button
  // has copied.
  await other.goto(await page.evaluate(() => navigator.clipboard.readText()));
  const there = await documentFrame(other);
  // The words stand in the sub-tab "Notes". Seeing them proves that the link has opened that tab,
  // not just the document.
  await expect.poll(() => there.getByText('A pear.').isVisible()).toBe(true);
  await other.close();
});

test('whoever closes a search writes on behind what was found, also in another tab', async () => {
  // Without exact, the name is matched as a part, and "More for Tab 1" would fit as well.
  await page.getByTestId('doc-tabs-rail').getByRole('button', { name: 'Tab 1', exact: true }).click();
  // Puts the caret into Tab 1, so that the search has to cross over to "Notes" to find its word.
  await frame.getByText('One apple.').click();
  await page.keyboard.press('Control+f');
  const bar = page.getByTestId('find-bar');
  await bar.getByLabel('Find in the page').last().fill('pear');
  await expect.poll(() => bar.getByRole('status').textContent()).toBe('1 of 1');
  await page.keyboard.press('Escape');
  // Typed too early, the words would go into the search field instead of the document.
  await bar.waitFor({ state: 'hidden' });
  await page.keyboard.type(' tree');
  // The full stop still follows " tree", so the caret stood right behind the found word and not at
  // the end of the paragraph.
  await expect.poll(saved).toContain('A pear tree.');
});

test('every place of a word is replaced, and one undo brings all of them back', async () => {
  await page.getByTestId('doc-tabs-rail').getByRole('button', { name: 'Tab 1', exact: true }).click();
  await frame.getByText('One apple.').click();
  await page.keyboard.press('Control+f');
  const bar = page.getByTestId('find-bar');
  await bar.getByLabel('Find in the page').last().fill('apple');
  await expect.poll(() => bar.getByRole('status').textContent()).toBe('1 of 2');
  // Exact again, as "Replace" is also a part of "Replace all".
  await bar.getByRole('button', { name: 'Replace', exact: true }).click();
  await bar.getByLabel('Replace with').fill('plum');
  await bar.getByRole('button', { name: 'Replace all' }).click();
  // "Two apples." turns into "Two plums.": the match inside the longer word is replaced and the
  // "s" behind it stays.
  await expect.poll(() => frame.getByText('Two plums.').count()).toBe(1);
  // Closes the search first, so that the undo is pressed in the document and not in one of the
  // bar's fields.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+z');
  await expect.poll(() => frame.getByText(/apple/).count()).toBe(2);
});

test('"?" lists the shortcuts, and a command of the menus runs by its name', async () => {
  // With the focus on a button outside the document, "?" is a shortcut. In the text it would be a
  // typed character.
  await page.getByRole('button', { name: 'Add a tab' }).focus();
  await page.keyboard.press('?');
  await page.getByTestId('shortcuts-sheet').waitFor();
  await page.keyboard.press('Escape');
  await frame.getByText('One apple.').click();
  await openMenuSearch();
  await page.keyboard.type('table');
  await page.keyboard.press('Enter');
  await expect.poll(() => frame.locator('table').count()).toBe(1);
});

test('a page can be looked at as its readers see it, and written on afterwards', async () => {
  await openMenuSearch();
  await page.keyboard.type('preview');
  await page.keyboard.press('Enter');
  const bar = page.getByTestId('preview-bar');
  await bar.waitFor();
  await page.frameLocator('iframe[src*="mode=preview"]').getByText('Two apples.').waitFor();
  // It can be drawn on.
  await bar.getByRole('button', { name: 'Drawing tools' }).click();
  await page.getByTestId('annotation-layer').waitFor();
  // For a frame or two, the browser still gives presses to the page below.
  await expect
    .poll(async () => {
      // The whole stroke is repeated on each try, until one has left ink. The button for erasing
      // is the sign of that.
      await page.mouse.move(500, 300);
      await page.mouse.down();
      await page.mouse.move(700, 320, { steps: 5 });
      await page.mouse.up();
      return page.getByRole('button', { name: 'Erase all' }).isVisible();
    })
    .toBe(true);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Erase all' }).waitFor({ state: 'detached' });
  await bar.getByRole('button', { name: 'Leave the preview' }).click();
  // The preview had its own frame, so the one for editing is looked up again before anything is
  // clicked in it.
  frame = await documentFrame(page);
  await frame.getByText('Two apples.').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Three.');
  // The click may land anywhere in the line. End takes the caret behind the full stop, which makes
  // the expected text certain.
  await expect.poll(saved).toContain('Two apples. Three.');
});

/** Until it has the keyboard, what is typed goes to the page. */
async function openMenuSearch(): Promise<void> {
  await page.keyboard.press('Alt+/');
  await page.locator('[data-testid="menu-search"]:focus-within').waitFor();
}
