// A visitor of the public home: finds a page, makes it their own, or begins with a sentence; and people who publish and read there.
import { existsSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
});
afterAll(() => service?.end());

/** A fresh browser in which nobody has been. */
async function newVisitor(): Promise<Page> {
  const page = await service.open('ada', '/favicon.svg');
  await page.context().clearCookies();
  await page.goto(service.appOrigin);
  return page;
}

const cardOf = (page: Page, title: string) =>
  page.getByTestId('feed-grid').getByRole('article').filter({ hasText: title });

/** The app may have left several places in the history. A page that the browser restores answers nothing for a moment, and the home takes a while to show. */
async function isBack(page: Page): Promise<boolean> {
  const isHome = await page.getByTestId('feed-prompt').isVisible();
  if (new URL(page.url()).pathname !== '/') await page.evaluate(() => history.back()).catch(() => {});
  return isHome;
}

test('what a visitor likes stays liked, and a page becomes theirs', async () => {
  const page = await newVisitor();
  await page.getByTestId('feed-search').fill('open day');
  const like = cardOf(page, 'Open day').getByTestId('feed-like');
  await Promise.all([page.waitForResponse(/\/like$/), like.click()]);
  await page.reload();
  await page.getByTestId('feed-search').fill('open day');
  await expect.poll(() => like.getAttribute('aria-pressed')).toBe('true');

  await cardOf(page, 'Open day').getByTestId('feed-copy').click();
  await page.waitForURL(/\/app\/guest\w+\/\?view=folder&at=Open\+day/);
  const guest = /guest\w+/.exec(page.url())![0];
  expect(existsSync(service.fileOf(`${guest}/Open day/index.html`))).toBe(true);
});

test('a request is built for a guest, and one can go back and send another', async () => {
  const page = await newVisitor();
  const send = async (prompt: string) => {
    await page.getByTestId('feed-prompt').fill(prompt);
    await page.getByTestId('feed-send').click();
  };
  await send('A poster for our choir');
  await page.waitForURL(/\/app\/guest\w+\/A%20poster%20for%20our%20choir\//);
  const guest = /guest\w+/.exec(page.url())![0];
  await expect.poll(() => isBack(page), { interval: 1000 }).toBe(true);

  // Their second page needs an account. What they have asked for waits behind the question.
  await send('A plan for the garden');
  await page.getByRole('dialog', { name: 'Make another page' }).waitFor();
  expect(page.url()).toContain(guest);
  expect(await page.locator('[data-composer-input]').inputValue()).toBe('A plan for the garden');

  // Whoever gives that up reads on where they were.
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await page.waitForURL('**/feed');
});

test('what somebody publishes for everybody is there, until a reader blocks them', async () => {
  const ben = await service.open('ben', '/app/ben/?view=files');
  const page = await service.open('ada', '/feed');
  await page.getByTestId('feed-top-card').waitFor();
  const publish = (visibility: string) =>
    service.ask(ben, '/workspaces/ws-ben/folders/Class%207b/publish', {
      visibility,
      feedListed: visibility === 'public',
    });
  const find = async () => {
    await page.reload();
    await page.getByTestId('feed-search').fill('class 7b');
    await page.getByTestId('feed-grid').and(page.locator('[aria-busy="false"]')).waitFor();
    return cardOf(page, 'Class 7b').count();
  };
  await publish('public');
  await expect.poll(find).toBe(1);
  await publish('unlisted');
  await expect.poll(find).toBe(0);

  await page.getByTestId('feed-search').fill('');
  const bens = page.getByRole('article').filter({ hasText: 'Ben Okafor' });
  await bens.first().getByTestId('feed-card-more').click();
  await page.getByTestId('menu-block-author').click();
  await page.getByRole('button', { name: 'Block', exact: true }).click();
  await expect.poll(() => bens.count()).toBe(0);
});
