// In a conversation with Vyr, something else is asked for while something is being made, or after it was stopped half-way. Nothing of it
// is lost.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
let page: Page;
/**
 * A gate for what is being made. It is replaced once it has been opened, since a resolved promise
 * cannot be closed again.
 */
let halfWay = Promise.withResolvers<void>();

beforeAll(async () => {
  service = await startSampleService({
    // Answers of the chat run through. Other writing goes on to 60 percent and then waits for the
    // gate, which is looked up at each call, so a new gate holds the next letter.
    aiPace: async (sent, { callId }) => callId === 'chat.assistant' || sent < 0.6 || halfWay.promise,
  });
  page = await service.open('ada', '/app/ada/?view=chat');
});
afterAll(() => service?.end());

async function ask(words: string): Promise<void> {
  await page.getByTestId('chat-field').fill(words);
  await page.keyboard.press('Enter');
}
const stream = () => page.getByTestId('chat-flow').getByTestId('gen-stream');
/**
 * An element with at least one word character: something can be read already, so the writing has
 * really begun.
 */
const beingMade = () => stream().frameLocator('iframe').first().locator('body :text-matches("\\w")').first();

test('what she asks for meanwhile is offered when Vyr is done, and what she has stopped can be opened', async () => {
  await ask('Write a letter to the baker');
  await beingMade().waitFor();
  await ask('Write a letter to the butcher');
  await page.getByText('Vyr is still building').waitFor();
  // Her own words are in sight, above what fills the window.
  const said = page.locator('.cht-msg[data-role="user"]').last();
  expect(await said.evaluate((el) => el.getBoundingClientRect().top)).toBeGreaterThan(0);
  halfWay.resolve();
  await expect.poll(() => page.getByTestId('chat-card').count()).toBe(1);

  // The new gate must be there before the next letter starts, or that one would run to its end and
  // could not be stopped half-way.
  halfWay = Promise.withResolvers();
  await page.reload();
  await page.getByRole('button', { name: /Build “.*butcher.*” now/i }).click();
  await beingMade().waitFor();
  await stream().getByRole('button', { name: 'Stop' }).click();
  await page.getByTestId('gen-stop-confirm').getByRole('button', { name: 'Stop' }).click();
  await stream().getByRole('button', { name: 'Continue writing' }).waitFor();
  expect(await page.getByTestId('ai-recovery').isVisible()).toBe(false);
  await ask('Write a letter to the grocer');
  // The third letter is still held by the gate, so the second card belongs to the one that was
  // stopped.
  await expect.poll(() => page.getByTestId('chat-card').count()).toBe(2);
  halfWay.resolve();
  await expect.poll(() => page.getByTestId('chat-card').count()).toBe(3);
});
