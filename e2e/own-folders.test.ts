// Ben has the program on his one computer: his own thread finds a file and sends it to Ada; then his team may ask for a folder,
// and he tries what it would get.
import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * Ada works in the service's browser window and Ben in the program, which is started with the
 * service's origin. The service therefore starts first and ends last.
 */
let service: SampleService;
let program: Program;
let ada: Page;
let ben: Page;

beforeAll(async () => {
  service = await startSampleService();
  // The secret is 32 random bytes made anew for each run.
  program = await startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  // One file lies in the home folder's Documents and one in the workspace: the first test sends
  // the draft, the second expects the one from 2024.
  put(join(program.home, 'Documents'), 'Lease 2024.txt');
  put(program.workspace, 'Lease draft.txt');
  // Ada has the thread with Ben open before he sends anything, so the file has to appear there
  // without a reload.
  ada = await service.open('ada', '/teammate?t=person:ben');
  await ada.getByTestId('teammate-need').waitFor();
  ben = await program.open();
  await signInWithPassword(ben, 'ben');
  await ben.getByText('Files', { exact: true }).first().click();
  await ben.getByTestId('place-teammate').click();
}, 120_000);
afterAll(async () => {
  await program?.end();
  await service?.end();
});

/**
 * Both files get the same text, so the tests tell them apart by name. A folder that exists already
 * is no error.
 */
function put(folder: string, name: string): void {
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, name), 'The lease of the harbour flat');
}

test('a sentence in one’s own thread sends a file', async () => {
  await ben.locator('.tt-rail-row', { hasText: 'My computers' }).click();
  await ben.getByTestId('mine-input').fill('send lease draft to Ada');
  await ben.getByRole('button', { name: 'Send Lease draft.txt' }).click();
  // As long as the file isn't read whole, it asks twice.
  const line = ben.getByTestId('mine-send-line');
  const go = ben.getByTestId('mine-send-go');
  await expect
    .poll(
      async () => {
        // Each round clicks if the button is there and then reads the line, so it doesn't matter
        // whether one confirmation is asked for or two. The polling ends when the line says that
        // the file was sent.
        if (await go.isVisible()) await go.click();
        return line.innerText();
      },
      { interval: 400 },
    )
    .toMatch(/^Sent to Ada/);
  // The line above is what Ben sees; this checks that the file has reached Ada as well.
  await ada.getByText('Lease draft.txt').first().waitFor();
});

test('a folder is shared with the team, which would then be offered its files', async () => {
  await ben.getByTestId('teammate-tab-shared').click();
  await ben.getByTestId('folders-share').click();
  await ben.getByRole('button', { name: /^Share with/ }).click();
  await ben.getByText('Everyone at Harbour Studio can ask').waitFor();
  const tried = ben.getByTestId('try-panel');
  await expect
    .poll(async () => {
      // Filling in the same word again would change nothing. Emptying the field first makes every
      // round a new question, and the 600 milliseconds leave time for its answer.
      await tried.getByRole('textbox').fill('');
      await tried.getByRole('textbox').fill('lease');
      await ben.waitForTimeout(600);
      return tried.innerText();
    })
    .toMatch(/Lease 2024\.txt\s+You would be asked/);
});
