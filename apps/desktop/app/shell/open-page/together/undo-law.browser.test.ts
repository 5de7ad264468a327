// Ctrl+Z after each thing that can be done takes back exactly that, and nothing of what a colleague writes meanwhile in the same
// paragraph, the next one or elsewhere, also right beside the very word that is changed.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import {
  beginOver,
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
  wordsBetween,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

// Lets Anna change a page and undo it while Ben types, with pauses and places drawn from a seed,
// then compares the outcome with what Ben's words alone would have made of it. `play` runs one
// action of `DOES`, `writeOver` types over a whole line, and `deleteInFront` deletes the words
// right behind Ben's caret. Each story gives the pages time to settle before it reads them, and
// closes them at its end. Mismatches go into `story.problems`, and the tests expect `playAll` to
// answer with an empty list.
beforeAll(openWindows, 120_000);

const toolbar = (command: string, value?: unknown) => (anna: TestWriter) =>
  anna.tell('toolbar:action', value === undefined ? { command } : { command, value });
/**
 * The names serve as test titles, too, and `play` asks for "cut", "enter" and "type" by name, so
 * renaming one of these also changes where Ben writes or what Anna selects.
 */
const DOES: Record<string, (anna: TestWriter) => void> = {
  bold: toolbar('bold'),
  size: toolbar('fontSize', '20px'),
  colour: toolbar('foreColor', '#cc0000'),
  upper: toolbar('docChangeCase', 'upper'),
  heading: toolbar('setBlockType', 'h2'),
  quote: toolbar('setBlockType', 'blockquote'),
  bullets: toolbar('insertUnorderedList'),
  rule: toolbar('insertHorizontalRule'),
  table: toolbar('insertTable', '2x2'),
  link: toolbar('insertLink', 'https://example.org/'),
  align: toolbar('justifyCenter'),
  duplicate: toolbar('duplicateElement', '[data-lumivex-ele-id="line"]'),
  remove: toolbar('deleteSingleElement', '[data-lumivex-ele-id="line"]'),
  // The second message carries only the replacement, so the query has to be sent first.
  replace: (anna) => {
    anna.tell('find:highlight', { query: 'walk' });
    anna.tell('find:replaceAll', { replacement: 'run' });
  },
  enter: (anna) => anna.press('Enter'),
  cut: (anna) => anna.press('Backspace'),
  type: (anna) => anna.press('x'),
};

/**
 * Boils a page down to tags, inline styles and text, so that ids, other attributes and line breaks
 * don't count. `<p id="a">Zebras <b>walk</b> home</p>` becomes `<p>Zebras<b>walk</>home</>`:
 * spaces next to a tag are dropped on both sides of the comparison.
 */
const skeleton = (html: string) => {
  const body = new DOMParser().parseFromString(html, 'text/html').querySelector('[data-lx-doc-tab]')!;
  for (const el of body.querySelectorAll('nav, [data-veskarune-overlay]')) el.remove();
  const say = (el: Element): string =>
    Array.from(el.childNodes, (node) =>
      node instanceof Text
        ? node.data.replace(/[\s\u200b]+/g, ' ')
        : node instanceof Element && node.localName !== 'br'
          ? `<${node.localName}${node.getAttribute('style') ? ` ${node.getAttribute('style')}` : ''}>${say(node).trim()}</>`
          : '',
    ).join('');
  return say(body)
    .replace(/\s+/g, ' ')
    .replace(/ (?=<)|(?<=>) /g, '')
    .trim();
};

/**
 * The keys are the lines' ids, and "line" is the one that `duplicate` and `remove` name in their
 * selectors. "walk" stands in one line only, and not in Ben's words, so `replace` has a single
 * word to change.
 */
const LINES = {
  above: 'alpha one',
  line: 'Zebras walk home today',
  below: 'gamma three',
  far: 'delta four',
};

async function play(seed: number, does: string, where: keyof typeof LINES): Promise<Story> {
  const { story, people, anna, ben, html } = await openLines(seed, LINES);
  const line = lineOf(ben, where);
  const start = LINES[where];
  // In Anna's own line Ben may also write directly beside "walk": at 7, in front of it, or at 11,
  // behind it. For "cut", 0 takes the place of 7; `deleteInFront` covers writing in front of
  // deleted words.
  const beside = where === 'line' ? [does === 'cut' ? 0 : start.indexOf('walk'), start.indexOf(' home')] : [];
  const at = story.pick([0, start.lastIndexOf(' ') + 1, start.length, ...beside]);
  const words = 'fox quick brown horse jumps';
  ben.writeAt(line, at);
  // The space goes on the side where Ben's words would otherwise touch a neighbour: in front at 11
  // or at the end of the line, behind at 0 or 7.
  const typed = /^(?:\s|$)/.test(start.slice(at)) ? ` ${words}` : `${words} `;
  follow(typing(ben, typed, story));
  await clock.pass(100 + story.random(2200));
  const el = lineOf(anna, 'line');
  anna.writeAt(el, 0);
  const text = anna.page.document.createTreeWalker(el, NodeFilter.SHOW_TEXT).nextNode() as Text;
  // Looked up in Anna's page as it is now, because what Ben has written in front of the word may
  // already have moved it.
  const from = text.data.indexOf('walk');
  const isSelecting = from >= 0 && !['enter', 'type'].includes(does);
  // "enter" and "type" get a bare caret in front of "walk"; the other actions get its four letters
  // selected, 7 to 11 if nothing of Ben's stands before them.
  anna.page.getSelection()!.setBaseAndExtent(text, Math.max(0, from), text, from + (isSelecting ? 4 : 0));
  const before = anna.page.document.querySelector('[data-lx-doc-tab]')!.innerHTML;
  story.note(anna, `${does} at ${from}`);
  DOES[does]!(anna);
  await clock.pass(50);
  // An action that changes nothing would leave nothing to undo, and the comparison at the end
  // could pass without having tested anything.
  const hasDone = anna.page.document.querySelector('[data-lx-doc-tab]')!.innerHTML !== before;
  // The undo may follow at once, amid Ben's typing, or so late that more of his words lie between
  // it and the action.
  await clock.pass(story.pick([0, 300, 1500, 6000]));
  anna.press('z', { ctrlKey: true });
  story.note(anna, 'undoes');
  await clock.pass(9000);
  if (!hasDone) story.problems.push(`${does} did nothing`);
  readForAll(people, story);
  // The page as it was opened, with only Ben's words put in. At 11 the line reads "Zebras walk fox
  // quick brown horse jumps home today".
  const wanted = skeleton(html.replace(start, start.slice(0, at) + typed + start.slice(at)));
  const is = skeleton(room.text);
  if (is !== wanted) story.problems.push(`${does} ${where} at ${at}: ${is}`);
  await closePages();
  return story;
}

test.each(Object.keys(DOES))(
  'undo of %s leaves no trace beside a colleague',
  async (does) => {
    // "line" stands here twice, so two of four successive seeds put Ben into the very line that
    // Anna changes.
    const places = ['line', 'line', 'below', 'far'] as const;
    const wrong = await playAll(seedsToPlay(4), (seed) => play(seed, does, places[seed % 4]!));
    expect(wrong).toEqual([]);
  },
  120_000,
);

/** Anna writes over a line in which Ben goes on, and takes that back. The old words and his stand there once, in whatever order. */
async function writeOver(seed: number): Promise<Story> {
  const { story, people, anna, old, place, his, seen, hers } = await beginOver(seed);
  await clock.pass(hers.length * 110 + story.pick([300, 1500, 6000]));
  // It may be several steps: some of the old letters can be hers, too.
  for (let steps = 0; steps < 4 && lineOf(anna, 'line').textContent!.includes(hers[0]!); steps++) {
    // Pressed again, at most four times, while the first letter of her text is still found in the
    // line.
    anna.press('z', { ctrlKey: true });
    await clock.pass(50);
  }
  await clock.pass(12_000);
  readForAll(people, story);
  const words = wordsBetween();
  const wanted = `${old.slice(0, place)}${his}${old.slice(place)}`.split(' ');
  // Sorting ignores the order but still counts: a word that is missing, torn or there twice makes
  // the lists differ.
  if (words.toSorted().join(' ') !== wanted.toSorted().join(' '))
    story.problems.push(`"${hers}" over "${seen}", where he wrote "${his}": ${words.join(' ')}`);
  await closePages();
  return story;
}

test('undo of writing over a line brings back no word that a colleague has kept there', async () => {
  expect(await playAll(seedsToPlay(12), writeOver)).toEqual([]);
}, 120_000);

/** Ben writes right in front of words that Anna deletes and takes back, twice. They come back behind his, and tear none of these apart. */
async function deleteInFront(seed: number, deleted: string): Promise<Story> {
  const { story, people, anna, ben } = await openLines(seed, { line: 'Zebras walk home today' });
  const his = 'fox quick brown horse tired lions yellow';
  ben.writeAt(lineOf(ben, 'line'), 'Zebras walk '.length);
  follow(typing(ben, `${his} `, story));
  await clock.pass(100 + story.random(1800));
  for (let times = 0; times < 2; times++) {
    const line = lineOf(anna, 'line');
    const at = line.textContent!.indexOf(deleted);
    const selection = anna.page.getSelection()!;
    anna.writeAt(line, at);
    // The selection is live, and the next `writeAt` moves it, so the start is copied out before
    // the end is looked up.
    const { anchorNode, anchorOffset } = selection;
    anna.writeAt(line, at + deleted.length);
    selection.setBaseAndExtent(anchorNode!, anchorOffset, selection.focusNode!, selection.focusOffset);
    anna.press('Backspace');
    await clock.pass(story.pick([30, 60, 100, 150, 300, 600, 1200]));
    anna.press('z', { ctrlKey: true });
    await clock.pass(story.pick([60, 100, 150, 300, 600]));
  }
  await clock.pass(9000);
  const shown = readForAll(people, story);
  if (shown !== `Zebras walk ${his} home today`) story.problems.push(shown);
  await closePages();
  return story;
}

test.each(['home ', 'home today'])(
  '"%s" comes back behind what a colleague writes in front of it',
  async (deleted) => {
    expect(await playAll(seedsToPlay(20), (seed) => deleteInFront(seed, deleted))).toEqual([]);
  },
  120_000,
);
