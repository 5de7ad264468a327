// The same keys and commands in the same page, once without a script and once with one, make the same file, whether the script draws
// nothing or marks around words. Each is taken back and made again, and somebody writes on there.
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
  room,
  Story,
  typing,
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

beforeAll(openWindows, 120_000);

type Kind = 'doc' | 'web' | 'deck' | 'sheet';
type Step = (anna: TestWriter) => void;

const id = (name: string) => `data-lumivex-ele-id="${name}"`;
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
const LINES = `<h2 ${id('head')}>Tea for two</h2>
<p ${id('line')}>Warm the pot.</p>
<p ${id('next')}>Wait a <b ${id('bold')}>little</b> while.</p>
<ul ${id('list')}><li ${id('one')}>Milk</li><li ${id('two')}>Sugar</li><li ${id('three')}>Lemon</li></ul>
<table ${id('table')}><tbody ${id('tb')}><tr ${id('r1')}><td ${id('c1')}>Cups</td><td ${id('c2')}>2</td></tr>
<tr ${id('r2')}><td ${id('c3')}>Pots</td><td ${id('c4')}>1</td></tr></tbody></table>
<figure ${id('fig')}><img alt="" width="80" height="40" src="${PICTURE}" ${id('img')}></figure>
<p ${id('last')}>Pour it out.</p>`;

const cell = (row: number, col: number) => `<td ${id(`c${row}${col}`)}>${row * 3 + col}</td>`;
const PAGES: Record<Kind, (story: Story) => string> = {
  doc: (story) => story.around([LINES]),
  web: (story) => story.around([LINES]),
  deck: (story) =>
    story.around([
      `<section data-lumivex-slide="1" data-lumivex-canvas ${id('t1')}>\n<div data-lumivex-box ${id('box')} style="left:8%;top:6%;width:60%;height:40%">${LINES.split('\n').slice(0, 3).join('\n')}</div>\n</section>`,
      `<section data-lumivex-slide="2" data-lumivex-canvas ${id('t2')}>\n<div data-lumivex-box ${id('box2')} style="left:8%;top:6%;width:60%;height:40%"><p ${id('second')}>Second</p></div>\n</section>`,
    ]),
  sheet: () =>
    `<!doctype html>\n<html ${id('h')}>\n<head>\n<title>Page</title>\n</head>\n<body ${id('b')}>\n<article data-lx-visual="sheet@v1" data-lx-sheet ${id('root')}>\n<section data-lx-sheet-tab data-lx-sheet-tab-title="Sheet 1" ${id('t1')}>\n<table data-lx-grid="" ${id('grid')}><tbody ${id('tb')}>${[0, 1, 2].map((row) => `<tr ${id(`r${row}`)}>${[0, 1, 2].map((col) => cell(row, col)).join('')}</tr>`).join('\n')}</tbody></table>\n</section>\n</article>\n</body>\n</html>\n`,
};

const tool =
  (command: string, value?: unknown, target?: string): Step =>
  (anna) =>
    anna.tell('toolbar:action', {
      command,
      ...(value === undefined ? {} : { value: typeof value === 'string' ? value : JSON.stringify(value) }),
      ...(target ? { target: `[${id(target)}]` } : {}),
    });
const at =
  (name: string, place = Number.POSITIVE_INFINITY): Step =>
  (anna) => {
    const el = lineOf(anna, name);
    anna.writeAt(el, Math.min(place, el.textContent!.length));
  };
const chosen =
  (from: string, to = from): Step =>
  (anna) => {
    const [first, last] = [lineOf(anna, from), lineOf(anna, to)];
    anna.writeAt(last, last.textContent!.length);
    const { focusNode, focusOffset } = anna.page.getSelection()!;
    anna.writeAt(first, 0);
    const { anchorNode, anchorOffset } = anna.page.getSelection()!;
    anna.page.getSelection()!.setBaseAndExtent(anchorNode!, anchorOffset, focusNode!, focusOffset);
  };
const key =
  (name: string, more?: KeyboardEventInit): Step =>
  (anna) =>
    anna.press(name, more);
const type = (text: string): Step[] => Array.from(text, (letter) => key(letter === '\n' ? 'Enter' : letter));
const paste =
  (html: string, text = html): Step =>
  ({ page }) => {
    const data = new page.DataTransfer();
    data.setData('text/plain', text);
    if (html !== text) data.setData('text/html', html);
    const event = new page.ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true });
    if ((page.document.activeElement ?? page.document.body).dispatchEvent(event))
      page.document.execCommand('insertText', false, text);
  };
const drag =
  (name: string, other: string, isBehind = true): Step =>
  (anna) =>
    anna.drag(lineOf(anna, name), lineOf(anna, other), isBehind);

const TEXT: Record<string, Step[]> = {
  'a numbered list': [at('line'), tool('insertOrderedList')],
  'a list of several': [chosen('line', 'next'), tool('insertUnorderedList')],
  'a checklist': [chosen('line', 'next'), tool('insertChecklist')],
  'a typed list': [at('line'), ...type('\n1. Milk\nSugar\nSalt')],
  'a typed list, left': [at('line'), ...type('\n- Milk\nSugar\n\nAfter')],
  'a list of lines beside a list': [at('next'), tool('insertUnorderedList')],
  'a list no more': [at('two'), tool('insertUnorderedList')],
  'another kind of list': [at('two'), tool('insertOrderedList')],
  'a point further in': [at('two'), key('Tab')],
  'a point further in and out': [at('two'), key('Tab'), ...type('x'), key('Tab', { shiftKey: true })],
  indent: [at('line'), tool('indent')],
  'a heading': [at('line'), tool('setBlockType', 'h3')],
  'no heading': [at('head'), tool('setBlockType', 'p')],
  'a quotation': [at('line'), tool('setBlockType', 'blockquote')],
  'a quotation of several': [chosen('line', 'next'), tool('setBlockType', 'blockquote')],
  code: [chosen('line', 'next'), tool('setBlockType', 'pre')],
  'a list of code': [at('line'), tool('setBlockType', 'pre'), tool('insertUnorderedList')],
  'a list of code, parted': [
    at('line'),
    tool('setBlockType', 'pre'),
    tool('insertUnorderedList'),
    at('line', 5),
    key('Enter'),
  ],
  'a typed heading': [at('line'), ...type('\n## Milk\nSugar')],
  'a typed quotation': [at('line'), ...type('\n> Milk\nSugar')],
  bold: [chosen('line'), tool('bold')],
  'bold no more': [chosen('next'), tool('bold')],
  'no formats': [chosen('next'), tool('removeFormat')],
  'a colour': [chosen('line', 'next'), tool('foreColor', '#cc0000')],
  'a size': [chosen('line', 'next'), tool('fontSize', '20px')],
  centred: [chosen('line', 'next'), tool('justifyCenter')],
  capitals: [chosen('line', 'next'), tool('docChangeCase', 'upper')],
  'all in bold': [chosen('head', 'last'), tool('bold')],
  'all centred': [chosen('head', 'last'), tool('justifyCenter')],
  'a link': [chosen('line'), tool('insertLink', 'https://example.org/')],
  'a link around a mark': [chosen('next'), tool('insertLink', 'https://example.org/')],
  'a rule': [at('line'), tool('insertHorizontalRule')],
  'a table': [at('line'), tool('insertTable', '2x2')],
  'a row': [at('c1'), tool('insertRowBelow', undefined, 'c1')],
  'a row above': [at('c1'), tool('insertRowAbove', undefined, 'c1')],
  'a column': [at('c1'), tool('insertColumnRight', undefined, 'c1')],
  'a row less': [at('c1'), tool('deleteRow', undefined, 'c1')],
  'a column less': [at('c1'), tool('deleteColumn', undefined, 'c1')],
  'no table': [at('c1'), tool('deleteTable', undefined, 'c1')],
  'a picture': [at('line'), tool('insertImage', PICTURE)],
  'a button': [at('line'), tool('insertButton')],
  'an equation': [at('line'), tool('insertEquation', { display: 'inline', tex: 'x^2' })],
  'an equation of its own': [at('line'), tool('insertEquation', { display: 'block', tex: 'x^2' })],
  'words replaced': [
    (anna) => anna.tell('find:highlight', { query: 'it' }),
    (anna) => anna.tell('find:replaceAll', { replacement: 'them' }),
    at('next'),
  ],
  'pasted words': [at('line'), paste(' and cups')],
  'pasted paragraphs': [at('line', 4), paste('<p>One</p><p>Two</p><p>Three</p>', 'One\nTwo\nThree')],
  'a pasted list': [at('line'), paste('<ul><li>One</li><li>Two</li></ul>', 'One\nTwo')],
  'pasted over several': [chosen('line', 'one'), paste('<p>One</p><p>Two</p>', 'One\nTwo')],
  'a line parted': [at('line', 5), key('Enter')],
  'a line parted before a word': [at('line', 9), key('Enter')],
  'a line parted within bold': [at('next', 9), key('Enter')],
  'a line joined': [at('next', 0), key('Backspace')],
  'a point joined': [at('one', 0), key('Backspace')],
  'a point joined to one': [at('two', 0), key('Backspace')],
  'several lines deleted': [chosen('line', 'two'), key('Backspace')],
  'a line deleted': [tool('deleteSingleElement', `[${id('line')}]`), at('next')],
  'a list deleted': [tool('deleteSingleElement', `[${id('list')}]`), at('next')],
  'a line twice': [tool('duplicateElement', `[${id('line')}]`), at('next')],
  'a line dragged': [drag('line', 'last'), at('next')],
  'a list dragged': [drag('list', 'line', false), at('next')],
};
const DOC: Record<string, Step[]> = {
  'several lines written over': [chosen('line', 'two'), ...type('Gone')],
  'a footnote': [at('line'), tool('insertFootnote')],
  contents: [at('head'), tool('insertContents')],
  'a caption': [at('last'), tool('insertCaption', undefined, 'fig')],
  'a bookmark': [chosen('line'), tool('insertBookmark', 'Pot')],
  columns: [chosen('line', 'next'), tool('docColumns', '2')],
  'a new page': [at('line'), tool('insertBreak', 'page')],
  'a border': [at('line'), tool('docBorder', { sides: 'box' })],
  'a first line set in': [at('line'), tool('setFirstLineIndent', 'first')],
  'another first number': [at('line'), tool('insertOrderedList'), tool('docRestartNumbering', '7')],
  'a suggestion': [
    tool('docSuggesting', { on: true, by: 'Ann' }),
    at('line'),
    ...type(' Now'),
    tool('docSuggesting', { on: false, by: '' }),
  ],
  'a theme': [tool('docTheme', 'forest'), at('next')],
  'a watermark': [tool('docWatermark', 'Draft'), at('next')],
  'page numbers': [tool('docPageNumbers', { align: 'right' }), at('next')],
  'another tab': [
    (anna) => anna.tell('rail:op', { rail: 'tabs', kind: 'add', index: 0, value: { title: 'T2' } }),
  ],
};
const DECK: Record<string, Step[]> = {
  'a numbered list': [at('line'), tool('insertOrderedList')],
  'a typed list': [at('line'), ...type('\n- Milk\nSugar')],
  'a heading': [at('line'), tool('setBlockType', 'h3')],
  bold: [chosen('line'), tool('bold')],
  'pasted paragraphs': [at('line', 4), paste('<p>One</p><p>Two</p>', 'One\nTwo')],
  'a line parted': [at('line', 5), key('Enter')],
  'a box': [tool('insertTextBox')],
  'a shape': [tool('insertShape', 'ellipse')],
  'a picture': [tool('insertImage', PICTURE)],
  'a table': [tool('insertTable', '2x2')],
  'another slide': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'add', index: 0 })],
  'a slide twice': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'duplicate', index: 0 })],
  'a slide moved': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'move', index: 0, value: 1 })],
  'a slide less': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'delete', index: 1 })],
  'a box twice': [tool('duplicateElement', `[${id('box')}]`)],
};
const SHEET: Record<string, Step[]> = {
  'a value': [(anna) => anna.fillIn(anna.cellAt(0, 0), '12')],
  'a formula': [(anna) => anna.fillIn(anna.cellAt(4, 0), '=SUM(A1:A3)')],
  'a value below': [(anna) => anna.fillIn(anna.cellAt(5, 4), 'far')],
  'a row': [(anna) => anna.pressCell(anna.cellAt(1, 1)), tool('insertRowBelow', undefined, 'c11')],
  'a column': [(anna) => anna.pressCell(anna.cellAt(1, 1)), tool('insertColumnRight', undefined, 'c11')],
  'a row less': [(anna) => anna.pressCell(anna.cellAt(1, 1)), tool('deleteRow', undefined, 'c11')],
  'a fill': [(anna) => anna.pressCell(anna.cellAt(1, 1)), tool('cellFill', 'red')],
  sorted: [(anna) => anna.pressCell(anna.cellAt(1, 1)), tool('gridSort', 'desc')],
};
const CASES = Object.entries({ doc: { ...TEXT, ...DOC }, web: TEXT, deck: DECK, sheet: SHEET }).flatMap(
  ([kind, cases]) => Object.entries(cases).map(([name, steps]) => [kind as Kind, name, steps] as const),
);

/** Without ids and times, which are others each time, line breaks between elements, and how bold is spelled. */
const readable = (html: string) =>
  html
    .replace(
      / data-lumivex-ele-id="[^"]*"| data-lxp-[^ >]*| data-lx-suggestion-at="[^"]*"|(?<="#?)[rn][\da-z]{8,}(?=")/g,
      '',
    )
    .replace(/(?<=>)\s*\n\s*|\s*\n\s*(?=<)/g, '')
    .replace(/(?<=<\/?)strong\b/g, 'b')
    .split(/<body[^>]*>/)[1]!;

/** The file after the steps, after they are taken back, and after they are made again. */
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
  await openFor([anna], story, 1, html);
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

/** Whose these marks are, nobody can say: the line has them twice, or stands in one. */
const MAKES_MARKS = ['a line twice', 'a bookmark'];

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
  async (kind, _, __, steps, script) => {
    const [plain, scripted] = [await play(kind, steps, ''), await play(kind, steps, script)];
    expect(new Set(plain).size, 'it was played').toBeGreaterThan(1);
    expect(scripted).toEqual(plain);
  },
  60_000,
);
