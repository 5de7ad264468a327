// Ben writes without a pause. Ada opens the page, loads it anew and types at once, again and again, on a line on which the service's
// answers take their time. Each word stands once, for both and in the file.
import { readFileSync, writeFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const PAGE = 'harbour/Spring fair/Joined.html';
/** In milliseconds. */
const LATE = 600;

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
  writeFileSync(
    service.fileOf(PAGE),
    '<!doctype html>\n<html>\n<head>\n<title>Joined</title>\n<script type="application/ld+json">{}</script>\n</head>\n<body>\n<article data-lx-doc data-lx-visual="doc@v1">\n<section data-lx-doc-tab data-lx-doc-tab-title="First">\n<p>Above</p>\n<p>below</p>\n</section>\n</article>\n</body>\n</html>\n',
  );
}, 60_000);
afterAll(() => service?.end());

/** His words, and hers, wherever in his lines they stand. */
function wordsOf(text: string): { his: string; hers: string } {
  const words = text.trim().split(/\s+/);
  const isHers = (word: string) => word.startsWith('ferry');
  return {
    his: words.filter((word) => !isHers(word)).join(' '),
    hers: words.filter(isHers).sort().join(' '),
  };
}
const inFile = () =>
  wordsOf(
    readFileSync(service.fileOf(PAGE), 'utf8')
      .split('<body')[1]!
      .replace(/^[^>]*>|<[^>]*>|&nbsp;/g, ' '),
  );
const shownIn = async (frame: Frame) => wordsOf((await frame.locator('p').allTextContents()).join(' '));

/** What the service says about the page comes late, and so does all that it says after it. */
async function holdAnswers(page: Page): Promise<void> {
  await page.routeWebSocket(/socket\.io/, (line) => {
    const service = line.connectToServer();
    let last = Promise.resolve();
    line.onMessage((message) => service.send(message));
    service.onMessage((message) => {
      const isLate = String(message).includes('"yjs:');
      const arrives = new Promise((resolve) => setTimeout(resolve, isLate ? LATE : 0));
      last = last.then(() => arrives).then(() => line.send(message));
    });
  });
}

test('whoever opens a page beside a writer, and types there at once, doubles nobody’s letters', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map((person) => service.open(person, `/app/${PAGE}`)));
  await holdAnswers(ada!);
  const bens = await documentFrame(ben!);
  await bens.locator('p').nth(1).click();
  await ben!.keyboard.press('End');
  let isDone = false;
  let his = 'Above below';
  const writing = (async () => {
    for (let at = 1; !isDone; at++) {
      await ben!.keyboard.type(` harbour${at}`, { delay: 40 });
      his += ` harbour${at}`;
    }
  })();

  let hers = '';
  let adas: Frame;
  for (const time of [1, 2, 3]) {
    await ada!.reload();
    adas = await documentFrame(ada!);
    // Beside his paragraph, and in it.
    await adas
      .locator('p')
      .nth(time % 2)
      .click({ position: { x: 2, y: 8 } });
    await ada!.keyboard.press('Home');
    await ada!.keyboard.type(`ferry${time} `, { delay: 20 });
    hers += ` ferry${time}`;
    // Whoever goes before that is asked about unsaved text.
    await expect.poll(() => inFile().hers).toBe(hers.trim());
    await expect.poll(() => ada!.getByTestId('save-state').getAttribute('data-tone')).toBe('calm');
  }
  isDone = true;
  await writing;

  const all = { his, hers: hers.trim() };
  await expect.poll(inFile).toEqual(all);
  await expect.poll(() => shownIn(bens)).toEqual(all);
  await expect.poll(() => shownIn(adas)).toEqual(all);
}, 180_000);
