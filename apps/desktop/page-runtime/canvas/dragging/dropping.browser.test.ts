/*
 * Checks, on small pages laid out by a real browser, where a dragged element would land, which
 * element a press really moves, and what a running drag does to selection and pointer. Most tests
 * open a page, ask one function about fixed points and turn the answer into a short text to
 * compare. The points rely on the body width, font and line height set before each test, and on
 * the margins that the shared style removes. The others play whole drags through move and then
 * commit or cancel.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { setDocShellOn } from '../../core/frame/frame-state.ts';
import { openFrame } from '../../core/test-frame.ts';
import { provideLayout } from '../start-canvas.ts';
import { createBoxDrag } from './box-drag.ts';
import { getTextDropCaret } from './drop-caret.ts';
import { findDropTarget, isDragTwin } from './drop-target.ts';
import { docDragUnit } from './flow-drag.ts';
import { caretOutOfObject } from './object-caret.ts';
import { coordinateContainerUnderPoint } from './other-container.ts';
import { installPressThrough } from './press-through.ts';

beforeAll(() => {
  provideLayout();
  installPressThrough();
  document.head.insertAdjacentHTML('beforeend', STYLE);
});
// The points in the tests are worked out from these numbers. Lines are 30 px high, so y = 40 is in
// the second one; in a monospace font of 20 px a letter is about 12 px wide, so x = 25 is nearest
// to the gap behind the second letter.
beforeEach(() => {
  document.body.style.cssText = 'margin:0;width:400px;font:20px/30px monospace';
});

/**
 * Without margins blocks stack with no space between them: a first paragraph of one line spans y 0
 * to 30, the next 30 to 60.
 */
const STYLE =
  '<style>p,h1,ul,figure,div,section{margin:0;padding:0} img{display:block} li{display:block}</style>';
const open = (html: string) => openFrame(html).at;
const named = (el: Element | null | undefined) => (el?.id ? `#${el.id}` : (el?.localName ?? 'nothing'));

/** Lines are 30 px high; "#x" is what is dragged. */
const IN_DOCUMENT = `<article data-lx-visual="doc@v1"><section data-lx-doc-tab id="tab"><p id="a">aaaa</p><p id="b">bbbb</p>`;

// Each row holds a name, a page, the pointer's x and y, and the expected answer. In the first row
// #b spans y 30 to 60 with its middle at 45, so a pointer at y = 40 gives the place before it,
// even at x = 390, far to the right of its words.
test.each<[string, string, number, number, string]>([
  [
    'a block of a document goes between blocks, even beside a column',
    `${IN_DOCUMENT}<figure id="x"></figure></section></article>`,
    390,
    40,
    'before #b in #tab y',
  ],
  [
    'in columns it goes between the blocks there',
    `${IN_DOCUMENT}<div id="two" data-lx-doc-columns="2"><p id="c">c</p><p id="d">d</p><figure id="x"></figure></div></section></article>`,
    5,
    80,
    'after #c in #two y',
  ],
  [
    'a picture goes between letters',
    `${IN_DOCUMENT}<p id="c"><img id="x"></p></section></article>`,
    25,
    40,
    'at 2 of "bbbb"',
  ],
  [
    'beside the words it goes between lines',
    `<p id="a">aaaa</p><p><img id="x"></p>`,
    200,
    20,
    'after #a in body y',
  ],
  [
    'an item goes beside another one, not into it',
    '<ul id="list"><li id="a">one</li><li id="x">two</li></ul>',
    5,
    5,
    'before #a in #list y',
  ],
  [
    'a card goes beside a card that looks like it',
    '<section id="all"><div class="big card" id="a">one</div><div class="card  big" id="x">two</div></section>',
    5,
    5,
    'before #a in #all y',
  ],
  [
    'anything else goes into a container',
    '<section id="all"><div id="a"><p id="b">one</p></div></section><p id="x"></p>',
    5,
    20,
    'after #b in #a y',
  ],
  [
    'but never into a line, whatever stands there',
    '<div id="a"><p id="b"><img width="50" height="30"></p></div><h1 id="x"></h1>',
    5,
    5,
    'before #b in #a y',
  ],
  ['into an empty one', '<div id="a" style="height:60px"></div><p id="x"></p>', 5, 20, 'in #a'],
  [
    'hidden parts of the page are nowhere',
    '<script></script><p id="a">one</p><p id="x"></p>',
    0,
    0,
    'before #a in body y',
  ],
  ['a page may hold nothing else', '<p id="x"></p>', 5, 300, 'in body'],
])('%s', (_, html, x, y, expected) => {
  const at = open(html);
  const { caret, target, parent, insertBefore, axis } = findDropTarget(x, y, at('#x'), null);
  // Three forms of answer: an offset in a text, "in" when target and parent are the same because
  // the parent has no block to stand beside, or a side of a neighbour with the axis.
  const told = caret
    ? `at ${caret.offset} of "${caret.node.data}"`
    : target === parent
      ? `in ${named(parent)}`
      : `${insertBefore ? 'before' : 'after'} ${named(target)} in ${named(parent)} ${axis}`;
  expect(told).toBe(expected);
});

test('a caret between letters stands where the letters are, and not among the dragged ones', () => {
  const at = open('<p id="a">aaaa</p><p id="b">bbbb</p>');
  const { rect } = getTextDropCaret(25, 15, at('#b'), null)!;
  // A new range starts and ends at the document's beginning. Moving its start behind its end takes
  // the end along, so this is a collapsed range after the second letter, whose box gives the
  // expected x.
  const letter = document.createRange();
  letter.setStart(at('#a').firstChild!, 2);
  expect(rect.left).toBeCloseTo(letter.getBoundingClientRect().left, 0);
  expect(rect.width).toBe(0);
  // The same point as above, but now the words belong to the dragged element itself.
  expect(getTextDropCaret(25, 15, at('#a'), null)).toBeNull();
  // Still at the height of the line, but far to the right of its four letters.
  expect(getTextDropCaret(300, 15, at('#b'), null)).toBeNull();
});

test('only what has a look can look alike', () => {
  const at = open('<div id="a"></div><div id="b"></div><section id="c"></section><section id="d"></section>');
  // Two div elements without a class do not match, since an empty look is no look; sections match
  // by their tag alone.
  expect(isDragTwin(at('#a'), at('#b'))).toBe(false);
  expect(isDragTwin(at('#c'), at('#d'))).toBe(true);
});

// The caret is made visible by a "^" put in where it stands. Figures are 50 px high, so with one
// at the top of the tab y = 60 is below it, and with a line above it y = 0 is in that line.
test.each<[string, string, string, number, string]>([
  [
    'below a picture it goes into the heading there',
    '<figure></figure><h1>x</h1>',
    'figure',
    60,
    '<h1>^x</h1>',
  ],
  ['above it, into the line there', '<p>x</p><figure></figure>', 'figure', 0, '<p>x^</p><figure'],
  ['behind the last one a line is made', '<p>x</p><figure></figure>', 'figure', 99, '</figure><p>^<br></p>'],
  ['beside one it is the same', '<p>x</p><figure></figure>', '#tab', 99, '</figure><p>^<br></p>'],
  [
    'a caption is there to be written in',
    '<figure><figcaption>x</figcaption></figure>',
    'figcaption',
    99,
    '<figcaption>^x',
  ],
  ['and so is a cell', '<figure><table><tr><td>x</td></tr></table></figure>', 'td', 99, '<td>^x'],
  ['and a line', '<figure></figure><p>x</p>', 'p', 99, '<p>^x'],
])('a caret beside an object: %s', (_, html, anchor, y, expected) => {
  const at = open(`<section data-lx-doc-tab id="tab">${html}</section>`);
  // An empty figure would have no height, and no y could be above or below it.
  for (const figure of document.querySelectorAll('figure')) figure.style.height = '50px';
  const range = document.createRange();
  range.setStart(at(anchor), 0);
  const caret = caretOutOfObject(range, y, at('#tab'));
  caret.insertNode(document.createTextNode('^'));
  // The height set above and the tbody that the parser adds are taken out, so that the rows can be
  // written without them.
  expect(at('#tab').innerHTML.replaceAll(' style="height: 50px;"', '').replace('<tbody>', '')).toContain(
    expected,
  );
});

// A picture alone in its figure or line takes that along; a second picture or words beside it
// leave it to move alone, or with its link. The last row presses a paragraph, which is no picture
// and so is its own unit, even in a figure.
test.each([
  ['<figure id="f"><img id="x"><figcaption>a</figcaption></figure>', '#f'],
  ['<figure id="f"><picture><img id="x"></picture></figure>', '#f'],
  ['<figure id="f"><img id="x"><img></figure>', '#x'],
  ['<p id="p"><img id="x"></p>', '#p'],
  ['<p id="p">a <img id="x"></p>', '#x'],
  ['<p>a <a id="a"><picture><img id="x"></picture></a></p>', '#a'],
  ['<div data-lx-doc-columns><figure id="f"><p id="x">a</p></figure></div>', '#x'],
])('of %s moves %s', (html, expected) => {
  const at = open(`<section data-lx-doc-tab>${html}</section>`);
  // The flag is module state. While it is off, docDragUnit stops at the picture and its link and
  // looks for no line or figure.
  setDocShellOn(true);
  expect(named(docDragUnit(at('#x')))).toBe(expected);
  setDocShellOn(false);
});

test('words that fill a block of a grid move the block, others move in it', () => {
  const grid = (words: string) =>
    `<main data-lx-visual="fluid@v1" style="display:grid;grid:40px/repeat(4,100px)"><div id="block" style="grid-area:1/1/2/2">${words}</div></main>`;
  // The columns are 100 px wide without a gap, so pulling from x = 5 to 205 is two columns: a
  // block at 1 / 2 comes to 3 / 4. With two paragraphs the block keeps its columns, as only the
  // pressed one moves.
  const pull = (html: string) => {
    const at = open(grid(html));
    const drag = createBoxDrag(at('p'), 5, 5, { clamped: true })!;
    drag.move(205, 5, new MouseEvent('mousemove'));
    drag.commit();
    return at('#block').style.gridColumn;
  };
  expect(pull('<p>Beds</p>')).toBe('3 / 4');
  expect(pull('<p>Beds</p><p>Beans</p>')).toBe('1 / 2');
});

test('the smallest board under the pointer takes a box, a closed drawing and the way to it none', () => {
  const board = (id: string, inside: string) =>
    `<div data-lx-visual="fluid@v1" id="${id}" style="padding:10px"><div>a</div>${inside}</div>`;
  const at = open(
    `${board('home', '<div id="x">b</div>')}${board('outer', board('inner', ''))}
    <div data-lx-visual="draw@v1"><div data-lx-draw id="drawing" style="height:50px"><i data-lx-shape></i></div></div>`,
  );
  // The point is 2 px in from the lower left corner. On a board this lies in the 10 px of padding,
  // so #outer is hit there and not #inner.
  const under = (id: string) => {
    const { left, bottom } = at(id).getBoundingClientRect();
    return named(coordinateContainerUnderPoint(left + 2, bottom - 2, at('#x'), at('#home'), null));
  };
  // #home answers nothing because the box already lives there.
  expect(['#home', '#outer', '#inner', '#drawing'].map(under)).toEqual([
    'nothing',
    '#outer',
    '#inner',
    'nothing',
  ]);
});

test('chrome lets the pointer through while words are pressed', async () => {
  const at = open('<section data-lx-doc-tab><p>a</p></section><h1>b</h1><i data-veskarune-overlay="x">c</i>');
  const lets = () => getComputedStyle(at('i')).pointerEvents === 'none';
  // Tells whether the chrome lets the pointer through right after the press. The presses below
  // share one page, so a press that does not count also has to end what an earlier one began; the
  // last leaves it on for the release.
  const press = (selector: string, button = 0) => {
    at(selector).dispatchEvent(new PointerEvent('pointerdown', { button, bubbles: true }));
    return lets();
  };
  expect([press('p'), press('p', 2), press('h1'), press('i'), press('p')]).toEqual([
    true,
    false,
    false,
    false,
    true,
  ]);
  at('p').dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  // The release does not end it at once but a little later, hence the poll.
  expect(lets()).toBe(true);
  await expect.poll(lets).toBe(false);
});

test('words that a slow hand had begun to select are let go as soon as the box moves', async () => {
  const at = open(
    '<section data-lumivex-slide data-lumivex-canvas style="position:relative;width:400px;height:200px"><div data-lumivex-box style="position:absolute;left:10%;top:10%;width:10%;height:10%"></div><p>Words</p></section>',
  );
  // The box spans 40 to 80 across and 20 to 40 down, so the press at 45, 25 is inside it, and the
  // move of 45 and 35 px starts the drag.
  const drag = createBoxDrag(at('[data-lumivex-box]'), 45, 25, { clamped: true })!;
  drag.move(90, 60, new MouseEvent('mousemove'));
  // The event comes some time after the selection changes, so the test listens first and waits for
  // it before it looks.
  const heard = new Promise((resolve) => document.addEventListener('selectionchange', resolve, { once: true }));
  getSelection()!.selectAllChildren(at('p'));
  await heard;
  expect(getSelection()!.isCollapsed).toBe(true);
  expect(getComputedStyle(document.body).userSelect).toBe('none');
  drag.cancel();
  expect(getComputedStyle(document.body).userSelect).toBe('auto');
});
