// Anna takes away all from the middle of one line to the middle of another, while Ben, and in some stories Cleo, writes between these or
// elsewhere. When she takes that back, each line reads as if she had never done so, with all that was written in it.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import {
  clock,
  closePages,
  follow,
  lineOf,
  openFor,
  openWindows,
  playAll,
  readForAll,
  Story,
  typing,
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

// All stories share the windows opened here, which may take up to two minutes. The tests below
// have a limit of their own.
beforeAll(openWindows, 120_000);

/**
 * The order counts: `ENDS` names each pair from top to bottom, and the text expected at the end is
 * joined in this order.
 */
const LINES = {
  one: 'Traffic was calm this morning',
  two: 'Three shops close for good',
  three: 'Part Two',
  four: 'The weather stays dry',
  five: 'Nobody knows why',
};
type Id = keyof typeof LINES;
const IDS = Object.keys(LINES) as Id[];
const tagOf = (id: Id) => (id === 'three' ? 'h2' : 'p');
/** The lines in which she begins and ends. */
const ENDS: readonly [Id, Id][] = [
  ['one', 'two'],
  ['one', 'four'],
  ['one', 'five'],
  ['two', 'four'],
  ['two', 'five'],
  ['four', 'five'],
];
/**
 * One entry for each colleague, by their place behind Anna. There are at most two of them.
 */
const TYPED = ['fox quick brown horse', 'lions yellow tired'];

/**
 * The tag is part of each line, so a heading that comes back as a paragraph counts as a loss:
 * `three` must read "h2 Part Two". Runs of white space and zero-width spaces become one space, as
 * they are no words of anybody.
 */
function linesOf({ page }: TestWriter): string {
  const lines = page.document.querySelectorAll('p, h2');
  return Array.from(
    lines,
    (el) => `${el.localName} ${el.textContent!.replace(/[\s\u200b]+/g, ' ').trim()}`,
  ).join('\n');
}

/**
 * Picks the start of a word, so 'Part Two' offers 0 and 5, and lets the writer's own selection
 * turn that offset into a node and an offset within it. This moves the selection, so the caller
 * sets the final one afterwards.
 */
function wordStartIn(writer: TestWriter, id: Id, story: Story): [Node, number] {
  const line = lineOf(writer, id);
  const starts = Array.from(line.textContent!.matchAll(/[^\s]+/g), ({ index }) => index);
  writer.writeAt(line, story.pick(starts));
  const { anchorNode, anchorOffset } = writer.page.getSelection()!;
  return [anchorNode!, anchorOffset];
}

/**
 * A cut event sent by code removes nothing by itself, so the words go only if the page handles it.
 * The event has to be built with the constructors of Anna's own window.
 */
const TAKE: Record<'cut' | 'Backspace', (anna: TestWriter) => void> = {
  cut({ page: { document, ClipboardEvent, DataTransfer } }) {
    const event = { clipboardData: new DataTransfer(), bubbles: true, cancelable: true };
    document.activeElement!.dispatchEvent(new ClipboardEvent('cut', event));
  },
  Backspace: (anna) => anna.press('Backspace'),
};

async function play(seed: number, way: keyof typeof TAKE): Promise<Story> {
  const story = new Story(seed, 'doc');
  const [first, last] = story.pick(ENDS);
  const people = writers.slice(0, 2 + story.random(2)) as [TestWriter, ...TestWriter[]];
  const [anna, ...others] = people;
  const html = story.around(
    IDS.map((id) => `<${tagOf(id)} data-lumivex-ele-id="${id}">${LINES[id]}</${tagOf(id)}>`),
  );
  await openFor(people, story, seed, html);
  // Colleagues stay out of the two lines in which the selection ends, but may well be in one
  // between them, which goes away whole. Each takes a line from this set, so no two write in the
  // same one.
  const free = new Set(IDS.filter((id) => id !== first && id !== last));
  const wanted = new Map<Id, string>(Object.entries(LINES) as [Id, string][]);
  for (const [who, writer] of others.entries()) {
    const id = story.pick([...free]);
    free.delete(id);
    const words = LINES[id];
    // Behind the first word, before the last one, or at the end. In 'Part Two' that is 4, 4 or 8,
    // and at 4 the line has to become "Part fox quick brown horse Two".
    const at = story.pick([words.indexOf(' '), words.lastIndexOf(' '), words.length]);
    story.note(writer, `goes to ${id} at ${at}`);
    writer.writeAt(lineOf(writer, id), at);
    // Not awaited: the typing goes on while the clock passes below, so Anna's deletion can fall
    // before, into or after it. What is wanted is therefore the whole text from the start.
    follow(typing(writer, ` ${TYPED[who]}`, story));
    wanted.set(id, `${words.slice(0, at)} ${TYPED[who]}${words.slice(at)}`);
  }
  await clock.pass(story.pick([0, 100, 500, 1000, 1500]) + story.random(400));
  const [from, to] = [wordStartIn(anna, first, story), wordStartIn(anna, last, story)];
  anna.page.getSelection()!.setBaseAndExtent(...from, ...to);
  story.note(anna, `takes away ${anna.page.getSelection()}`);
  TAKE[way](anna);
  await clock.pass(story.pick([100, 300, 1000, 2500, 6000]));
  const all = Array.from(wanted, ([id, words]) => `${tagOf(id)} ${words}`).join('\n');
  // Undo, redo, undo. Only the undone states have to equal `all`; what stands there after the redo
  // is just noted.
  for (const [key, wait] of [
    ['z', 9000],
    ['y', 4000],
    ['z', 4000],
  ] as const) {
    anna.press(key, { ctrlKey: true });
    await clock.pass(wait);
    const now = linesOf(anna);
    story.note(anna, `${key}: ${now}`);
    if (key === 'z' && now !== all) story.problems.push(now);
  }
  readForAll(people, story);
  await closePages();
  return story;
}

test.each(['cut', 'Backspace'] as const)(
  'what goes by %s from one line to another comes back around the words of colleagues',
  async (way) => {
    expect(await playAll(seedsToPlay(24), (seed) => play(seed, way))).toEqual([]);
  },
  120_000,
);
