// Whoever looks something up beside the page goes on writing at the caret, without a click.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';

/**
 * One program, one tab and one frame serve all tests, so what one test types is still there for
 * the next. Nothing resets the document in between; beforeEach adds a fresh last line instead.
 */
let program: Program;
let page: Page;
let frame: Frame;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  await page.getByTestId('first-page').click();
  frame = await documentFrame(page);
  // The line break ends the heading: "Notes" stays in the h1, and what beforeEach types later
  // lands in paragraphs below it.
  await page.keyboard.type('Notes\n');
}, 60_000);
afterAll(() => program.end());

beforeEach(async () => {
  // Wherever the last test left the caret, this takes it to the end, provided the keyboard is in
  // the page.
  await page.keyboard.press('Control+End');
  await page.keyboard.type('\none two');
  // "one two" has seven letters, so four steps left put the caret at 3, right after "one". Typing
  // " and" there gives "one and two", while a caret lost to the start or end of the line would
  // give something else.
  for (let letter = 0; letter < 4; letter++) await page.keyboard.press('ArrowLeft');
});

/**
 * True when the focused element is the panel or lies in it. Tests wait for this before they press
 * Escape or type, as keys sent earlier could still go to the page.
 */
const hasKeyboard = (panel: Locator) =>
  expect.poll(() => panel.evaluate((el) => el.contains(document.activeElement))).toBe(true);
/**
 * Looks again at each call, one folder below the workspace, and takes the first match. It needs at
 * least one page to be there, or join throws.
 */
const file = () => join(program.workspace, globSync('*/*.html', { cwd: program.workspace })[0]!);
const lastLine = () => frame.locator('p').last().textContent();

test.each([
  ['the find bar', 'Control+f', 'find-bar'],
  ['the search of the menus', 'Alt+/', 'menu-search'],
  ['the search for files', 'Control+o', 'quick-open'],
  ['the list of shortcuts', 'Control+/', null],
])('after %s', async (_name, keys, testId) => {
  await page.keyboard.press(keys);
  // The list of shortcuts has null for a test id and is found by its role.
  const panel = testId ? page.getByTestId(testId) : page.getByRole('dialog');
  await hasKeyboard(panel);
  await page.keyboard.press('Escape');
  // Typing starts once the panel is gone, so a letter missing from the line was not caught by a
  // panel that was still closing.
  await panel.waitFor({ state: 'hidden' });
  await page.keyboard.type(' and');
  await expect.poll(lastLine).toBe('one and two');
});

test.each([
  ['Control+f', 'find-bar'],
  ['Alt+/', 'menu-search'],
  ['Control+o', 'quick-open'],
])('what is typed right after %s is looked for, and never lands in the page', async (keys, testId) => {
  const before = await lastLine();
  await page.keyboard.press(keys);
  // There is no wait for the panel between the shortcut and the word: these first letters are the
  // ones that could slip into the page.
  await page.keyboard.type('notes');
  // The field is a textbox in some panels and a combobox in others, so either role will do.
  const field = page
    .getByTestId(testId)
    .getByRole('textbox')
    .or(page.getByTestId(testId).getByRole('combobox'));
  await expect.poll(() => field.first().inputValue()).toBe('notes');
  await page.keyboard.press('Escape');
  expect(await lastLine()).toBe(before);
});

test('after a command that was found by its name', async () => {
  // The caret has to come back after each of three commands: "one and two", then "one and a two",
  // then "one and a half two". A single wrong return would put the words out of order.
  for (const [command, words] of [
    ['Suggest changes', ' and'],
    ['Accept all suggestions', ' a'],
    ['Suggest changes', ' half'],
  ] as const) {
    await page.keyboard.press('Alt+/');
    await hasKeyboard(page.getByTestId('menu-search'));
    await page.keyboard.type(command);
    await page.keyboard.press('Enter');
    await page.getByTestId('menu-search').waitFor({ state: 'hidden' });
    await page.keyboard.type(words);
  }
  await expect.poll(lastLine).toBe('one and a half two');
});

test('a bar that was opened by mouse gives the keyboard back, too, and a press in the page goes where it points', async () => {
  await page.getByRole('button', { name: 'Find in the page' }).click();
  await hasKeyboard(page.getByTestId('find-bar'));
  await page.getByTestId('find-bar').getByRole('button', { name: 'Close' }).click();
  await page.keyboard.type(' and');
  await expect.poll(lastLine).toBe('one and two');
  await page.keyboard.press('Control+f');
  await hasKeyboard(page.getByTestId('find-bar'));
  const heading = (await frame.locator('h1').boundingBox())!;
  // boundingBox counts from the corner of the window even for an element in a frame, so it fits
  // page.mouse. Two pixels inside the right edge, at half height, is past the end of the text, and
  // the caret lands after "Notes".
  await page.mouse.click(heading.x + heading.width - 2, heading.y + heading.height / 2);
  await page.keyboard.type(' of May');
  await expect.poll(() => frame.locator('h1').textContent()).toBe('Notes of May');
});

// The label changes between Show and Hide with the state, so each pattern accepts both and finds
// the same button on the second round.
test.each([/(?:Show|Hide) comments/, /(?:Show|Hide) the sidebar/, /(?:Show|Hide) tabs & outline/])(
  'after a press on %s, which opens nothing to write in',
  async (name) => {
    // Pressed twice, the button is tried in both directions, with words typed after each.
    for (const words of [' and', ' a half']) {
      await page.getByRole('button', { name }).click();
      await page.keyboard.type(words);
    }
    await expect.poll(lastLine).toBe('one and a half two');
  },
);

test('after the help, which opens beside the program', async () => {
  // The wait begins before the click, since a tab that opened sooner would be missed.
  const help = page.context().waitForEvent('page');
  await page.getByRole('link', { name: 'Help' }).click();
  await (await help).close();
  await page.keyboard.type(' and');
  await expect.poll(lastLine).toBe('one and two');
});

test('after the settings, however often they are opened', async () => {
  // The second round shows that the place of the caret is kept anew each time, not just for the
  // first dialog.
  for (const words of [' and', ' a half']) {
    await page.getByTestId('language').click();
    await page.getByRole('menuitem', { name: 'Settings' }).click();
    await hasKeyboard(page.getByRole('dialog'));
    await page.keyboard.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'hidden' });
    await page.keyboard.type(words);
  }
  await expect.poll(lastLine).toBe('one and a half two');
});

const title = () => page.getByRole('heading', { name: 'Untitled document' });
/** Nothing stands in its corner. */
const CORNER = { position: { x: 2, y: 2 } };
/**
 * Matches the whole word, so that other entries containing "File" are left out.
 */
const fileMenu = () => page.getByRole('menubar').getByText('File', { exact: true }).click();

// The bars over the page and notices leave the keyboard where it is: there one sees the caret, and writes on.
test.each<[string, () => Promise<void>]>([
  ['the name over the page', () => title().click()],
  ['an empty part of the header', () => page.locator('header').first().click(CORNER)],
  [
    'an empty part beside the tree of files',
    async () => {
      // This needs the sidebar to be hidden. The earlier test on its button pressed it twice and
      // so left it as it was.
      await page.getByRole('button', { name: 'Show the sidebar' }).click();
      await page.getByRole('navigation', { name: 'Drive' }).click(CORNER);
    },
  ],
  [
    'an empty part of the find bar',
    async () => {
      await page.keyboard.press('Control+f');
      await hasKeyboard(page.getByTestId('find-bar'));
      await page.getByTestId('find-bar').click(CORNER);
    },
  ],
  [
    'the name after a dialog was closed',
    async () => {
      await page.getByTestId('rename-file').click();
      await hasKeyboard(page.getByTestId('rename'));
      await page.keyboard.press('Escape');
      await title().click();
    },
  ],
  [
    'the name after a menu was closed',
    async () => {
      await fileMenu();
      await page.keyboard.press('Escape');
      await title().click();
    },
  ],
  [
    'the name while a menu is open, which closes it',
    async () => {
      // The menu is left open here, so the same press has to close it and take the keyboard out of
      // the page.
      await fileMenu();
      await title().click();
    },
  ],
])('whoever presses %s, and then types, changes nothing in the page', async (_what, press) => {
  // The whole text is compared, not just the last line, because the keys below would replace
  // everything if they reached the page.
  const before = await frame.locator('body').innerText();
  await press();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('Harbour');
  // That nothing happens cannot be polled for, so a late letter gets half a second to show up.
  await page.waitForTimeout(500);
  expect(await frame.locator('body').innerText()).toBe(before);
  // Puts the keyboard back into the page, which the Control+End of the next beforeEach relies on.
  await frame.locator('p').last().click();
});

test('and all of it is in the file', async () => {
  // The words come from the earlier test that clicked into the heading, so this one cannot pass
  // when run alone.
  await expect.poll(() => readFileSync(file(), 'utf8')).toContain('Notes of May');
});

test('in a paragraph of a web page, too', async () => {
  // The ".." drops the name of the document, which makes Site.html its neighbour in the same
  // folder.
  writeFileSync(join(file(), '../Site.html'), '<!DOCTYPE html><title>Site</title><p>one</p><p>two</p>');
  // Swaps the last part of the address, with whatever follows ".html", for the new page. The frame
  // found in beforeAll belongs to the old page, so the next line looks up another.
  await page.goto(page.url().replace(/[^/]*\.html.*/, 'Site.html'));
  const site = await (await page.locator('iframe[src*="mode=edit"]').elementHandle())!.contentFrame();
  const line = site!.locator('p').first();
  await line.dblclick();
  await page.keyboard.press('Home');
  // A single letter before the bar opens leaves the caret inside a word: "o|one" becomes "over
  // one" if it comes back to that very spot.
  await page.keyboard.type('o');
  await page.keyboard.press('Control+f');
  await hasKeyboard(page.getByTestId('find-bar'));
  await page.keyboard.press('Escape');
  await page.getByTestId('find-bar').waitFor({ state: 'hidden' });
  await page.keyboard.type('ver ');
  await expect.poll(() => line.textContent()).toBe('over one');

  for (const [command, made, words] of [
    ['Divider', 'hr', 'and '],
    ['Bold', 'b', 'above '],
  ] as const) {
    await page.keyboard.press('Alt+/');
    await hasKeyboard(page.getByTestId('menu-search'));
    await page.keyboard.type(command);
    await page.keyboard.press('Enter');
    // Waits for the element that the command makes, as the words must follow its effect: "over
    // one" grows to "over and one" and then to "over and above one".
    await site!.locator(made).waitFor();
    await page.keyboard.type(words);
  }
  // Comparing all paragraphs also shows that the divider did not split the first one and that the
  // second was left alone.
  await expect.poll(() => site!.locator('p').allTextContents()).toEqual(['over and above one', 'two']);
});
