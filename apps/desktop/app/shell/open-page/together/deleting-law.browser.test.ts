// Anna deletes the place in which Ben's caret rests. Whatever he types next stands there whole, in a line of his own, also when she takes the
// deletion back.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import {
  clock,
  closePages,
  follow,
  type Kind,
  lineOf,
  openFor,
  openWindows,
  playAll,
  readForAll,
  room,
  Story,
  showPart,
  typing,
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

beforeAll(openWindows, 120_000);

const WORDS = ['alpha', 'beta', 'gamma'];
const line = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
/**
 * The number at the end of each id is the index of the part, by which Anna deletes and Ben finds
 * his line. The `more` line stands beside the one he rests in, and shows whether a neighbour was
 * doubled. In `doc` no space may come between the section and its first line, as Ben's offset is
 * counted from the start of the section there.
 */
const PARTS = {
  deck: (word: string, n: number) =>
    `<section data-lumivex-slide data-lumivex-canvas data-lumivex-ele-id="part${n}">
<div data-lumivex-box data-lumivex-ele-id="box${n}">${line(`line${n}`, word)}</div>
<div data-lumivex-box data-lumivex-ele-id="other${n}">${line(`more${n}`, `more ${word}`)}</div></section>`,
  doc: (word: string, n: number) =>
    `<section data-lx-doc-tab data-lx-doc-tab-title="${word}" data-lumivex-ele-id="part${n}">${line(`line${n}`, word)}${line(`more${n}`, `more ${word}`)}</section>`,
};
/**
 * Goes by the position in the rail, whereas `element` goes by id. Both work here because parts are
 * numbered in page order.
 */
const part = (anna: TestWriter, rail: string, index: number) =>
  anna.tell('rail:op', { rail, kind: 'delete', index });
const element = (anna: TestWriter, id: string) =>
  anna.tell('toolbar:action', {
    command: 'deleteSingleElement',
    value: `[data-lumivex-ele-id="${id}"]`,
  });

/** `hosts` is what is open for typing. */
const CASES: [
  what: string,
  kind: keyof typeof PARTS,
  hosts: string,
  act: (anna: TestWriter, at: number) => void,
][] = [
  ['slide', 'deck', 'line', (anna, at) => part(anna, 'deck', at)],
  ['box', 'deck', 'line', (anna, at) => element(anna, `box${at}`)],
  ['tab', 'doc', 'part', (anna, at) => part(anna, 'tabs', at)],
  ['line', 'doc', 'part', (anna, at) => element(anna, `line${at}`)],
];

async function play(seed: number, kind: keyof typeof PARTS, hosts: string, act: (typeof CASES)[0][3]) {
  const story = new Story(seed, kind as Kind);
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  // The story's own page stays around the parts; only what is in its root is replaced by the three
  // of this kind.
  const page = new DOMParser().parseFromString(story.page(), 'text/html');
  const root = page.querySelector('[data-lumivex-ele-id="root"]')!;
  root.innerHTML = WORDS.map(PARTS[kind]).join('\n');
  await openFor(people, story, seed, page.documentElement.outerHTML);
  const at = story.random(3);
  // Ben has to have the part in front of him before he can write in it.
  showPart(ben, kind, at);
  await clock.pass(500);
  // The length of the word puts him right behind it, whether the host is the line or the whole
  // tab: 4 for 'beta', which then reads "beta fox".
  ben.writeAt(lineOf(ben, `${hosts}${at}`), WORDS[at]!.length);
  follow(typing(ben, ' fox', story));
  await clock.pass(2500 + story.random(2000));
  act(anna, at);
  // From just after the deletion to some seconds later, so that Ben types on both before and after
  // he could have heard of it.
  await clock.pass(400 + story.random(4000));
  // A letter with an accent begins with a key that writes nothing yet.
  const { document, KeyboardEvent } = ben.page;
  if (seed % 2) document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Dead' }));
  follow(typing(ben, ' quick brown', story));
  // Half of the stories go straight on, so an undo can come while he is still typing. Half of them
  // have an undo at all.
  await clock.pass(story.random(2) * 3000);
  if (story.random(2)) anna.press('z', { ctrlKey: true });
  await clock.pass(9000);
  readForAll(people, story);
  const now = new DOMParser().parseFromString(room.text, 'text/html');
  const lines = Array.from(now.querySelectorAll('p'), ({ textContent }) =>
    textContent.replace(/\s+/g, ' ').trim(),
  );
  // Exactly one line may hold the new words: "quick brown" alone where the old line is gone, or
  // "beta fox quick brown" where it is there again. Splitting at 'quick' must give two pieces, so
  // the word is nowhere else either, not even in part of a line.
  const isRight = lines.filter((words) => /^(?:\w+ fox )?quick brown$/.test(words)).length === 1;
  // Nothing that stood beside it is there twice.
  const isTwice = WORDS.some((word) => lines.filter((words) => words.includes(`more ${word}`)).length > 1);
  if (!isRight || isTwice || lines.join(' ').split('quick').length !== 2)
    story.problems.push(lines.join(' | '));
  await closePages();
  return story;
}

// The first entry of a case only fills the title.
test.each(CASES)(
  'whoever rests in a %s that others delete types on',
  async (_, kind, hosts, act) => {
    expect(await playAll(seedsToPlay(8), (seed) => play(seed, kind, hosts, act))).toEqual([]);
  },
  120_000,
);
