// Ada loads the window anew while a page is being written for her, goes about other things, and finds it when it is ready.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

const FAIR = '/app/harbour/?view=files&at=Spring fair';

let service: SampleService;
let page: Page;
/**
 * Holds the build halfway until the test lets it go, so that the reload and the closing happen
 * while it is surely unfinished.
 */
const onTheWay = Promise.withResolvers<void>();

beforeAll(async () => {
  // Up to half the comparison gives false and writing goes on at once; from there on it waits for
  // the promise. At 0.4 it runs, at 0.6 it stands still. Once resolved, the promise holds nothing
  // up any more.
  service = await startSampleService({ aiPace: async (sent) => sent > 0.5 && onTheWay.promise });
  page = await service.open('ada', FAIR);
});
afterAll(() => service?.end());

const stream = () => page.getByTestId('gen-stream');
const tray = () => page.getByTestId('gen-tray');

test('the stream comes back after a reload, and the tray follows the build to its end', async () => {
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
  await page.getByLabel('What should Vyr make?').fill('Rules for the stalls');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByTestId('file-name-question').getByRole('button', { name: 'Continue' }).click();
  await stream().locator('[data-path="rules-for-the-stalls.html"]').waitFor();
  await page.reload();
  await stream().getByText('Rules for the stalls').first().waitFor();
  await page.getByTestId('gen-stream-close').click();
  await stream().waitFor({ state: 'detached' });

  // A full load of the folder: the tray has to find the running build again by itself.
  await page.goto(service.appOrigin + FAIR);
  const row = tray().locator('.gtr-row');
  await row.getByText('Rules for the stalls').waitFor();
  await row.getByRole('button', { name: /Watch/ }).click();
  await stream().waitFor();
  await page.getByTestId('gen-stream-close').click();
  await stream().waitFor({ state: 'detached' });
  // Released after the stream is closed, so it is the row in the tray that reports the end.
  onTheWay.resolve();
  await row.getByText('Ready').waitFor();
  await row.getByRole('button', { name: /Open/ }).click();
  await page.frameLocator('iframe[src*="mode=edit"]').getByRole('heading', { name: 'Still open' }).waitFor();
  await page.goBack();
  // Opening the page from the tray has to leave a step to go back to.
  await page.getByRole('main').getByText('Recent pages').waitFor();
  // What was looked at needs no row any more.
  await tray().waitFor({ state: 'detached' });
});
