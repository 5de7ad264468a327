// Ada asks a colleague for a file in a plain browser, and gets it from his computer.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startSampleComputers } from '../apps/service/teammate/sample-computers.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Both depend on each other in beforeAll: the computers are started with the origin of the running
 * service and with the temporary folder.
 */
let service: SampleService;
let folder: string;
let switchOff: () => Promise<void>;

beforeAll(async () => {
  service = await startSampleService();
  folder = mkdtempSync(join(tmpdir(), 'lx-colleagues-'));
  switchOff = await startSampleComputers({ origin: service.origin, folder });
});
afterAll(async () => {
  // The computers stop before the service they were started against, and the folder goes last,
  // when nothing should be using it any more. The question marks cover a start that failed before
  // the value was set.
  await switchOff?.();
  await service?.end();
  rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
});

test('a sentence brings a colleague’s file; it stands there after a reload, and Back leads to where one was', async () => {
  const page = await service.open('ada', '/app/harbour/?view=files', { acceptDownloads: true });
  await page.getByTestId('place-teammate').click();
  const thread = page.getByTestId('teammate-thread');
  await expect.poll(() => thread.getAttribute('data-thread')).toBe('person:ben');
  await page.getByTestId('teammate-need').fill('the signed lease from 2024');
  await page.keyboard.press('Enter');

  const arrival = page.getByTestId('teammate-arrival');
  // Listening begins before the press. A download that started before anyone listened would be
  // missed, and the wait would run out.
  const downloading = page.waitForEvent('download');
  await arrival.getByRole('button', { name: 'Save' }).click();
  expect((await downloading).suggestedFilename()).toBe('Lease Harbour Street 7, signed 2024.pdf');

  await page.reload();
  await arrival.getByText('Lease Harbour Street 7').waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: 'Harbour Studio' }).waitFor();
  // Counting does not wait for anything, so the heading above has to be there first.
  expect(await thread.count()).toBe(0);
});
