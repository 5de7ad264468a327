// A version is brought back while Ben writes. It stands there as it was, also without the word that he has just ended; what he goes on
// with stands in it whole.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay, toldAgainBy } from '../../../../../../scripts/seeded-random.ts';
import {
  clock,
  closePages,
  follow,
  openFor,
  openWindows,
  readForAll,
  room,
  Story,
  typing,
  wordsIn,
  writers,
} from './test-stories.ts';

// Replaces the shared file with a version while Ben is typing at the end of a line, then checks
// which of his words are left behind the version's own. How many may be left depends on how far he
// had come, which is read just before the change.
beforeAll(openWindows, 120_000);

const LINE = 'Plan for the spring fair';
const line = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
/** What the versions hold between two other lines. */
const VERSIONS = {
  'without his words': [line('line', LINE)],
  'with fewer words': [line('line', 'Plan for')],
  'with other names for its lines': [line('other', LINE)],
  'without his line': [],
};

async function play(seed: number, version: readonly string[]): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2);
  const ben = people[1]!;
  const pageWith = (lines: readonly string[]) =>
    story.around([line('above', 'alpha'), ...lines, line('below', 'gamma')]);
  await openFor(people, story, seed, pageWith([line('line', LINE)]));
  const his = ben.page.document.querySelector<HTMLElement>('[data-lumivex-ele-id="line"]')!;
  ben.writeAt(his, LINE.length);
  const words = ['at', 'night', 'by', 'the', 'sea'];
  follow(typing(ben, ` ${words.join(' ')}`, story));
  await clock.pass(200 + story.random(4000));
  const written = ben.page.document.querySelector('[data-lumivex-ele-id="line"]')!.textContent;
  const ended = words.filter((word) => new RegExp(`${word}\\s`).test(written)).length;
  // Once all his words have reached the room, the version must remove them all; before that, the
  // ones he is still writing may stay.
  const isKnown = room.text.includes(words.join(' '));
  room.changeFile(pageWith(version));
  await clock.pass(12_000);
  readForAll(people, story);
  const [now, back] = [room.text, pageWith(version)].map((html) =>
    wordsIn(new DOMParser().parseFromString(html, 'text/html').querySelector('section')!),
  ) as [string[], string[]];
  // Takes what stands between the version's words and the closing "gamma". If the section holds
  // just these lines, a version with `LINE` has 7 words, so his begin at index 6.
  const own = now.slice(back.length - 1, -1);
  const all = [...LINE.split(' '), ...words];
  // What is left must be the unbroken end of his line: "by the sea" equals the last three of the
  // ten words, while "y the sea" does not.
  const isWhole = own.join(' ') === all.slice(all.length - own.length).join(' ');
  // Words he had not yet ended must not be lost, hence the lower bound.
  const isRight = isKnown ? own.length === 0 : isWhole && own.length >= words.length - ended;
  if (!isRight) story.problems.push(`after ${ended} of his words: ${now.join(' ')}`);
  await closePages();
  return story;
}

test.each(Object.entries(VERSIONS))(
  'a version %s comes back while somebody writes',
  async (_, version) => {
    const wrong: string[] = [];
    for (const seed of seedsToPlay(12)) {
      const { problems } = await play(seed, version);
      if (problems.length) wrong.push([...problems, toldAgainBy(seed)].join('\n'));
    }
    expect(wrong).toEqual([]);
  },
  120_000,
);
