// On the service, a document is sent by mail from its menus, and its people see who has looked at it.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * Filled by the service's sendMail and not emptied between mails, so the test waits for a length
 * of 1, then of 2, and reads the newest by its index.
 */
const mails: [address: string, text: string][] = [];
let service: SampleService;
let page: Page;

/**
 * Comes back only when the document is there, so whoever opens it has really seen it.
 */
async function open(person: string): Promise<Page> {
  const opened = await service.open(person, '/app/harbour/Spring%20fair/Plan/index.html');
  await documentFrame(opened);
  return opened;
}
/**
 * One submenu holds all three entries used here, so the name picks just the last click. It waits
 * until the focus is inside the dialog, or an Escape pressed by the caller could go to the page
 * behind.
 */
async function choose(name: string): Promise<void> {
  await page.getByTestId('bar-menu-file').click();
  await page.getByTestId('bar-submenu-emailFile').click();
  await page.getByTestId(`menu-file.${name}`).click();
  // The keyboard follows into the dialog with the next picture.
  const dialog = page.locator('[aria-modal="true"]');
  await expect.poll(() => dialog.evaluate((el) => el.contains(document.activeElement))).toBe(true);
}

beforeAll(async () => {
  // The rest parameter gathers address and text into one pair; void drops the number that push
  // gives back.
  service = await startSampleService({ sendMail: (...mail) => void mails.push(mail) });
  page = await open('ada');
}, 60_000);
afterAll(() => service?.end());

test('a document is sent to an address under its title, as a file if the person likes', async () => {
  await choose('emailFile');
  await page.getByTestId('mail-to').fill('carla@example.org');
  await page.getByTestId('send-mail').click();
  await expect.poll(() => mails).toHaveLength(1);
  expect(mails[0]).toEqual(['carla@example.org', expect.stringContaining('Plan')]);
  await choose('emailFile');
  await page.getByTestId('mail-to').fill('carla@example.org');
  await page.getByRole('button', { name: 'PDF' }).click();
  await page.getByTestId('send-mail').click();
  // The mail with the PDF gets up to a minute to arrive.
  await expect.poll(() => mails, { timeout: 60_000 }).toHaveLength(2);
  expect(mails[1]![1]).toContain('Attached: Plan.pdf');
});

test('who has looked at it is listed', async () => {
  // The window isn't used further: that Ben opens the document is what Ada's list has to show.
  await open('ben');
  await expect
    .poll(async () => {
      // Each try opens the dialog anew to get a fresh list, and closes it before it gives the
      // names, or the next try would find it in the way of the menu.
      await choose('activity');
      const names = await page.getByTestId('activity-dialog').locator('li').allTextContents();
      await page.keyboard.press('Escape');
      await page.getByTestId('activity-dialog').waitFor({ state: 'detached' });
      return names.join();
    })
    .toMatch(/Ben/);
});

test('a choice of news is kept', async () => {
  await choose('notify');
  await page.getByLabel('None').check();
  await page.keyboard.press('Escape');
  // Loading anew drops what the page itself remembers, so the tick seen afterwards must come from
  // what was kept.
  await page.reload();
  await documentFrame(page);
  await choose('notify');
  await expect.poll(() => page.getByLabel('None').isChecked()).toBe(true);
});
