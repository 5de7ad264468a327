// Without a service and without an account, whoever has the program finds their own files by a key and a word or two.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  put(
    'Clients/Offer Harbour Studio.html',
    '<!doctype html><title>Offer</title><h1>Offer</h1><p>The second floor</p>',
  );
  put('Notes/scan0007.txt', 'What the roofer found in the attic');
  page = await program.open();
}, 60_000);
afterAll(() => program?.end());

function put(path: string, text: string): void {
  const full = join(program.workspace, path);
  mkdirSync(dirname(full), { recursive: true });
  writeFileSync(full, text);
}

test('a page opens by Ctrl+K and its first letters, and a file is found by what it says', async () => {
  await page.getByRole('button', { name: 'Tiravel' }).first().click();
  await page.getByTestId('teammate').waitFor();
  await page.keyboard.press('Control+k');
  await page.keyboard.type('attic');
  await page.getByRole('option', { name: /scan0007/ }).waitFor();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('of');
  const offer = page.getByRole('option', { name: /Offer Harbour Studio/ });
  await offer.waitFor();
  expect(await offer.getAttribute('aria-selected')).toBe('true');
  await page.keyboard.press('Enter');
  await page.frameLocator('iframe[src*="mode=edit"]').getByText('The second floor').waitFor();
}, 90_000);
