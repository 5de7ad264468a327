// Ctrl+Z after each thing that can be done takes back exactly that, and nothing of what a colleague writes meanwhile in the same
// paragraph, the next one or elsewhere. The colleague is never right beside the very word that is changed: there it can still come back
// between their letters.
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
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

beforeAll(openWindows, 120_000);

const toolbar = (command: string, value?: unknown) => (anna: TestWriter) =>
  anna.tell('toolbar:action', value === undefined ? { command } : { command, value });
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
  replace: (anna) => {
    anna.tell('find:highlight', { query: 'walk' });
    anna.tell('find:replaceAll', { replacement: 'run' });
  },
  enter: (anna) => anna.press('Enter'),
  cut: (anna) => anna.press('Backspace'),
  type: (anna) => anna.press('x'),
};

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

async function play(seed: number, does: string, where: string): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  const p = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
  const html = story.around([
    p('above', 'alpha one'),
    p('line', 'Zebras walk home today'),
    p('below', 'gamma three'),
    p('far', 'delta four'),
  ]);
  await openFor(people, story, seed, html);
  const find = ({ page }: TestWriter, id: string) =>
    page.document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;
  const line = find(ben, where);
  const places = [0, line.textContent!.lastIndexOf(' ') + 1, line.textContent!.length];
  const at = story.pick(places);
  const words = 'fox quick brown horse jumps';
  ben.writeAt(line, at);
  const isAtEnd = at === line.textContent!.length;
  follow(typing(ben, isAtEnd ? ` ${words}` : `${words} `, story));
  await clock.pass(100 + story.random(2200));
  const el = find(anna, 'line');
  anna.writeAt(el, 0);
  const text = anna.page.document.createTreeWalker(el, NodeFilter.SHOW_TEXT).nextNode() as Text;
  const from = text.data.indexOf('walk');
  const isSelecting = from >= 0 && !['enter', 'type'].includes(does);
  anna.page.getSelection()!.setBaseAndExtent(text, Math.max(0, from), text, from + (isSelecting ? 4 : 0));
  const before = anna.page.document.querySelector('[data-lx-doc-tab]')!.innerHTML;
  story.note(anna, `${does} at ${from}`);
  DOES[does]!(anna);
  await clock.pass(50);
  const hasDone = anna.page.document.querySelector('[data-lx-doc-tab]')!.innerHTML !== before;
  await clock.pass(story.pick([0, 300, 1500, 6000]));
  anna.press('z', { ctrlKey: true });
  story.note(anna, 'undoes');
  await clock.pass(9000);
  if (!hasDone) story.problems.push(`${does} did nothing`);
  readForAll(people, story);
  const start = where === 'line' ? 'Zebras walk home today' : where === 'below' ? 'gamma three' : 'delta four';
  const wanted = skeleton(
    html.replace(start, isAtEnd ? `${start} ${words}` : `${start.slice(0, at)}${words} ${start.slice(at)}`),
  );
  const is = skeleton(room.text);
  if (is !== wanted) story.problems.push(`${does} ${where} at ${at}: ${is}`);
  await closePages();
  return story;
}

test.each(Object.keys(DOES))(
  'undo of %s leaves no trace beside a colleague',
  async (does) => {
    const wrong: string[] = [];
    for (const seed of seedsToPlay(4)) {
      const { problems, log } = await play(seed, does, ['line', 'line', 'below', 'far'][seed % 4]!);
      if (problems.length) wrong.push([...problems, ...log, toldAgainBy(seed)].join('\n'));
    }
    expect(wrong).toEqual([]);
  },
  120_000,
);
