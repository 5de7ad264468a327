// Every place has an address that opens it again, and Back and Forward walk through them.
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fromShareMenu } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
}, 90_000);
afterAll(() => service?.end());

/**
 * These helpers return a function of the page, so the walk below can be written down before any
 * page is open.
 */
const heading = (name: string) => (page: Page) =>
  page.getByRole('main').getByRole('heading', { name, exact: true, level: 1 });
/**
 * The filter also keeps rows that merely contain the name, so the exact text is then looked for
 * inside the row.
 */
const row = (name: string) => (page: Page) =>
  page.getByRole('row').filter({ hasText: name }).getByText(name, { exact: true });
const door = (name: string) => (page: Page) => page.getByText(name, { exact: true }).first();
const plan = (page: Page) => page.frameLocator('iframe[src*="mode=edit"]').getByText('Forty stalls');

/**
 * In the walk such a function says what to press to get to a place, or what shows that one is
 * there. Null stands where nothing is pressed, at the start.
 */
type Find = (page: Page) => Locator;

/** Each place is reached from the one before it. */
const WALK: [address: string, by: Find | null, shows: Find][] = [
  ['/app/harbour/?view=starred', null, heading('Starred')],
  ['/app/harbour/?view=trash', door('Trash'), heading('Trash')],
  ['/app/harbour/?view=files', (page) => page.getByTitle('All your pages'), heading('Harbour Studio')],
  ['/app/harbour/?view=files&at=Spring+fair', row('Spring fair'), row('Budget')],
  ['/app/harbour/Spring%20fair/Plan/index.html', row('Plan'), plan],
];

/**
 * The middle entry, the way there, is skipped. The address is compared as a whole, including how
 * spaces are written: a plus in the query, %20 in the path.
 */
async function expectAt(page: Page, [address, , shows]: (typeof WALK)[number]): Promise<void> {
  await shows(page).waitFor();
  await expect.poll(() => page.url()).toBe(service.appOrigin + address);
}

test('Back and Forward walk through the places, and each opens again by its address', async () => {
  const page = await service.open('ada', WALK[0]![0]);
  for (const stop of WALK) {
    // The first stop has null here, and then the click is left out along with the call. The page
    // was opened at that address already.
    await stop[1]?.(page).click();
    await expectAt(page, stop);
  }
  // After the walk the page stands at the fifth place. Leaving out the last and turning the rest
  // around gives the fourth down to the first, one for each Back.
  for (const stop of WALK.slice(0, -1).toReversed()) {
    await page.goBack();
    await expectAt(page, stop);
  }
  for (const stop of WALK.slice(1)) {
    await page.goForward();
    await expectAt(page, stop);
  }
  // Each address is loaded directly here, so no place may depend on how it was reached.
  for (const stop of WALK) {
    await page.goto(service.appOrigin + stop[0]);
    await expectAt(page, stop);
  }
}, 120_000);

test('Back closes an overlay and stays at its place; Forward does not name it again', async () => {
  const files = WALK[2]!;
  const page = await service.open('ada', files[0]);
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'New page' }).click();
  await page.getByTestId('new-item').waitFor();
  // The overlay has an entry of its own in the history, with the same address plus a hash. That is
  // what Back uses up.
  expect(new URL(page.url()).hash).toBe('#new-item');
  await page.goBack();
  await page.getByTestId('new-item').waitFor({ state: 'hidden' });
  await expectAt(page, files);
  await page.goForward();
  // Forward ends at the plain address again, without the hash.
  await expectAt(page, files);
});

test('Back leaves a page together with its live answers', async () => {
  const page = await service.open('ben', '/app/ben/?view=files&at=Class+7b');
  const quiz = row('Life on the coast')(page);
  await quiz.click();
  await fromShareMenu(page, 'Live answers');
  await page.getByTestId('live-answers').waitFor();
  await expect.poll(() => page.url()).toContain('live=1');
  await page.goBack();
  await page.getByTestId('live-answers').waitFor({ state: 'detached' });
  // A single Back ends at the folder's list. Stopping at the page without its answers would fail
  // here, because the row would not be there.
  await quiz.waitFor();
});
