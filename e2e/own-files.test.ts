// Without a service and without an account, whoever has the program finds their own files by a key and a word or two.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/** The smallest picture. */
const DOT = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

let program: Program;
let page: Page;

beforeAll(async () => {
  // Comes first because put writes into the program's workspace, whose path is known only after
  // the start.
  program = await startProgram();
  put(
    'Clients/Offer Harbour Studio.html',
    '<!doctype html><title>Offer</title><h1>Offer</h1><p>The second floor</p>',
  );
  put('Notes/scan0007.txt', 'What the roofer found in the attic');
  put('Papers/travel.txt', 'Passenger: Ada Lindqvist\nPassport number: C01X00T47\n');
  // Bytes and not text, so that the picture can be shown. Its name holds the word that the second
  // test looks for.
  put('Pictures/harbour.png', Buffer.from(DOT, 'base64'));
  page = await program.open();
}, 60_000);
afterAll(() => program?.end());

/**
 * Makes the folders on the way, so a path may name ones that aren't there yet. An existing file of
 * that name is overwritten.
 */
function put(path: string, text: string | Uint8Array): void {
  const full = join(program.workspace, path);
  mkdirSync(dirname(full), { recursive: true });
  writeFileSync(full, text);
}

test('a page opens by Ctrl+K and its first letters, and a file is found by what it says', async () => {
  await page.getByRole('button', { name: 'Tiravel' }).first().click();
  await page.getByTestId('teammate').waitFor();
  await page.keyboard.press('Control+k');
  // Typed to the keyboard and not into a named field, so it arrives only if Ctrl+K has moved the
  // focus. "attic" stands in the text of scan0007.txt and not in its name.
  await page.keyboard.type('attic');
  await page.getByRole('option', { name: /scan0007/ }).waitFor();
  // Selects the old words, so that the next ones replace them instead of being added.
  await page.keyboard.press('Control+a');
  await page.keyboard.type('of');
  const offer = page.getByRole('option', { name: /Offer Harbour Studio/ });
  await offer.waitFor();
  // Enter opens the marked row, so the offer has to be the marked one before the key is pressed.
  expect(await offer.getAttribute('aria-selected')).toBe('true');
  await page.keyboard.press('Enter');
  await page.frameLocator('iframe[src*="mode=edit"]').getByText('The second floor').waitFor();
});

test('a found picture is seen in its row, and a question is answered with the line of its file', async () => {
  // A window of its own, hiding the outer page, so what the first test left open doesn't matter.
  const page = await program.open();
  await page.getByRole('button', { name: 'Tiravel' }).first().click();
  await page.getByTestId('teammate').waitFor();
  await page.keyboard.press('Control+k');
  await page.keyboard.type('harbour');
  await page.locator('[role="option"] img').first().waitFor();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('what is my passport number');
  const answer = page.getByTestId('own-answer');
  // At first the answer shows just the end of C01X00T47, its last two characters; the whole number
  // comes after the button.
  await answer.getByText('•47').waitFor();
  await answer.getByRole('button', { name: 'Show it' }).click();
  await answer.getByText('C01X00T47').first().waitFor();
});
