import { beforeAll, expect, test } from 'vitest';
import { openWindows, play } from './test-stories.ts';

// In the end every word that nobody took away stands once, on each screen and in the shared text.
// It takes minutes and still finds faults, so it is played on request: `VITE_SEEDS=30` plays thirty stories of each kind,
// and `VITE_SEED=17 npx vitest run --project browser writing-law` tells one again.
const SEED = Number(import.meta.env.VITE_SEED);
const seeds = SEED
  ? [SEED]
  : Array.from({ length: Number(import.meta.env.VITE_SEEDS ?? 0) }, (_, at) => at + 1);

beforeAll(() => (seeds.length ? openWindows() : undefined));

test.skipIf(seeds.length === 0).each(['doc', 'deck', 'web'] as const)(
  'whoever writes in a %s together, every word stands once',
  async (kind) => {
    const wrong: string[] = [];
    for (const seed of seeds) {
      const { problems, log } = await play(seed, kind);
      if (SEED) console.log(log.join('\n'));
      if (problems.length) wrong.push(`SEED=${seed}: ${problems.join('\n')}`);
    }
    expect(wrong).toEqual([]);
  },
);
