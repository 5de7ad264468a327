// Ada looks through the settings of her teammate, in a wide window and on a phone.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
}, 60_000);
afterAll(() => service.end());

const sheet = (page: Page) => page.getByTestId('teammate-sheet');
const tab = (page: Page, name: string) => page.getByTestId(`settings-tab-${name}`);

// Runs once for each width, and each run opens a page of its own.
test.each([1280, 360])('%d px wide: settings, a tab, a reload; Back leads out step by step', async (width) => {
  const page = await service.open('ada', '/app/harbour/?view=files', { viewport: { width, height: 760 } });
  // Below 600 pixels the teammate's page is opened by its address, otherwise by its place in the
  // window. Either way it adds one step to the history, which the second Back takes.
  if (width < 600) await page.goto(`${service.origin}/teammate`);
  else await page.getByTestId('place-teammate').click();
  await page.getByTestId('teammate-settings-open').click();
  await tab(page, 'computer').click();
  await page.reload();
  await expect.poll(() => tab(page, 'computer').getAttribute('aria-selected')).toBe('true');

  const alert = page.getByTestId('alert-fileArrived');
  // The switch is read only once it can be used, so wasOn is its settled state.
  await expect.poll(() => alert.isEnabled()).toBe(true);
  const wasOn = await alert.getAttribute('aria-checked');
  // The wait is set up before the click, so a quick answer is not missed. It is awaited before the
  // reload, which could otherwise cut the request off.
  const saved = page.waitForResponse((response) => response.request().method() === 'PATCH');
  await alert.click();
  await saved;
  await page.reload();
  // No starting state is assumed: whatever the switch was, the opposite must have outlived the
  // reload.
  await expect.poll(() => alert.getAttribute('aria-checked')).toBe(wasOn === 'true' ? 'false' : 'true');

  // One step closes the sheet, although a tab was chosen and the page reloaded twice since it
  // opened. None of that may leave an entry of its own in the history.
  await page.goBack();
  await sheet(page).waitFor({ state: 'detached' });
  await page.getByTestId('teammate-settings-open').waitFor();
  await page.goBack();
  await expect.poll(() => new URL(page.url()).pathname).toBe('/app/harbour/');
  await page.close();
});
