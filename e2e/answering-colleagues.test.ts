// Somebody is asked for something in a plain browser, and answers: with a file that their computer has found, with a value out
// of one, or with files that they pick by hand.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startSampleComputers } from '../apps/service/teammate/sample-computers.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Both tests share the service and the two open pages, so the second one finds the conversation as
 * the first has left it.
 */
let service: SampleService;
let folder: string;
let switchOff: () => Promise<void>;
let ada: Page;
let ben: Page;

beforeAll(async () => {
  service = await startSampleService();
  folder = mkdtempSync(join(tmpdir(), 'lx-answering-'));
  // The computers need the address of a running service, so they start after it.
  switchOff = await startSampleComputers({ origin: service.origin, folder, lookMs: 1000 });
  [ada, ben] = await Promise.all([
    service.open('ada', '/teammate?t=person:ben'),
    service.open('ben', '/teammate?t=person:ada'),
  ]);
});
// The reverse of the start: the computers stop before the service that they talk to, and the
// folder goes last, with retries in case a file is still held for a moment.
afterAll(async () => {
  await switchOff?.();
  await service?.end();
  rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
});

async function ask(page: Page, text: string): Promise<void> {
  // Filling also puts the focus in the field, which is where Enter then goes.
  await page.getByTestId('teammate-need').fill(text);
  await page.keyboard.press('Enter');
}

test('Ben’s computer has found the file, he sends it; of a number, only the number goes', async () => {
  await ask(ada, 'the liability insurance certificate');
  const dock = ben.getByTestId('teammate-dock');
  await dock.getByText('Liability insurance certificate 2025.pdf').waitFor();
  await dock.getByTestId('teammate-send').click();
  await ada.getByTestId('teammate-arrival').getByText('Liability insurance certificate 2025.pdf').waitFor();

  await ask(ada, 'what is the invoice number of Nordlicht?');
  await dock.getByTestId('teammate-answer').click();
  await dock.getByRole('switch').click();
  await dock.getByTestId('teammate-send').click();
  const answer = ada.getByTestId('teammate-thread').getByRole('log');
  await answer.getByText('2025-041').waitFor();
  // Checked only after the number has arrived, since an empty log would pass too. The name of the
  // file that holds the number must not be shown to her.
  expect(await answer.innerText()).not.toContain('Nordlicht Print.pdf');
});

test('Ada has no computer that searches: she picks the files by hand', async () => {
  await ask(ben, 'your photo for the website');
  const dock = ada.getByTestId('teammate-dock');
  // The files exist in memory only; each contains its own name.
  const files = ['Ada.txt', 'More of Ada.txt'].map((name) => ({
    name,
    mimeType: 'text/plain',
    buffer: Buffer.from(name),
  }));
  // The files are set on the input directly, so no system dialog opens.
  await dock.locator('input[type="file"]').setInputFiles(files);
  await dock.getByText('Send 2 files to Ben').click();
  // The name may appear more than once in the arrival, and a locator that matches several elements
  // would fail without picking one.
  await ben.getByTestId('teammate-arrival').getByText('More of Ada.txt').first().waitFor();
});
