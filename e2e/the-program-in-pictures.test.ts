// The program shows itself to visitors: on the public home, on the page about it, and beside the form where they sign up.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
});
afterAll(() => service?.end());

/** A fresh browser in which nobody has been. */
async function newVisitor(locale: string): Promise<Page> {
  const page = await service.open('ada', '/favicon.svg', { locale, viewport: { width: 1440, height: 900 } });
  await page.context().clearCookies();
  return page;
}

test('a visitor watches Vyr at work on the public home, and begins from its end', async () => {
  const page = await newVisitor('en');
  await page.goto(service.appOrigin);
  await page.getByTestId('feed-top-card').waitFor();
  // It is made as somebody comes near.
  await page.mouse.move(700, 500);
  await page.mouse.wheel(0, 900);
  await page.getByTestId('chat-showcase-quiz').click();
  await page.locator('[data-phase="reply"]').waitFor();
  await page.getByTestId('home-steps-write').locator('[data-state="playing"]').waitFor();

  await page.goto(`${service.appOrigin}/about`);
  await page.getByTestId('home-close-cta').click();
  await page.waitForURL(/\/signup$/);
});

test('whoever signs up in Arabic sees the program work beside the form, from right to left, and loses no letter by it', async () => {
  const page = await newVisitor('ar');
  await page.goto(`${service.appOrigin}/signup`);
  // The picture comes while they type.
  await page.locator('input[type="email"]').focus();
  await page.keyboard.type('salma@example.test', { delay: 120 });
  const picture = page.getByTestId('signup-showcase');
  await picture.locator('[data-state="playing"] [lang="ar"][dir="rtl"]').waitFor();
  expect(await page.locator('input[type="email"]').inputValue()).toBe('salma@example.test');
});
