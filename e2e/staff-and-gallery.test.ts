// What staff decide about the public gallery is what visitors see; and the console on a narrow screen of the program.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * Both tests share this service. The first works on its web pages directly, the second hands its
 * origin to a program of its own, so what the first changes in the gallery is still so when the
 * second begins.
 */
let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
});
// When the start fails, service is still undefined here; the question mark keeps the clean-up from
// adding an error of its own.
afterAll(() => service?.end());

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a visitor finds the pages of others while the gallery is on, in the staff’s order, and a page once it is listed', async () => {
  // This window is opened as Ada's and then loses its cookies, which makes it a visitor's. The
  // cookies go before Ada's own window is opened below.
  const visitor = await service.open('ada', '/favicon.svg');
  await visitor.context().clearCookies();
  const cards = visitor.getByTestId('feed-card');
  const visit = () => visitor.goto(service.appOrigin);

  const ada = await service.open('ada', '/sys-admin/platform-flags');
  const gallery = ada.getByRole('switch', { name: 'Site gallery' });
  await gallery.click();
  await press(ada, 'Hide it');
  // The click returns before the switch has changed. Without this wait the visitor could come
  // while the gallery is still on.
  await expect.poll(() => gallery.getAttribute('aria-checked')).toBe('false');
  await visit();
  await visitor.getByTestId('feed-prompt').waitFor();
  // No cards is also what a page shows that hasn't finished loading. So the prompt and a quiet
  // network come first, and the count is taken once.
  await visitor.waitForLoadState('networkidle');
  expect(await cards.count()).toBe(0);
  await gallery.click();
  await expect.poll(() => gallery.getAttribute('aria-checked')).toBe('true');

  await ada.getByRole('link', { name: 'Gallery', exact: true }).click();
  // The title is read from the list, so the test holds whichever page stands first. From A, B, C
  // the press makes B, A, C, and nth(1), counted from zero, is A.
  const first = await ada.locator('ol strong').first().innerText();
  await press(ada, `Move ${first} down`);
  await expect.poll(() => ada.locator('ol strong').nth(1).innerText()).toBe(first);
  await ada.getByRole('tab', { name: /^Review/ }).click();
  await press(ada, 'List Learn to swim');
  await ada.getByText('“Learn to swim” is listed in the gallery.').first().waitFor();

  await visit();
  await cards.first().waitFor();
  // The feed is asked for through the visitor's page, so this is the order that somebody without
  // Ada's cookies gets. Its items[1] is the same second place that Ada's list showed.
  const order = (await (await service.ask(visitor, '/feed?curated=1')).json()) as {
    items: { title: string }[];
  };
  expect(order.items[1]!.title).toBe(first);
  await visitor.getByTestId('feed-search').fill('learn to swim');
  await cards.filter({ hasText: 'Learn to swim' }).waitFor();
});

test('in the program’s narrow window, one comes to the console by the menu, moves in it, and back to the app', async () => {
  const program = await startProgram(service.origin);
  // The program belongs to this test alone and is ended here even when a step fails; the service
  // is left to afterAll.
  try {
    const page = await program.open({ width: 360, height: 740 });
    await page.emulateMedia({ colorScheme: 'dark' });
    await signInWithPassword(page, 'ada');
    await page.getByTestId('phone-search').click();
    await page.getByTestId('account').click();
    await page.getByRole('menuitem', { name: 'Admin console' }).click();
    const heading = (name: string) => page.getByRole('heading', { level: 1, name, exact: true }).waitFor();
    // The links stand behind the Sections button at this width, so it is pressed again before
    // every move. The whole name has to match, or a longer link with the same word could be meant
    // too.
    const go = async (name: string) => {
      await press(page, 'Sections');
      await page.getByRole('link', { name, exact: true }).click();
    };
    await heading('Command center');
    await go('Gallery');
    await heading('Gallery');
    await go('Server logs');
    await heading('Server logs');
    // The history holds Command center, Gallery and Server logs by now: back leads to the second,
    // forward to the third again.
    await page.goBack();
    await heading('Gallery');
    await page.goForward();
    await heading('Server logs');
    await press(page, 'Sections');
    await page.getByRole('link', { name: 'Lumivex' }).click();
    await page.getByTestId('phone-search').waitFor();
  } finally {
    await program.end();
  }
});
