// Anna selects a line and types over it, while Ben goes on in one of its words: his word stays whole, or goes whole, and hers stand together.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import {
  beginOver,
  clock,
  closePages,
  openWindows,
  playAll,
  readForAll,
  type Story,
  wordsBetween,
} from './test-stories.ts';

beforeAll(openWindows, 120_000);

async function play(seed: number): Promise<Story> {
  const { story, people, old, place, his, seen: all, hers } = await beginOver(seed);
  const seen = all.split(/\s+/);
  await clock.pass(12_000);
  readForAll(people, story);
  const words = wordsBetween();
  const [first, ...more] = his.split(' ') as [string, ...string[]];
  const known = [old.slice(0, place).split(' ').at(-1)! + first, first, ...more];
  const isRight =
    words.join(' ').startsWith(hers) &&
    words.slice(hers.split(' ').length).every((word) => known.includes(word)) &&
    new Set(words).size === words.length &&
    more.every((word) => words.includes(word) || seen.includes(word));
  if (!isRight)
    story.problems.push(`"${hers}" over "${seen.join(' ')}", where he wrote "${his}": ${words.join(' ')}`);
  await closePages();
  return story;
}

test('whoever types over a line leaves whole the word in which a colleague goes on', async () => {
  expect(await playAll(seedsToPlay(12), play)).toEqual([]);
}, 600_000);
