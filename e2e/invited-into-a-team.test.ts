// Dana makes a link, and somebody without an account follows it and writes to her.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
const mails: string[] = [];

beforeAll(async () => {
  service = await startSampleService({ sendMail: (_, text) => void mails.push(text) });
});
afterAll(() => service?.end());

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('from the link over a new account to the caret in the inviter’s thread', async () => {
  const dana = await service.open('dana', '/teammate');
  await press(dana, 'Invite people');
  await dana.getByTestId('invite-copy').click();
  const link = await dana.getByLabel('Invitation link').inputValue();

  const page = await service.open('ada', '/favicon.svg');
  await page.context().clearCookies();
  await page.goto(link);
  await page.getByLabel('Email address').fill('nora.quay@example.test');
  // Nobody who looks over their shoulder, and no history, has the code.
  expect(page.url()).not.toContain(link.split('#')[1]!);
  await page.getByLabel('Password', { exact: true }).fill('blue-harbour');
  await press(page, 'Continue');
  await page.getByRole('textbox', { name: 'Code' }).fill(/\d{6}/.exec(mails.at(-1)!)![0]);
  await page.keyboard.press('Enter');
  await page.getByLabel('Your name').fill('Nora Quay');
  await press(page, 'Continue');

  const field = page.locator('[data-thread="person:dana"] [data-testid="teammate-need"]');
  await expect
    .poll(() => field.evaluate((el) => el === document.activeElement), { timeout: 20_000 })
    .toBe(true);
  await page.keyboard.type('the plan of the fair');
  expect(await field.inputValue()).toBe('the plan of the fair');
}, 60_000);
