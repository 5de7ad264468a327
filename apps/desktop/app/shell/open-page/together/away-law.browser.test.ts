// Ben's window sleeps while Anna works on, and wakes: he types at once, before it knows that its line was cut, while it comes back, and
// after that. Every word of both stands there once, but for those that she has deleted.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay, toldAgainBy } from '../../../../../../scripts/seeded-random.ts';
import {
  clock,
  closePages,
  follow,
  openLines,
  openWindows,
  readForAll,
  type Story,
  typing,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

beforeAll(openWindows, 120_000);

const LINES = { l1: 'alpha one two', l2: 'bravo three four', l3: 'gamma five six', l4: 'delta seven eight' };
const HIS = Array.from({ length: 9 }, (_, n) => `ben${n}q`);

/** She writes a word somewhere, and then mostly begins a line, joins two, or deletes one. */
function* work(anna: TestWriter, story: Story): Generator<number> {
  const { document } = anna.page;
  const lines = () => [...document.querySelectorAll('p')];
  while (!story.isOver) {
    const line = story.pick(lines());
    const text = line.textContent!;
    const gaps = [...text.matchAll(/(?<=[a-z]) (?=[a-z])/g)].map(({ index }) => index + 1);
    const at = story.pick([0, text.length, ...gaps]);
    const word = story.newWord('anna');
    anna.writeAt(line, at);
    yield* typing(anna, at === text.length ? ` ${word}` : `${word} `, story);
    const act = story.random(10);
    const other = story.pick(lines());
    if (act < 3) anna.press('Enter');
    else if (act === 3 && other !== lines()[0]) {
      anna.writeAt(other, 0);
      for (const key of ['Backspace', ' ']) anna.press(key);
    } else if (act === 4 && lines().length > 2) {
      // Of his last word, she may have seen all but the last letter.
      const isThere = (each: string) => other.textContent!.includes(each.slice(0, -1));
      for (const each of story.written) if (isThere(each)) story.taken.add(each);
      const value = `[data-lumivex-ele-id="${other.getAttribute('data-lumivex-ele-id')}"]`;
      anna.tell('toolbar:action', { command: 'deleteSingleElement', value });
    }
    yield 200 + story.random(1500);
  }
}

async function play(seed: number): Promise<Story> {
  const { story, people, anna, ben } = await openLines(seed, LINES);
  for (const word of [...Object.values(LINES).join(' ').split(' '), ...HIS]) story.written.add(word);
  const line = story.pick([...ben.page.document.querySelectorAll('p')]);
  const text = line.textContent!;
  const at = story.pick([text.length, text.indexOf(' ') + 1]);
  const write = (words: readonly string[]) =>
    follow(typing(ben, at === text.length ? ` ${words.join(' ')}` : `${words.join(' ')} `, story));
  ben.writeAt(line, at);
  write(HIS.slice(0, 2));
  await clock.pass(story.random(2500));
  ben.line.cut();
  follow(work(anna, story));
  await clock.pass(20_000);
  write(HIS.slice(2));
  await clock.pass(story.random(4000));
  ben.line.lose();
  await clock.pass(story.random(2000));
  ben.line.connect();
  await clock.pass(6000);
  story.isOver = true;
  await clock.pass(12_000);
  const words = readForAll(people, story).split(/\s+/);
  const wrong = [...story.written].filter((word) => {
    const count = words.filter((one) => one === word).length;
    return count > 1 || (count === 0 && !story.taken.has(word));
  });
  const torn = words.filter((word) => !story.written.has(word));
  if (wrong.length + torn.length > 0)
    story.problems.push(`not once: ${wrong.join(' ')}; torn: ${torn.join(' ')}; all: ${words.join(' ')}`);
  await closePages();
  return story;
}

test('whoever wakes after a long sleep and types at once loses no word, nor do others', async () => {
  const wrong: string[] = [];
  for (const seed of seedsToPlay(12)) {
    const { problems } = await play(seed);
    if (problems.length) wrong.push([...problems, toldAgainBy(seed)].join('\n'));
  }
  expect(wrong).toEqual([]);
}, 600_000);
