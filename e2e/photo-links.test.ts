// Ada hands out photos from her phone by a link. Whoever has the address chooses, she decides, and the photos come.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Given to the steps that wait for the service or the other person's page and may outlast the
 * default.
 */
const PATIENT = { timeout: 30_000 };

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
}, 90_000);
afterAll(() => service?.end());

/**
 * Opens Ada's phone with access to her photos already granted. It returns without waiting for the
 * page, so the test's first step has to do the waiting.
 */
async function phone(): Promise<Page> {
  const page = await service.open('ada', '/sign-in', { viewport: { width: 390, height: 844 }, hasTouch: true });
  const kept = JSON.stringify({ photos: 'authorized', pushes: 'granted' });
  await page.addInitScript((set) => {
    localStorage.setItem('scripted-phone', set);
    // Its first run is over.
    localStorage.setItem('lx.tm.phoneRun', '1');
  }, kept);
  const at = service.appOrigin.replace(/\/\/[^:]*/, '//phone.localhost');
  // The target has a query of its own, so it is encoded: /teammate?t=self travels as
  // %2Fteammate%3Ft%3Dself and stays one value of next.
  await page.goto(`${at}/sign-in/ada?next=${encodeURIComponent('/teammate?t=self')}`);
  return page;
}

test('a stranger asks for two of the photos behind a link, the phone’s owner approves, and both arrive', async () => {
  const ada = await phone();
  await ada.getByTestId('teammate-need').fill('photos');
  await ada.getByTestId('phone-photos-select').click(PATIENT);
  const photos = ada.getByTestId('phone-photo');
  // Positions count from 0 and the names behind the link from 1, so these are Photo 1 to Photo 3.
  // The visitor later takes the first and the third.
  for (const at of [0, 1, 2]) await photos.nth(at).click();
  await ada.getByTestId('phone-photos-link').click();
  await ada.getByLabel('Title').fill('Sunday');
  await ada.getByTestId('photo-link-make').click();
  await ada.getByTestId('photo-link-ready').waitFor(PATIENT);
  // Read before the reload, while the finished link is still on the screen.
  const address = await ada.getByLabel('Address of the link').first().inputValue();
  // The phone may be put away meanwhile.
  await ada.reload();

  // A new context of the same browser shares no cookies or storage with Ada's, so the visitor has
  // nothing but the address.
  const visitor = await (await ada.context().browser()!.newContext()).newPage();
  await visitor.goto(address);
  for (const name of ['Photo 1', 'Photo 3']) await visitor.getByRole('checkbox', { name }).check();
  await visitor.getByLabel('Your name').fill('Grandma');
  await visitor.getByRole('button', { name: 'Ask for 2' }).click();
  await visitor.getByText('Ada is asked.').waitFor();

  await ada.getByTestId('photo-link-door').click();
  await ada.getByText('Grandma').waitFor(PATIENT);
  await ada.getByTestId('photo-link-approve').click();
  for (const name of ['Save photo 1', 'Save photo 3']) {
    // The wait starts before the press and is awaited after it. A download that began at once
    // would otherwise be missed.
    const saved = visitor.waitForEvent('download');
    await visitor.getByRole('button', { name }).click(PATIENT);
    expect((await saved).suggestedFilename()).toMatch(/\.(?:jpe?g|webm)$/i);
  }

  await ada.getByTestId('photo-link-off').click();
  await ada.getByTestId('photo-link-off-sure').click();
  await ada.getByText('The link is off.').waitFor();
  // The visitor's page was loaded while the link still worked, so it is loaded again to see the
  // end of it.
  await visitor.reload();
  await visitor.getByText('This link has ended').waitFor();
}, 120_000);
