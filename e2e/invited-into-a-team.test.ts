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

  const page = await newVisitor();
  await page.goto(link);
  await page.getByLabel('Email address').fill('nora.quay@example.test');
  // Nobody who looks over their shoulder, and no history, has the code.
  expect(page.url()).not.toContain(link.split('#')[1]!);
  await page.getByLabel('Password', { exact: true }).fill('blue-harbour');
  await press(page, 'Continue');
  await typeCode(page);
  await page.getByLabel('Your name').fill('Nora Quay');
  await press(page, 'Continue');

  await expectCaretAtDana(page);
});

test('a guest makes an account of what they have, and goes on to the team', async () => {
  const page = await newVisitor();
  await page.goto(`${service.appOrigin}/app?onboarding=templates`);
  await page.waitForURL(/\/app\/guest/);
  await page.goto(`${service.appOrigin}/i#sample-invitation-by-dana`);
  const dialog = page.getByRole('dialog', { name: 'Join the team' });
  await dialog.getByLabel('Email address').fill('gus@example.test');
  await page.keyboard.press('Enter');
  await typeCode(page);
  // The thread opens behind the question for their name.
  await page.locator('[data-thread="person:dana"] [data-testid="teammate-need"]').waitFor();
  await page.keyboard.type('Gus Holm', { delay: 60 });
  expect(await page.getByLabel('Your name').inputValue()).toBe('Gus Holm');
  await press(page, 'Continue');
  await expectCaretAtDana(page);
});

/** A browser in which nobody is signed in. */
async function newVisitor(): Promise<Page> {
  const page = await service.open('ada', '/favicon.svg');
  await page.context().clearCookies();
  return page;
}

async function typeCode(page: Page): Promise<void> {
  const field = page.getByRole('textbox', { name: 'Code' });
  await field.focus();
  // Not by `fill`: the last digit may send it, and take the field away.
  await page.keyboard.type(/\d{6}/.exec(mails.at(-1)!)![0]);
  await page.keyboard.press('Enter');
}

async function expectCaretAtDana(page: Page): Promise<void> {
  const field = page.locator('[data-thread="person:dana"] [data-testid="teammate-need"]');
  await expect.poll(() => field.evaluate((el) => el === document.activeElement)).toBe(true);
  await page.keyboard.type('the plan of the fair');
  expect(await field.inputValue()).toBe('the plan of the fair');
}
