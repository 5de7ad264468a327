// Ada asks Ben, who shares nothing yet. He lets her team ask a folder, his computer finds the paper there, and she gets it
// without its private numbers.
import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { statementPdf } from '../apps/desktop/app/teammate/blackout/statement-pdf.ts';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

let service: SampleService;
let program: Program;
let ada: Page;
let ben: Page;

beforeAll(async () => {
  // Every window below belongs to this sample service. The program takes its origin, so the
  // service has to be up before the program starts.
  service = await startSampleService();
  program = await startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  const documents = join(program.home, 'Documents');
  mkdirSync(documents, { recursive: true });
  // The file stands in Ben's Documents before he signs in, under the name Ada's question asks for.
  writeFileSync(join(documents, 'Bank statement 2024.pdf'), statementPdf());
  ben = await program.open();
  await signInWithPassword(ben, 'ben');
  await ben.getByTestId('workspace-switcher').waitFor();
  ada = await service.open('ada', '/teammate?t=person:ben', { acceptDownloads: true });
}, 120_000);
afterAll(async () => {
  await program?.end();
  await service?.end();
});

test('from a question to the covered copy', async () => {
  await ada.getByTestId('teammate-need').fill('the bank statement 2024');
  await ada.keyboard.press('Enter');

  await ben.getByText('Files', { exact: true }).first().click();
  await ben.getByTestId('place-teammate').click();
  await ben.locator('[data-thread="person:ada"]').first().click();
  await ben.getByTestId('teammate-dock').getByRole('button', { name: 'Documents' }).click();
  // The order counts here: Ben picks the folder and lets her team ask it first, and the card with
  // the found paper is waited for after that.
  await ben.getByTestId('teammate-let-ask').click();

  await ben.getByTestId('teammate-review-card').getByText('Looks private').waitFor();
  await ben.getByTestId('teammate-send').click();
  await ben.getByRole('button', { name: 'Hide the numbers' }).click();
  await ben.getByTestId('teammate-blackout-send').click();
  await ben.getByTestId('teammate-sent').getByText('Bank statement 2024.pdf').waitFor();

  // Listening starts before the click and isn't awaited yet. Begun after the click, the wait could
  // miss the event, and awaited here it would block the click that causes it.
  const downloading = ada.waitForEvent('download');
  await ada.getByTestId('teammate-arrival').getByRole('button', { name: 'Save' }).click();
  const chunks: Buffer[] = [];
  for await (const chunk of await (await downloading).createReadStream()) chunks.push(chunk as Buffer);
  // latin1 turns each byte into exactly one character, so the first five characters are the first
  // five bytes, and bytes that aren't valid UTF-8 can't break the search.
  const copy = Buffer.concat(chunks).toString('latin1');
  expect(copy.slice(0, 5)).toBe('%PDF-');
  // One match of the three is enough to fail, so each number has to be gone from the copy.
  expect(copy).not.toMatch(/219-09-7777|000123456789|DE89/);
});
