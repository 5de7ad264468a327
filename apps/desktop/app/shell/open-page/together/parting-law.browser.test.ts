// Ben parts a line of Anna's with Enter, waits for a moment or not, and types on, while she takes that line back, by Ctrl+Z or by deleting
// it. He goes on where he is: his words stand between the lines around it, in one piece.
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
  type Story,
  typing,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

beforeAll(openWindows, 120_000);

const HERS = 'Zebras walk home today';
const HIS = 'fox quick brown horse lions';

function herLine({ page }: TestWriter): HTMLElement | undefined {
  const lines = page.document.querySelectorAll<HTMLElement>('p');
  return Array.from(lines).find(({ textContent }) => textContent.includes('Zebras'));
}

/** What she has just written goes by Ctrl+Z, in one or more steps; what has long stood there, otherwise. */
const TAKE: Record<string, (anna: TestWriter, line: HTMLElement) => void> = {
  'Ctrl+Z': (anna) => anna.press('z', { ctrlKey: true }),
  'the menu'(anna, line) {
    const value = `[data-lumivex-ele-id="${line.getAttribute('data-lumivex-ele-id')}"]`;
    anna.tell('toolbar:action', { command: 'deleteSingleElement', value });
  },
  Backspace(anna, line) {
    anna.writeAt(line, 0);
    anna.page.getSelection()!.setBaseAndExtent(line, 0, line, line.childNodes.length);
    anna.press('Backspace');
  },
};

async function play(seed: number, way: string): Promise<Story> {
  const isNew = way === 'Ctrl+Z';
  const { story, people, anna, ben } = await openLines(seed, {
    above: 'alpha one',
    ...(isNew ? {} : { line: HERS }),
    below: 'gamma three',
  });
  if (isNew) {
    anna.writeAt(lineOf(anna, 'above'), 'alpha one'.length);
    anna.press('Enter');
    follow(typing(anna, HERS, story));
    await clock.pass(5000);
  }
  const at = story.pick([HERS.length, HERS.lastIndexOf(' '), HERS.indexOf(' ') + 1]);
  ben.writeAt(herLine(ben)!, at);
  if (story.random(2)) for (const letter of ' ox') ben.press(letter);
  ben.press('Enter');
  const isInFront = /^\w/.test(HERS.slice(at));
  const his = typing(ben, isInFront ? `${HIS} ` : HIS, story);
  clock.after(story.random(story.pick([150, 3000])), () => follow(his));
  await clock.pass(story.random(story.pick([200, 2000])));
  for (let steps = 0; steps < 9; steps++) {
    const line = herLine(anna);
    if (line) TAKE[way]!(anna, line);
    await clock.pass(30 + story.random(100));
  }
  await clock.pass(9000);
  const lines = readForAll(people, story).split('\n');
  const isBetween = lines[0] === 'alpha one' && lines.at(-1) === 'gamma three';
  if (!isBetween || !lines.some((words) => words.includes(HIS))) story.problems.push(lines.join('\n'));
  await closePages();
  return story;
}

test.each(Object.keys(TAKE))(
  'whoever parts a line types on there while its writer takes it away by %s',
  async (way) => {
    expect(await playAll(seedsToPlay(12), (seed) => play(seed, way))).toEqual([]);
  },
  120_000,
);
