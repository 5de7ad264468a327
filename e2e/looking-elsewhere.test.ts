// Ada asks Ben for a paper that he hasn't shared. He lets his computer look for it in one folder, this once, and sends it.
// Afterwards he lets her team ask there, and the next request is answered from it.
import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * The request names a signed lease from 2024, which fits both the file's name and these words.
 */
const LEASE = 'Lease agreement\nfor Harbour Street 7, signed on 3 May 2024';

let service: SampleService;
let program: Program;
let ada: Page;
let ben: Page;

beforeAll(async () => {
  // The service starts first because the program is told its origin. Ben works in the program's
  // window, on whose computer the paper lies, and Ada in a window of the service.
  service = await startSampleService();
  program = await startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  // The paper lies in a subfolder of Documents in the program's home, not in the workspace, so
  // nobody can come upon it as a shared page.
  const rent = join(program.home, 'Documents/Rent');
  mkdirSync(rent, { recursive: true });
  writeFileSync(join(rent, 'Lease 2024.txt'), LEASE);
  ben = await program.open();
  await signInWithPassword(ben, 'ben');
  await ben.getByTestId('workspace-switcher').waitFor();
  ada = await service.open('ada', '/teammate?t=person:ben');
}, 120_000);
afterAll(async () => {
  // The question marks cover a beforeAll that failed halfway: what did start is still ended.
  await program?.end();
  await service?.end();
});

test('found once, sent, and shared from then on', async () => {
  await ada.getByTestId('teammate-need').fill('the signed lease from 2024');
  await ada.keyboard.press('Enter');

  await ben.getByText('Files', { exact: true }).first().click();
  await ben.getByTestId('place-teammate').click();
  await ben.locator('[data-thread="person:ada"]').first().click();
  await ben.getByTestId('teammate-unshared-folder').click();
  // Ben picks Documents although the paper is in Rent below it, so the search has to go down into
  // subfolders.
  await ben.getByTestId('tm-src-place').getByText('Documents', { exact: true }).click();
  await ben.getByTestId('tm-src-look').click();
  // The find is shown to Ben first. It arrives at Ada's after he has pressed send, which is the
  // next step.
  await ben.getByTestId('tm-src-hit').getByText('Lease 2024.txt').waitFor();
  await ben.getByTestId('teammate-send').click();
  await ada.getByTestId('teammate-arrival').getByText('Lease 2024').first().waitFor();

  await ben.getByTestId('tm-src-share').click();
  await ben.getByText(/can ask for files in “Documents” now/).waitFor();
  // The second request is worded differently. This time Ben picks no folder: the paper is already
  // on the card that he is given to review.
  await ada.getByTestId('teammate-need').fill('the 2024 lease again');
  await ada.keyboard.press('Enter');
  await ben.getByTestId('teammate-review-card').getByText('Lease 2024').first().waitFor();
  expect(await ben.getByTestId('tm-src-card').getAttribute('data-phase')).toBe('shared');
});
