import { beforeAll, expect, test } from 'vitest';
import { PAGES } from './test-pages.ts';
import {
  beginBehind,
  beginInOneLine,
  composeBeside,
  type Deleted,
  deleteBeside,
  fillWhileWidened,
  type Kind,
  openWindows,
  play,
  playAll,
} from './test-stories.ts';

// In the end every word that nobody took away stands once, on each screen and in the shared text.
// A few stories of two people are always played. `VITE_SEEDS=30` plays thirty of each kind, of three people too,
// `VITE_FIRST=31` those that follow, and
// `VITE_SEED=17 npx vitest run --project browser writing-law` tells one of them again.
const SEED = Number(import.meta.env.VITE_SEED);
const ASKED = Number(import.meta.env.VITE_SEEDS ?? 0);
const FIRST = Number(import.meta.env.VITE_FIRST ?? 1);
const seeds = SEED ? [SEED] : Array.from({ length: ASKED || 3 }, (_, at) => at + FIRST);
const crowd = SEED || ASKED ? 3 : 2;

beforeAll(openWindows, 120_000);

test.each([
  ['doc', 'doc', false],
  ['deck', 'deck', false],
  ['web', 'web', false],
  ['set-in doc', 'doc', true],
  ['set-in web', 'web', true],
] as const)(
  'whoever writes in a %s together, every word stands once',
  async (_, kind, isSetIn) => {
    expect(await playAll(seeds, (seed) => play(seed, kind, crowd, isSetIn))).toEqual([]);
  },
  60_000 + 10_000 * seeds.length,
);

test.each([
  ['table', 'doc'],
  ['table', 'web'],
  ['pictures', 'doc'],
  ['suggestions', 'doc'],
  ['form', 'web'],
] as const)(
  'every word stands once, and the %s of a %s as a whole, while people change it and write there',
  async (holds, kind) => {
    expect(await playAll(seeds, (seed) => play(seed, kind, crowd, false, PAGES[holds]))).toEqual([]);
  },
  60_000 + 10_000 * seeds.length,
);

test('whoever begins to write in one empty line at once keeps their word whole, beside the others', async () => {
  expect(await playAll(seeds, (seed) => beginInOneLine(seed))).toEqual([]);
});

test('whoever begins at the end of the line in which somebody is writing leaves their word whole', async () => {
  expect(await playAll(seeds, (seed) => beginBehind(seed))).toEqual([]);
});

test.each<Kind>(['doc', 'web'])(
  'whoever writes with an input method in a %s finds each word whole, whatever others do in the same paragraph',
  async (kind) => {
    expect(await playAll(seeds, (seed) => composeBeside(seed, kind))).toEqual([]);
  },
  60_000 + 10_000 * seeds.length,
);

test.each<Deleted>(['a line', 'the words of a line', 'a list', 'a point', 'all points'])(
  'whoever deletes %s in which somebody is writing, and takes that back, leaves every word whole, once',
  async (what) => {
    expect(await playAll(seeds, (seed) => deleteBeside(seed, what))).toEqual([]);
  },
);

test('what somebody writes in new rows of a table stands under its heading, while others put in columns', async () => {
  expect(await playAll(seeds, (seed) => fillWhileWidened(seed))).toEqual([]);
});
