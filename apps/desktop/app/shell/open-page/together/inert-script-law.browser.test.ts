// The same keys and commands in the same page, once without a script and once with one, make the same file, whether the script draws
// nothing or marks around words. Each is taken back and made again, and somebody writes on there.
import { beforeAll, expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import {
  at,
  CASES,
  chosen,
  DOC,
  type Kind,
  key,
  PAGES,
  type Step,
  TEXT,
  tool,
  type,
  unplayed,
} from './test-acts.ts';
import {
  clock,
  closePages,
  follow,
  lineOf,
  openFor,
  openWindows,
  playAll,
  room,
  Story,
  typing,
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

beforeAll(openWindows, 120_000);

/** Without ids and times, which are others each time, line breaks between elements, and how bold is spelled. */
const readable = (html: string) =>
  html
    .replace(
      / data-lumivex-ele-id="[^"]*"| data-lxp-[^ >]*| data-lx-suggestion-at="[^"]*"|(?<=["#-])[rn][\da-z]{8,}(?=["-])|(?<=_|chart-)[\da-z]{5,7}(?=["._]|Saved)/g,
      '',
    )
    .replace(/(?<=>)\s*\n\s*|\s*\n\s*(?=<)/g, '')
    .replace(/(?<=<\/?)strong\b/g, 'b')
    .split(/<body[^>]*>/)[1]!;

/** Ids are drawn anew from here with each opening, and the frame has some of the last ones in store: two that begin alike would give them twice. */
let openings = 100_000;

/** The file before the steps and after them, with some words more, after all is taken back, and after it is made again. */
async function play(kind: Kind, steps: readonly Step[], script: string): Promise<string[]> {
  const story = new Story(1, kind === 'sheet' ? 'doc' : kind);
  story.runScripts = ({ page }) => {
    const [, type, code] = /<script(.*?)>(.*)<\/script>/s.exec(script) ?? [];
    if (!code) return;
    const { Function: TheirFunction, document, Math: chance } = page as unknown as typeof globalThis;
    const run = new TheirFunction(code);
    if (type) {
      clock.after(20, () => run());
      return;
    }
    run();
    for (const el of document.body.querySelectorAll('*:not(script, style, br)'))
      if (el.firstChild && !el.closest('[data-veskarune-overlay]') && !el.hasAttribute('data-lumivex-ele-id'))
        el.setAttribute('data-lumivex-ele-id', `z${chance.random().toString(36).slice(2)}`);
  };
  const html = PAGES[kind](story).replace('</body>', () => `${script}</body>`);
  const [anna] = writers as [TestWriter];
  const saved: string[] = [];
  const save = async () => {
    await clock.pass(5000);
    saved.push(readable(room.text.replace(script, '')));
  };
  await openFor([anna], story, ++openings, html);
  await save();
  for (const step of steps) {
    step(anna);
    await clock.pass(120);
  }
  await save();
  if (anna.editing)
    for (const step of type(' on')) {
      step(anna);
      await clock.pass(120);
    }
  await save();
  for (const name of ['z', 'y']) {
    for (let n = 0; n < 4; n++) {
      anna.press(name, { ctrlKey: true });
      await clock.pass(200);
    }
    await save();
  }
  await closePages();
  return saved;
}

const INERT = '<script>let nothing;</script>';
/** Draws marks around some of the words. */
const MARKS = `<script>for (const p of document.querySelectorAll('p'))
  p.innerHTML = p.innerHTML.replace(/\\b(?:pot|while|out)\\b/, '<mark>$&</mark>');</script>`;

/** The same once the page is there. */
const LATE_MARKS = MARKS.replace('>', ' defer>');
/** Lines between the others, with the same words. */
const LINES_BETWEEN = `<script defer>const drawn = document.createElement('nav');
drawn.innerHTML = '<p>Tea for two</p><p>Wait for <b>it</b></p>';
document.querySelector('ul')?.before(drawn);</script>`;

/** What Anna makes of the line in which Ben writes. */
const BESIDE: Record<string, [Step[], string]> = {
  'a numbered list': [[at('line', 0), tool('insertOrderedList')], '<ol><li>LINE</li></ol>'],
  'a list of this line and the next': [
    [chosen('line', 'next'), tool('insertUnorderedList')],
    '<ul><li>LINE</li><li>Wait a <b>little</b> while.</li></ul>',
  ],
  'a heading': [[at('line', 0), tool('setBlockType', 'h3')], '<h3>LINE</h3>'],
  'a quotation': [[at('line', 0), tool('setBlockType', 'blockquote')], '<blockquote>LINE</blockquote>'],
};

async function playBeside(seed: number, steps: readonly Step[], made: string): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2);
  const [anna, ben] = people as [TestWriter, TestWriter];
  await openFor(people, story, seed, PAGES.doc(story).replace('</body>', `${INERT}</body>`));
  ben.writeAt(lineOf(ben, 'line'), 'Warm the pot.'.length);
  follow(typing(ben, ' Then fill it up to the rim', story));
  await clock.pass(100 + story.random(3000));
  for (const step of steps) step(anna);
  await clock.pass(9000);
  const line = 'Warm the pot. Then fill it up to the rim';
  const look = (wanted: string) => {
    const shown = people.map(({ page }) =>
      readable(`<body>${page.document.querySelector('[data-lx-doc-tab]')!.innerHTML}`),
    );
    for (const page of [readable(room.text), ...shown])
      if (!page.includes(wanted)) story.problems.push(page.split('</h2>')[1]!.split('<table')[0]!);
  };
  look(made.replace('LINE', line));
  anna.press('z', { ctrlKey: true });
  await clock.pass(9000);
  look(`<p>${line}</p>`);
  await closePages();
  return story;
}

test.each(Object.entries(BESIDE))(
  'in a page with a script, somebody makes %s of a line in which a colleague writes',
  async (_, [steps, made]) => {
    expect(await playAll(seedsToPlay(6), (seed) => playBeside(seed, steps, made))).toEqual([]);
  },
  120_000,
);

/** Whoever does one thing after the other, each where it is still possible. */
async function playStory(seed: number): Promise<Story> {
  const story = new Story(seed, 'doc');
  const all = Object.entries({ ...TEXT, ...DOC });
  const chosen = Array.from({ length: 6 }, () => story.pick(all));
  const steps = chosen.flatMap(([, steps]) => [
    ...steps,
    ...(story.random(3) ? [] : [key('z', { ctrlKey: true })]),
    ...(story.random(4) ? [] : [key('y', { ctrlKey: true })]),
  ]);
  const trying = steps.map(
    (step): Step =>
      (anna) => {
        try {
          step(anna);
        } catch {}
      },
  );
  const [plain, scripted] = [await play('doc', trying, ''), await play('doc', trying, INERT)];
  const at = plain.findIndex((file, at) => file !== scripted[at]);
  const names = chosen.map(([name]) => name).join(', ');
  if (at >= 0) story.problems.push(`${names}: not\n${plain[at]}\nbut\n${scripted[at]}`);
  return story;
}

test('whatever somebody does in a document, one thing after the other, is saved the same with a script beside it', async () => {
  expect(await playAll(seedsToPlay(12), playStory)).toEqual([]);
}, 240_000);

/** What the steps make of a page without a script. */
const without = new Map<string, string[]>();
/** Whose these marks are, nobody can say: the line has them twice, or stands in one. */
const MAKES_MARKS = ['a line twice', 'a line copied and pasted', 'a bookmark'];

test.each(
  CASES.flatMap(([kind, name, steps]) => {
    const isMarked = kind === 'doc' && !MAKES_MARKS.includes(name);
    const isText = kind === 'doc' || kind === 'web';
    const drawn = {
      nothing: INERT,
      ...(isMarked ? { marks: MARKS, 'marks late': LATE_MARKS } : {}),
      ...(isText ? { lines: LINES_BETWEEN } : {}),
    };
    return Object.entries(drawn).map(([what, script]) => [kind, name, what, steps, script] as const);
  }),
)(
  'in a %s page, %s is saved as without its script, which draws %s',
  async (kind, name, _, steps, script) => {
    const plain = without.get(kind + name) ?? (await play(kind, steps, ''));
    without.set(kind + name, plain);
    const scripted = await play(kind, steps, script);
    expect(plain[1], 'the steps change the page').not.toBe(plain[0]);
    expect(scripted).toEqual(plain);
  },
  60_000,
);

test('every command that changes a page is played', () => {
  expect(unplayed).toEqual([]);
});
