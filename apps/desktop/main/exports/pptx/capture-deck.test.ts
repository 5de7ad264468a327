import { expect, test } from 'vitest';
import type { CaptureRoutines } from '#shared/exports/capture-routines.ts';
import { exportLog } from '../window/export-log.ts';
import type { ExportSurface } from '../window/export-window.ts';
import { captureComposedDeck } from './capture-deck.ts';

const words = {
  id: '1',
  kind: 'text',
  lines: 1,
  layer: 0,
  box: { x: 9, y: 9, w: 99, h: 20 },
  paragraphs: [{ runs: [{ text: 'Words', size: 20, fontStack: 'Inter', link: 'javascript:alert(1)' }] }],
};
const composition = {
  title: 'Page',
  lang: 'en',
  docWidth: 1280,
  docHeight: 700,
  beyond: 1000,
  deckBands: [],
  breaks: [],
  items: [words, { ...words, id: '2', box: { x: 'far', y: null } }, 'nonsense'],
};

/** A page that tells this, and can't be seen. */
async function capture(told: Partial<Record<keyof CaptureRoutines, unknown>>) {
  const lacks: unknown[] = [];
  // What a case tells replaces these defaults. Routines without an answer here, such as
  // `showForPicture`, give undefined, which the capture ignores.
  const answers = { collectDeckMotion: { slides: [], txToBox: {} }, boxesApart: [], ...told };
  const surface = {
    evaluate: async (name: keyof typeof answers) => answers[name],
    screenshotClip: async () => new Uint8Array(),
  } as unknown as ExportSurface;
  // Each picture counts as fully transparent, so bands have no picture, and the empty bytes are
  // never read as a PNG.
  const options = { isFullyTransparent: () => true, log: exportLog(() => {}) };
  const deck = await captureComposedDeck(surface, { ...options, leftOut: (lack) => lacks.push(lack) });
  return { deck, lacks };
}

test('what a page’s scripts have forged is left out, and the slides that a file has no room for are counted', async () => {
  const { deck, lacks } = await capture({ extractComposition: composition });
  // The page has no deck bands, so the count comes from `beyond` alone: 1000 pixels, rounded up to
  // whole slides, are 2.
  expect(lacks).toEqual([{ slides: 2 }]);
  expect(deck?.bands).toMatchObject([{ picture: null, name: 'Words', items: [{ id: '1' }] }]);
  expect(JSON.stringify(deck)).not.toContain('javascript');
  await expect(capture({ extractComposition: { ...composition, docHeight: 'high' } })).rejects.toThrow();
  // Without texts, pictures or boxes there is nothing to see, and the result is null instead of an
  // empty deck.
  expect((await capture({ extractComposition: { ...composition, items: [] } })).deck).toBeNull();
});

test.each([
  [['Small 10', 'Large 40', 'Also large 40', 'Smaller 9'], 'Large'],
  [['Large 40', '## Heading 20', '# Foremost 20', '# Another 20'], 'Foremost'],
  [['A line like any other 16', 'And another one 16'], undefined],
  [['Alone 16'], 'Alone'],
  [[`${'So long that it is no name. '.repeat(9)} 40`, 'Beside it 20'], undefined],
])('a slide with the texts %j is called %s', async (texts, name) => {
  const items = texts.map((text, at) => {
    // `## Heading 20` splits into the level `##`, the text `Heading` and the size 20; without
    // signs the level stays undefined.
    const [, level, said, size] = /^(?:(#+) )?(.*) (\d+)$/.exec(text)!;
    const runs = [{ text: said, size: Number(size), fontStack: 'Inter' }];
    return { ...words, id: String(at), paragraphs: [{ runs }], heading: level?.length };
  });
  const { deck } = await capture({ extractComposition: { ...composition, items } });
  // In the last case the long line is barred as a name but still counts as a line: `Beside it` is
  // then no larger than either of the two, so it doesn't stand out.
  expect(deck?.bands[0]?.name).toBe(name);
});
