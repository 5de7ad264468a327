// Anna duplicates something and takes that back at once, while Ben writes elsewhere: nothing of the copy is left, and all of his words are
// there. The page is long, and spelled as people spell it; his words begin as others do in what she duplicates.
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
  room,
  Story,
  showPart,
  typing,
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

beforeAll(openWindows, 120_000);

const id = (name: string) => `data-lumivex-ele-id="${name}"`;
/**
 * The number tells the notes of one part from those of another: 400 times "word1 " makes 2400
 * characters for part 1.
 */
const notes = (n: number) => `word${n} `.repeat(400);
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
/**
 * Every row and cell has an id of its own, so a copy of the table brings many elements that must
 * all go again.
 */
const table = (n: number) =>
  `<table ${id(`table${n}`)}><tbody ${id(`rows${n}`)}><tr ${id(`row${n}`)}><td ${id(`cell${n}`)}>Thenceforth</td><td ${id(`last${n}`)}>sometimes</td></tr></tbody></table>`;
/**
 * Anna works on part 1 and Ben in part 2, so the cases name index 1 and the ids that end in 1.
 */
const PARTS = {
  deck: (n: number) =>
    `<section data-lumivex-slide data-lumivex-canvas ${id(`part${n}`)}>
<div data-lumivex-box ${id(`box${n}`)}><h2 ${id(`head${n}`)}>Forty stalls, and somebody behind each</h2></div>
<div data-lumivex-box ${id(`other${n}`)}><p ${id(`line${n}`)}>Thenceforth quickly</p><img src="${PICTURE}" alt ${id(`picture${n}`)}></div>
<aside data-lumivex-notes hidden ${id(`notes${n}`)}>${notes(n)}</aside></section>`,
  doc: (n: number) =>
    `<h2 ${id(`head${n}`)}>Somebody behind each</h2>
<p ${id(`line${n}`)}>Thenceforth quickly</p>
${table(n)}
<p ${id(`notes${n}`)}>${notes(n)}</p>`,
};

const element = (name: string) => (anna: TestWriter) =>
  anna.tell('toolbar:action', { command: 'duplicateElement', value: `[${id(name)}]` });

const CASES: [what: string, kind: keyof typeof PARTS, act: (anna: TestWriter) => void][] = [
  ['slide', 'deck', (anna) => anna.tell('rail:op', { rail: 'deck', kind: 'duplicate', index: 1 })],
  ['box', 'deck', element('box1')],
  ['paragraph', 'doc', element('line1')],
  ['table', 'doc', element('table1')],
];

/** Element by element, with its words. */
function contentOf(html: string): string {
  // Each element counts with its own text nodes only, so words in a paragraph aren't counted again
  // for the box around it. `nav` and `br` are left out. The long notes are cut from the text to
  // keep a failure readable, but their element still has its line: a second `aside` would show.
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const own = (el: Element) =>
    Array.from(el.childNodes, (node) => (node instanceof Text ? node.data : '')).join('');
  const all = Array.from(body.querySelectorAll(':not(nav, nav *, br)'), (el) => `${el.localName} ${own(el)}`);
  return all
    .map((line) =>
      line
        .replace(/word\d\s/g, '')
        .replace(/[\s\u200b]+/g, ' ')
        .trim(),
    )
    .join('\n');
}

async function play(seed: number, kind: keyof typeof PARTS, act: (anna: TestWriter) => void): Promise<Story> {
  const story = new Story(seed, kind);
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  const parts = [0, 1, 2].map(PARTS[kind]).join('\n');
  const html = story.around([parts]);
  await openFor(people, story, seed, html);
  // A busy browser takes its time.
  anna.frameDelay = () => 20 + story.random(300);
  showPart(anna, kind, 1);
  showPart(ben, kind, 2);
  await clock.pass(500);
  const line = lineOf(ben, 'line2');
  const words = ' and some then quick words';
  ben.writeAt(line, line.textContent!.length);
  follow(typing(ben, words, story));
  await clock.pass(200 + story.random(1000));
  // Counted right before the act, for the check below.
  const before = anna.page.document.body.querySelectorAll('*').length;
  act(anna);
  story.note(anna, 'duplicates');
  // Short enough that the undo can come while the copy is still being drawn or Ben is still
  // typing.
  await clock.pass(50 + story.random(700));
  // Without this a command that did nothing would pass, since there would be nothing left of a
  // copy in any case.
  if (anna.page.document.body.querySelectorAll('*').length <= before)
    story.problems.push('nothing was duplicated');
  anna.press('z', { ctrlKey: true });
  story.note(anna, 'undoes');
  await clock.pass(9000);
  readForAll(people, story);
  // Ben's words go in behind the text that follows the id of `line2`, up to the next tag:
  // "Thenceforth quickly and some then quick words". The page from the start and the one in the
  // room both pass through `contentOf`, so differences in spacing don't count.
  const wanted = contentOf(html.replace(new RegExp(`(${id('line2')}>[^<]*)`), `$1${words}`));
  const is = contentOf(room.text);
  if (is !== wanted) story.problems.push(is);
  await closePages();
  return story;
}

// A story fails with the whole content of the room's page as its problem, so the lines too many
// can be read there.
test.each(CASES)(
  'a duplicated %s is gone when that is taken back',
  async (_, kind, act) => {
    expect(await playAll(seedsToPlay(6), (seed) => play(seed, kind, act))).toEqual([]);
  },
  120_000,
);
