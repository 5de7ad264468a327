import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import { Drafts, WAITS_MS } from './drafts.ts';
import { sampleSite } from './sample-site.ts';

const FOLDER = 'harbour/Fair';
const LOOKED_MS = 300;

afterEach(() => void vi.useRealTimers());

test('a build waits for as long as somebody puts its plan right', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const drafts = new Drafts();
  const asked = drafts.ask(FOLDER, sampleSite('Fair'), () => true);
  for (let look = 0; look < 2; look++) {
    vi.setSystemTime(Date.now() + WAITS_MS - 1000);
    expect(drafts.get(FOLDER).pages).toHaveLength(3);
    await wait(LOOKED_MS);
  }
  const section = { heading: 'Bees', content: 'They come too.', items: [], media: [] };
  expect(drafts.answer(FOLDER, { pages: [{ path: `${FOLDER}/index.html`, sections: [section] }] })).toBe(true);
  expect((await asked)[0]!.html).toContain('They come too.');
});

test.each(['harbour/Spring fair', FOLDER])(
  'the plan of a folder that has another name by now is found, and taken, under %s',
  async (name) => {
    const drafts = new Drafts();
    const asked = drafts.ask(FOLDER, sampleSite('Fair'), () => true);
    drafts.moved(FOLDER, 'harbour/Spring fair');
    const [page] = drafts.get(name).pages;
    const section = { heading: 'Bees', content: 'They come too.', items: [], media: [] };
    expect(drafts.answer(name, { pages: [{ path: page!.path, sections: [section] }] })).toBe(true);
    expect((await asked)[0]!.html).toContain('They come too.');
    expect(drafts.get(name).pages).toEqual([]);
  },
);

test('a plan that somebody has begun to put right waits for them, also when their computer sleeps', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const drafts = new Drafts();
  const asked = drafts.ask(FOLDER, sampleSite('Fair'), () => true);
  drafts.get(FOLDER, true);
  vi.setSystemTime(Date.now() + 6 * WAITS_MS);
  await wait(LOOKED_MS);
  const section = { heading: 'Bees', content: 'They come too.', items: [], media: [] };
  expect(drafts.answer(FOLDER, { pages: [{ path: `${FOLDER}/index.html`, sections: [section] }] })).toBe(true);
  expect((await asked)[0]!.html).toContain('They come too.');
});

test.each([
  ['nobody looks at any more', false],
  ['another build in its folder has taken the place of', true],
])('a plan that %s is written as it is', async (_, isReplaced) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const drafts = new Drafts();
  const pages = sampleSite('Fair');
  const asked = drafts.ask(FOLDER, pages, () => true);
  if (isReplaced) {
    drafts.get(FOLDER, true);
    void drafts.ask(FOLDER, pages, () => false);
  }
  vi.setSystemTime(Date.now() + WAITS_MS);
  expect(await asked).toEqual(pages);
});
