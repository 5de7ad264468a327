// Anna selects a line and types over it, while Ben goes on in one of its words: his word stays whole, or goes whole, and hers stand together.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import {
  clock,
  closePages,
  follow,
  lineOf,
  openLines,
  openWindows,
  playAll,
  readForAll,
  room,
  type Story,
  typing,
  wordsIn,
} from './test-stories.ts';

beforeAll(openWindows, 120_000);

async function play(seed: number): Promise<Story> {
  const old = 'Nothing at all';
  const { story, people, anna, ben } = await openLines(seed, { above: 'alpha', line: old, below: 'gamma' });
  const place = story.pick([old.length, old.length, 'Nothing'.length, 'Nothing at'.length]);
  const his = story.pick(['ways', 'ways fox', 'ways fox quick brown']);
  ben.writeAt(lineOf(ben, 'line'), place);
  follow(typing(ben, his, story));
  await clock.pass(story.random(1500));
  anna.writeAt(lineOf(anna, 'line'), 0);
  const text = lineOf(anna, 'line').firstChild as Text;
  anna.page.getSelection()!.setBaseAndExtent(text, 0, text, text.length);
  const seen = text.data.split(/\s+/);
  const hers = story.pick(['Gone', 'None of it', 'Other words']);
  follow(typing(anna, hers, story));
  await clock.pass(12_000);
  readForAll(people, story);
  const page = new DOMParser().parseFromString(room.text, 'text/html');
  const words = wordsIn(page.querySelector('section')!).slice(1, -1);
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
