// Somebody types on while their page is being saved, and closes the tab before they hear that it was.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { blankDocumentHtml } from '#shared/page/format/blank-document.ts';
import { blankSheetHtml } from '#shared/page/format/blank-sheet.ts';
import { type Program, startProgram } from './program.ts';

const DOCUMENT = blankDocumentHtml('Notes').replace('</section>', '<p>Here</p></section>');
/**
 * The sentence has 29 characters with its space, so this adds 87,000. They sit in a comment of the
 * style, so the page looks the same as the short one.
 */
const LONG = DOCUMENT.replace(
  '</head>',
  `<style>/*${'As long as that of a report. '.repeat(3000)}*/</style></head>`,
);
const DECK = `<!doctype html><html lang="en"><head><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css"></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation><section data-lumivex-slide data-lumivex-canvas>
<div data-lumivex-box style="left:10%;top:10%;width:80%;height:80%"><p>Here</p></div></section></div></body></html>`;
/**
 * Fills the first empty cell, as a text pattern replaces one match.
 */
const SHEET = blankSheetHtml('Costs', 'Sheet 1').replace('<td></td>', '<td>Here</td>');

declare global {
  interface Window {
    /** The window has the last word of its page. */
    isTold?: boolean;
  }
}

let program: Program;

beforeAll(async () => {
  program = await startProgram();
});
afterAll(() => program?.end());

test.each([
  ['document', DOCUMENT],
  ['long page', LONG],
  ['deck', DECK],
  ['sheet', SHEET],
])('what was on screen is in the file of a %s', async (kind, html) => {
  const file = join(program.workspace, `${kind}.html`);
  // Tries again for up to 20 seconds. It reads from disk and so still works after the tab is
  // closed.
  const holds = (words: string) =>
    vi.waitFor(() => expect(readFileSync(file, 'utf8')).toContain(words), 20_000);
  writeFileSync(file, html);
  const page = await program.open();
  // Both scripts are added before goto, as they take effect with the next load.
  await page.addInitScript(loseAnswers);
  await page.addInitScript(hearPage);
  await page.goto(new URL(`/app/~local/${kind}.html`, page.url()).href);
  const frame = page.frameLocator('iframe[src*="mode=edit"]');
  await frame.getByText('Here', { exact: true }).dblclick();
  await page.keyboard.press('End');
  await page.keyboard.type(' one');
  // A cell hands over its text when Enter is pressed, and is then opened again for the second
  // word. That word gets no Enter, so what is still being typed has to be kept, too.
  if (kind === 'sheet') await page.keyboard.press('Enter');
  await holds('Here one');
  if (kind === 'sheet') await frame.getByText('Here one').dblclick();
  // The first save has reached the file, but its answer is held back, so the page takes it to be
  // under way while these words are typed.
  await page.keyboard.type(' two');
  // Closing waits until the frame has told the window of the last words; before that, the window
  // would have nothing to save.
  await page.waitForFunction(() => window.isTold);
  // Lets the page run its handlers for leaving, which a plain close would skip.
  await page.close({ runBeforeUnload: true });
  await holds('Here one two');
});

test('so it is in a text file', async () => {
  const file = join(program.workspace, 'List.txt');
  // The file holds nothing but the text, so it is compared as a whole.
  const holds = (words: string) => vi.waitFor(() => expect(readFileSync(file, 'utf8')).toBe(words), 20_000);
  writeFileSync(file, 'Here');
  const page = await program.open();
  await page.addInitScript(loseAnswers);
  await page.goto(new URL('/app/~local/List.txt', page.url()).href);
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await page.getByRole('textbox').fill('Here one');
  await holds('Here one');
  await page.getByRole('textbox').fill('Here one two');
  // Closed right after the change, with the first save still unanswered. The text field is in the
  // window itself, so there is no message to wait for.
  await page.close({ runBeforeUnload: true });
  await holds('Here one two');
});

/** For `addInitScript`: saves arrive, and the window never hears of it. */
function loseAnswers(): void {
  const ask = window.fetch;
  window.fetch = async (...asked) => {
    // The real request is finished first, so the file is written before the answer is withheld.
    const answer = await ask(...asked);
    const isSave = asked[1]?.method === 'POST' && String(asked[0]).includes('/files/');
    // A promise that never settles leaves the caller waiting, as if the answer were still on its
    // way. Other requests get theirs, or the page could not load its content.
    return isSave ? new Promise(() => {}) : answer;
  };
}

/** For `addInitScript`. */
function hearPage(): void {
  addEventListener('message', ({ data }) => {
    // Once true it stays true, so later messages without these words do not undo it.
    window.isTold ||= JSON.stringify(data).includes('one two');
  });
}
