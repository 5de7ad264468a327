// Ada writes without a pause while the program has something new to tell her. It waits until she rests, and no letter is lost,
// not even of those that she types as it comes.
import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const DOCUMENT = 'ada/Reading list/index.html';
/** She has been shown around. */
const SEEN = [
  'coach:tour',
  'coach:edit',
  'coach:publish',
  'editor-intro:suggest',
  'editor-intro:blocks',
  'editor-intro:responses',
];
const LETTERS = 'And so we wrote on and on, without a pause. '.repeat(14).slice(0, 600);

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
}, 60_000);
afterAll(() => service?.end());

test('what is new comes when the person rests, and takes no letter', async () => {
  const page = await service.open('ada', '/favicon.svg', { hasMoments: true });
  for (const id of SEEN) await service.ask(page, '/announcements/seen', { id });
  // Nobody is told anything where a script drives the browser.
  await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'webdriver', { value: false }));
  // On a slow line, what comes up by itself is there only after she has begun to write.
  const isHere = Promise.withResolvers<void>();
  await page.route('**/assets/quiet-moments-*.js', async (route) => {
    await isHere.promise;
    await route.continue();
  });
  await page.goto(`${service.appOrigin}/app/${encodeURI(DOCUMENT)}`);
  const frame = await documentFrame(page);
  const news = page.getByTestId('whats-new');
  const text = frame.locator('[contenteditable="true"]').first();
  await text.click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type('First words. ');
  // Until she has answered this one, nobody else asks for her attention.
  await page.getByTestId('cookies-necessary').click();
  await text.click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type(LETTERS, { delay: 15 });
  isHere.resolve();
  expect(await news.waitFor({ timeout: 6000 }).catch(() => 'waits')).toBe('waits');

  // A minute later.
  await page.evaluate(() => {
    const { now } = Date;
    Date.now = () => now() + 60_000;
  });
  await news.waitFor({ timeout: 30_000 });
  await page.keyboard.type(' Still here', { delay: 40 });
  await news.waitFor({ state: 'detached' });
  await page.keyboard.type('.');
  const saved = () => readFileSync(service.fileOf(DOCUMENT), 'utf8').replaceAll('&nbsp;', ' ');
  await expect.poll(saved).toContain(`${LETTERS} Still here.`);
});
