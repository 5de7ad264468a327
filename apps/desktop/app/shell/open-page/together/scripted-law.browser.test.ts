import { beforeAll, expect, test } from 'vitest';
import { playScripted } from './test-scripted-stories.ts';
import { SCRIPTED_PAGES } from './test-scripts.ts';
import { openWindows } from './test-stories.ts';

// Whatever the scripts of a page draw there, each word that people write in it at the same time stands once in the file and on each
// screen, nothing drawn is in the file, and nobody loses the caret or takes back what others did.
// `VITE_SEEDS=30` plays thirty stories of each kind, `VITE_FIRST=31` those that follow, `VITE_SECONDS=120` longer ones, and
// `VITE_SEED=17 npx vitest run --project browser scripted-law -t clock` tells one of them again.
const SEED = Number(import.meta.env.VITE_SEED);
const FIRST = Number(import.meta.env.VITE_FIRST ?? 1);
const COUNT = Number(import.meta.env.VITE_SEEDS ?? 1);
const ASKED = SEED || import.meta.env.VITE_SEEDS || import.meta.env.VITE_FIRST;
const SECONDS = Number(import.meta.env.VITE_SECONDS ?? 20);
const seeds = SEED ? [SEED] : Array.from({ length: COUNT }, (_, at) => at + FIRST);

beforeAll(openWindows, 120_000);

const CARDS = 'a card around each paragraph';
const NUMBERS = 'numbers on slides and cards';
const MOVED = 'paragraphs that it moves';
const COUNTDOWN = 'a countdown where somebody types';
const kinds = (Object.keys(SCRIPTED_PAGES) as (keyof typeof SCRIPTED_PAGES)[]).filter(
  (name) => name !== NUMBERS,
);

/** An undo right after somebody else has parted the line, and after it was parted beside what the script has moved. */
const TELLING: Partial<Record<string, number[]>> = { [CARDS]: [5], [MOVED]: [4], [COUNTDOWN]: [400] };

test.each([
  ...kinds.map((name) => [name, 'web'] as const),
  ['a list that it fills', 'doc'],
  [CARDS, 'doc'],
  [COUNTDOWN, 'doc'],
  ['a list that it fills', 'deck'],
  [CARDS, 'deck'],
  [COUNTDOWN, 'deck'],
  [NUMBERS, 'deck'],
  [MOVED, 'deck'],
  [MOVED, 'doc'],
  ['a list that it fills', 'explainer'],
  [NUMBERS, 'explainer'],
] as const)(
  'with a script that draws %s, whoever writes in a %s page together finds every word once',
  async (name, kind) => {
    const wrong: string[] = [];
    for (const seed of (!ASKED && TELLING[name]) || seeds) {
      const { problems, log } = await playScripted(seed, name, kind, SECONDS);
      if (SEED) console.log(log.join('\n'));
      if (problems.length) wrong.push(`SEED=${seed}: ${problems.join('\n')}`);
    }
    expect(wrong).toEqual([]);
  },
  60_000 + SECONDS * 2000 * seeds.length,
);
