// Wherever something was pressed, opened, put in or pasted, two typed words stand where the caret was, or in what was put in:
// never in a text that was there before, and never nowhere.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { documentFrame, type Program, startProgram } from './program.ts';

let program: Program;
let page: Page;
let frame: Frame;
/**
 * Gives each opened document a name of its own, so nothing typed in an earlier one is in the next.
 */
let count = 0;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
  await open();
}, 60_000);
afterAll(() => program?.end());

/**
 * Makes a document with four known lines and leaves the caret behind "Here". The pattern covers
 * two lines of the blank document, heading and paragraph, since a dot does not match a line break.
 */
async function open(): Promise<void> {
  const name = `Notes ${++count}.html`;
  const text = '<h1>Notes</h1>\n<p>First</p><p>Here</p><p>Last</p>';
  writeFileSync(join(program.workspace, name), blankDocumentHtml('Notes').replace(/<h1.*\n.*<\/p>/, text));
  await page.goto(new URL(`/app/~local/${encodeURIComponent(name)}`, page.url()).href);
  frame = await documentFrame(page);
  await frame.getByText('Here').click();
  await page.keyboard.press('End');
}

/**
 * Only headings and paragraphs count. Words in a cell or a shape appear here only if they stand in
 * such an element.
 */
const lines = () => frame.locator('[data-lx-doc-tab] :is(h1, p)').allTextContents();
const command = async (name: string) => {
  await page.keyboard.press('Alt+/');
  await page.getByTestId('menu-search').getByRole('combobox').fill(name);
  await page.getByRole('option', { name }).first().click();
};
/**
 * The window must be there before Escape is pressed, or the key would go to the page. It must be
 * gone before the test types on, or the words could go to the window.
 */
const closed = async (testId: string) => {
  await page.getByTestId(testId).waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId(testId).waitFor({ state: 'detached' });
};

// Each row names something that is opened and left again. None of them clicks back into the text,
// so the caret has to return by itself.
test.each<[string, () => Promise<void>]>([
  [
    'the size of letters was looked at',
    async () => {
      await page.getByTestId('docbar-size').click();
      await page.keyboard.press('Escape');
    },
  ],
  [
    'Rename was left',
    async () => {
      await page.getByTestId('rename-file').click();
      await closed('rename');
    },
  ],
  [
    'the versions were looked at',
    async () => {
      await page.getByTestId('file-history').click();
      await closed('version-history');
    },
  ],
  [
    'a picture was looked for',
    async () => {
      await page.getByTestId('toolbar-more').click();
      await page.getByTestId('toolbar-image').click();
      await page.getByRole('dialog', { name: 'Picture' }).last().waitFor();
      await page.keyboard.press('Escape');
    },
  ],
  [
    'the zoom was left',
    async () => {
      await page.getByTestId('zoom-level').click();
      await page.keyboard.press('Escape');
    },
  ],
  [
    'the name of a tab was left',
    async () => {
      await page.getByRole('button', { name: 'Tab 1', exact: true }).dblclick();
      await page.keyboard.press('Escape');
    },
  ],
  [
    'a comment was begun and left',
    async () => {
      await page.keyboard.press('Control+Alt+m');
      // The comment has its field inside the document frame and not in the bars around it.
      await frame.getByRole('dialog', { name: 'Comment' }).getByRole('textbox').waitFor();
      await page.keyboard.press('Escape');
    },
  ],
  [
    'a search was left at once',
    async () => {
      // Nothing is waited for between the two keys, so Escape may come before the search has fully
      // opened.
      await page.keyboard.press('Control+f');
      await page.keyboard.press('Escape');
    },
  ],
])('two words after %s stand where the caret was', async (_what, step) => {
  // The document is not opened anew between the cases, so the line grows: "Here", then "Here and
  // there", then "Here and there and there".
  const before = (await lines())[2];
  await step();
  await page.keyboard.type(' and there', { delay: 30 });
  await expect.poll(lines).toEqual(['Notes', 'First', `${before} and there`, 'Last']);
});

test('two words after an insertion change no text that was there', async () => {
  const before = await lines();
  // The insertions follow one another in one document, each starting from where the words before
  // it left the caret.
  for (const name of ['Divider', 'Page break', 'Table', 'Ellipse']) {
    await command(name);
    // Here the menu has closed before the typing starts. The next test leaves out this wait.
    await page.getByTestId('menu-search').waitFor({ state: 'detached' });
    await page.keyboard.type(`${name} words`);
    // The text of the whole tab is searched, because the words may stand in a cell or a shape.
    await expect.poll(() => frame.locator('[data-lx-doc-tab]').textContent()).toContain(`${name} words`);
  }
  const after = await lines();
  // New lines are allowed, but each line from before must still be there unchanged. "Last" with
  // words added to it would count as missing.
  expect(before.filter((line) => !after.includes(line))).toEqual([]);
});

test('what is typed without a pause after a command stands in what that puts in', async () => {
  for (const name of ['Text box', 'Table', 'Ellipse']) {
    await open();
    await page.keyboard.press('Alt+/');
    await page.getByTestId('menu-search').getByRole('combobox').fill(name);
    await page.getByRole('option', { name }).first().waitFor();
    // The words follow Enter directly, while the menu may still be closing and the new element may
    // not exist yet.
    await page.keyboard.press('Enter');
    await page.keyboard.type('at once');
    const written = frame.locator('[data-lx-doc-tab]').getByText('at once', { exact: true });
    await expect.poll(() => written.count()).toBeGreaterThan(0);
    expect(await lines(), name).toEqual(expect.arrayContaining(['Notes', 'First', 'Here', 'Last']));
  }
});

test('two words after a paste stand behind what was pasted', async () => {
  await open();
  // Three clicks select the whole paragraph. Pasted behind "Last", it joins that line and starts
  // no new one, so the typed words end up in "LastFirst and there".
  await frame.getByText('First').click({ clickCount: 3 });
  await page.keyboard.press('Control+c');
  await frame.getByText('Last').click();
  await page.keyboard.press('End');
  await page.keyboard.press('Control+v');
  await page.keyboard.type(' and there');
  await expect.poll(lines).toEqual(['Notes', 'First', 'Here', 'LastFirst and there']);
});

test('a dialog keeps what is typed while the page behind it is still loading', async () => {
  await open();
  // After the reload the dialog is opened without waiting for the document, whose frame arrives
  // while the name is being typed.
  await page.reload();
  await page.getByTestId('rename-file').click();
  const name = page.getByTestId('rename').getByRole('textbox');
  await name.waitFor();
  await page.keyboard.type('Plans');
  // The reload replaced the frame, so the variable has to be set again before the lines are read.
  frame = await documentFrame(page);
  await page.keyboard.type(' of May');
  // Both halves must be in the field. A document that took the keyboard when it was ready would
  // have received " of May".
  await expect.poll(() => name.inputValue()).toBe('Plans of May');
  expect(await lines()).toEqual(['Notes', 'First', 'Here', 'Last']);
  await page.keyboard.press('Escape');
  await page.getByTestId('rename').waitFor({ state: 'detached' });
});

test('Escape and Tab lead out of the text, which stays as it is', async () => {
  // While other frames load, the browser can take the keyboard from the page for a moment: then one presses again.
  const leave = async () => {
    await page.keyboard.press('Escape');
    await page.keyboard.press('Shift+Tab');
    await setTimeout(300);
    return page.evaluate(() => document.activeElement?.localName);
  };
  await expect.poll(leave).not.toBe('iframe');
  // This compares with the document that the test before left open, which has to be unchanged
  // until here.
  await expect.poll(lines).toEqual(['Notes', 'First', 'Here', 'Last']);
});

test('what stands in the bars is found by its name', async () => {
  await command('Version history');
  await page.getByTestId('version-history').waitFor();
});

test('a sheet takes what is typed as soon as it is open, and half a number waits while one looks around', async () => {
  await page.goto(new URL('/app/~local', page.url()).href);
  await page.getByRole('button', { name: 'New', exact: true }).first().click();
  await page.getByRole('menuitem', { name: /sheet/i }).first().click();
  const first = page.frameLocator('iframe[src*="mode=edit"]').locator('tbody td').first();
  await first.waitFor();
  // The sheet has the keyboard once the frame is the active element. No cell is clicked, so the
  // first one must already be chosen.
  await expect.poll(() => page.evaluate(() => document.activeElement?.localName)).toBe('iframe');
  await page.keyboard.type('12');
  await expect.poll(() => first.textContent()).toBe('12');
  await page.keyboard.press('Control+f');
  await closed('find-bar');
  // The half-written number has to be still open for writing: "50" is added to "12". A cell that
  // was merely selected would hold "50" alone.
  await page.keyboard.type('50');
  await expect.poll(() => first.textContent()).toBe('1250');
});
