// The staff's ad agent: it shows each of its cards while it writes a long answer, and finishes it though the line is cut.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
});
// The service is still undefined when starting it failed, and the optional call keeps teardown
// from adding a second error to that one.
afterAll(() => service?.end());

/** Breaks the next answer off as soon as so much of it has arrived. */
const cutAfter = (page: Page, bytes: number) =>
  page.evaluate((most) => {
    const { fetch } = window;
    // Requests to other addresses go through untouched and leave this wrapper in place. The first
    // one to the messages address puts the real fetch back, so reading the answer again afterwards
    // isn't cut.
    window.fetch = async (...asked) => {
      const answer = await fetch(...asked);
      if (!String(asked[0]).endsWith('/corvane/messages')) return answer;
      window.fetch = fetch;
      let left = most;
      const cut = new TransformStream<Uint8Array, Uint8Array>({
        // With 30,000 allowed, parts of 20,000 and 15,000 bytes leave 10,000 and then -5,000: the
        // first goes through, the second is dropped whole and the stream fails.
        transform(part, line) {
          left -= part.length;
          if (left > 0) line.enqueue(part);
          else line.error(new TypeError('network error'));
        },
      });
      // The old answer serves as the init, so status and headers stay and only the body breaks.
      return new Response(answer.body!.pipeThrough(cut), answer);
    };
  }, bytes);

test('a long answer comes with every card, while the cap is set; cut halfway, it is read to its end', async () => {
  const page = await service.open('ada', '/internal/corvane');
  const field = page.getByLabel('Message to Corvane');
  await field.waitFor();
  await cutAfter(page, 30_000);
  // Listening starts before the question is sent, or the request could be missed. The pattern ends
  // at the name, so posting to its messages doesn't count.
  const readAnew = page.waitForRequest(/\/corvane$/);
  await field.fill('Tell me everything');
  await field.press('Enter');
  await page.getByText('Week by week').waitFor();
  await page.getByLabel('New monthly cap').fill('$1,500');
  await page.getByRole('button', { name: 'Save $1,500' }).click();
  await page.getByRole('complementary').getByText('of $1,500 this month').waitFor();
  await readAnew;
  const answer = page.locator('[role=log] [data-role=assistant]').last();
  await answer.getByRole('heading', { name: 'Week 1', exact: true }).waitFor({ timeout: 30_000 });
  const cards = await answer.getByRole('heading', { level: 3 }).allTextContents();
  expect(cards).toEqual([
    'This month',
    'Budget',
    'Ads',
    'Yellow leaves',
    'Which headline brings more diaries?',
    'Connect your ad accounts',
    'Pause “Plant gifts”',
  ]);
  await expect.poll(() => page.getByRole('log').getAttribute('aria-busy')).toBe('false');
  // Reading the conversation anew must not show the question twice.
  expect(await page.getByText('Tell me everything').count()).toBe(1);
});
