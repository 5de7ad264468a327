// What a visitor meets before and around the app: their language, their word on being counted, and times to book.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
});
afterAll(() => service?.end());

/** A browser in which nobody is signed in and nothing is kept, on an empty page. */
async function newVisitor(): Promise<Page> {
  // Nobody has answered the question about cookies for them.
  const page = await service.open('ada', '/favicon.svg', { hasMoments: true });
  await page.context().clearCookies();
  return page;
}

test('a language holds at once and after a reload, and an address can ask for another', async () => {
  const page = await newVisitor();
  await page.goto(`${service.appOrigin}/app/`);
  await page.getByTestId('language-list').selectOption('fr');
  await page.getByRole('heading', { name: 'Créez votre compte Lumivex' }).waitFor();
  await page.reload();
  await page.getByRole('heading', { name: 'Créez votre compte Lumivex' }).waitFor();

  await page.goto((await page.locator('link[hreflang="he"]').getAttribute('href'))!);
  await page.locator('html[dir="rtl"][lang="he"]').waitFor();
});

test('whoever is signed in finds the way back from another language, in which English still reads as English', async () => {
  const page = await service.open('ada', '/app/ada/?view=files&lang=he');
  await page.locator('html[dir="rtl"]').waitFor();
  await page
    .getByText(/^\d+ [KM]?B$/)
    .first()
    .waitFor();
  const isReadable = await page
    .getByText(/^\d+ [KM]?B$/)
    .first()
    .evaluate((el) => {
      const placeOf = (from: number, to: number) => {
        const range = document.createRange();
        range.setStart(el.firstChild!, from);
        range.setEnd(el.firstChild!, to);
        return range.getBoundingClientRect().x;
      };
      const { length } = el.textContent!;
      return placeOf(0, 1) < placeOf(length - 1, length);
    });
  expect(isReadable).toBe(true);
  await page.getByTestId('account').click();
  await page.getByTestId('menu-language').click();
  await page.locator('[data-language="en"]').click();
  await page.locator('html[dir="ltr"][lang="en"]').waitFor();
});

test('nothing is told before the visitor agrees, and then all of it, with its first time', async () => {
  const page = await newVisitor();
  const events: { name: string; ts: number }[] = [];
  const asked: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    asked.push(pathname);
    if (pathname === '/api/v1/log') events.push(...request.postDataJSON().events);
  });
  await page.clock.install();
  await page.goto(`${service.appOrigin}/app/`);
  await page.getByLabel('Email address').waitFor();
  await expect.poll(() => page.evaluate(() => '__TEST_EDIT_BURST__' in window)).toBe(true);
  await page.clock.runFor(20_000);
  expect(asked).not.toContain('/api/v1/log');
  expect(asked).not.toContain('/api/v1/pixels');

  const agreedAt = await page.evaluate(() => {
    localStorage.setItem('lx_cookie_consent', JSON.stringify({ v: 1, choice: 'all', ts: Date.now() }));
    dispatchEvent(new CustomEvent('veskarune:cookie-consent', { detail: { choice: 'all' } }));
    return Date.now();
  });
  await page.clock.runFor(20_000);
  await expect.poll(() => events.find(({ name }) => name === 'surface_visited')?.ts).toBeLessThan(agreedAt);
  await expect.poll(() => asked).toContain('/api/v1/pixels');
});

test('of two visitors of a published page one books the last place, and the other chooses another time', async () => {
  const page = await service.open('ben', '/app/harbour/Open day/Boat trips/index.html');
  const frame = await documentFrame(page);
  await frame.locator('h1').first().click();
  await page.getByTestId('toolbar-insert').click();
  await page.keyboard.type('booking');
  await page.getByTestId('insert-tile-booking').click();
  await page.getByTestId('booking-picker').getByRole('textbox').fill('A word with the skipper');
  await page.getByTestId('booking-picker-create').click();
  await page.getByTestId('group-advice').click();
  await page.getByTestId('area-city').fill('Harbourton');
  await page.keyboard.press('Enter');
  await page.getByTestId('booking-dashboard-done').click();
  await frame.getByRole('heading', { name: 'A word with the skipper' }).waitFor();
  await page.getByTestId('update-live').click();
  await page.getByTestId('update-live').waitFor({ state: 'detached' });

  const site = `http://harbour.sites.localhost:${new URL(service.origin).port}/Open%20day/Boat%20trips/`;
  const visitors = await Promise.all([newVisitor(), newVisitor()]);
  for (const visitor of visitors) {
    await visitor.goto(site);
    await visitor.locator('.days input').last().check();
    await visitor.locator('.hours input').last().check();
    await visitor.getByLabel('Your name').fill('Nils');
  }
  const [first, second] = visitors as [Page, Page];
  await first.getByRole('button', { name: 'Book' }).click();
  await first.getByText('See you soon, Nils').waitFor();
  const times = await second.locator('.hours input').count();
  await second.getByRole('button', { name: 'Book' }).click();
  await second.getByText('This time has just been taken').waitFor();
  await expect.poll(() => second.locator('.hours input').count()).toBe(times - 1);
});
