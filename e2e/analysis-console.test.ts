// The staff's analysis console: a company goes from its name to a decision by the keyboard alone, also when an answer gets lost
// on its way and the page is loaded anew in the middle.
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService({ reasoningPace: () => wait(300) });
});
afterAll(() => service?.end());

/** From where the keyboard is, as somebody without a mouse gets there. */
async function tabTo(page: Page, name: string): Promise<void> {
  // The loop below doesn't wait, so without this it could use up its tabs before the button is
  // there.
  await page.getByRole('button', { name, exact: true }).first().waitFor();
  // The focus is checked before Tab is pressed, so a button that already has it costs no key. The
  // twelve checks reach a button up to eleven tabs away.
  for (let i = 0; i < 12; i++) {
    // It is the text of the focused element that counts, so a button named only by a label would
    // not be recognised.
    if ((await page.evaluate(() => document.activeElement?.textContent?.trim())) === name) return;
    await page.keyboard.press('Tab');
  }
  // Failing here keeps the caller from pressing Enter on whatever else has the focus.
  throw new Error(`No way to “${name}”`);
}

test('a company is named, argued about and decided about by keyboard', async () => {
  const page = await service.open('ada', '/internal/kelvora?new=1');
  const press = async (name: string) => {
    await tabTo(page, name);
    await page.keyboard.press('Enter');
  };
  await page.getByLabel('Your company').waitFor();
  // Typing without a click relies on the field having the focus as soon as it is shown.
  await page.keyboard.type('lost.test');
  await page.keyboard.press('Enter');
  await page.getByText('This browser lost the answer; the server did not.').waitFor();
  // The result has to turn up without the name being sent again, hence the longer wait.
  await page.getByText('This is what it takes you to be').waitFor({ timeout: 15_000 });
  await press('Correct this');
  // The old words are selected first so that typing replaces them; otherwise both would end up in
  // the field.
  await page.keyboard.press('Control+A');
  await page.keyboard.type('It bakes bread.');
  await press('Use my words');
  await press('Choose the question');
  await press('Rule one out');
  // The next step must be on offer again after loading, and tabbing starts over from the top of
  // the page.
  await page.reload();
  await press('Design the experiment');
  await press('Fix these criteria');
  await press('I have started it');
  await press('Record what you observed');
  await page.getByLabel('Title').fill('Five of twelve paid');
  await page.getByLabel('Source').fill('Bank');
  await page.getByLabel('Kind').selectOption({ label: 'Payment' });
  await page.getByLabel('Direction').selectOption({ label: 'Supports' });
  await page.getByLabel('Strength').selectOption({ label: 'Decisive' });
  await press('Record it');
  await press('Read the evidence');
  await page.getByRole('img', { name: 'Unknown to Kelvora, rung 6 of 6' }).waitFor();
  await press('Confirm the move');
  await page.getByText('1 belief moved on the strength of what you observed.').waitFor();
  await press('Record the decision');
  await page.getByLabel('What are you doing differently?').fill('Take the money');
  // The button that opened the dialog has the same name, so the search is limited to the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Record the decision' }).press('Enter');
  await press('Open the board');
  await page.getByRole('region', { name: 'Kelvora' }).getByText('Customers pay for lost.test').waitFor();
  await page.getByRole('button', { name: 'History' }).click();
  await page.getByText('Take the money').waitFor();
  // The history must have its own entry in the browser, or going back would leave the board.
  await page.goBack();
  await page.getByRole('region', { name: 'Kelvora' }).waitFor();
  expect(new URL(page.url()).pathname).toBe('/internal/kelvora/board');
});
