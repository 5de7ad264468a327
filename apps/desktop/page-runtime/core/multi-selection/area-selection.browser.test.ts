/*
 * Drives the marquee, the lasso and the arrow keys as the shell and a person would: a message to
 * the frame starts a mode, made-up pointer and key events feed its listeners, and the ids of the
 * taken elements are compared as one string. Before each test the same page of boxes at known
 * pixels is opened and scrolled to the top, so that every expected result follows from plain
 * geometry. The later tests open pages of their own or call the helpers for nested elements, text
 * fragments and loops directly.
 */
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { assignIdsToDescendants } from '../identity/element-ids.ts';
import { openFrame, type TestFrame } from '../test-frame.ts';
import { isInsideLoop, leafPrefer, tryExtractTextRange } from './area-hits.ts';
import { PREVIEW_ATTR } from './select-look.ts';
import { installSelectModes } from './select-modes.ts';
import { multiSelectedElements, multiSelectMarquee } from './selected-elements.ts';

/** Everything stands where its place says: "left top width height". */
const box = (place: string, inner = '', more = '') => {
  const [left, top, width, height] = place.split(' ');
  return `<div ${more} style="position:absolute;left:${left}px;top:${top}px;width:${width}px;height:${height}px">${inner}</div>`;
};

/**
 * The fixed bar fills part of the gap between "one" (down to 50) and "two" (from 70), so a
 * rectangle from 10 10 to 130 110 encloses it as well, yet it is never among the expected ids.
 * "alone" starts at 400, below the backdrop that ends at 380.
 */
const PAGE = `
  ${box('0 0 500 380', '', 'id="backdrop"')}
  ${box('20 20 100 30', 'one', 'id="one"')}
  ${box('20 70 100 30', 'two', 'id="two"')}
  ${box('300 20 100 30', 'far', 'id="far"')}
  ${box('20 400 200 80', 'alone', 'id="alone"')}
  <nav id="bar" style="position:fixed;left:60px;top:52px;width:40px;height:14px">x</nav>`;

beforeAll(installSelectModes);

let frame: TestFrame;
// The ids must be there before a mode starts, because a click takes only an element that has one.
// The scroll is reset because the points are viewport pixels and one test scrolls the page.
beforeEach(() => {
  frame = openFrame(PAGE);
  assignIdsToDescendants(document.body);
  scrollTo(0, 0);
});
// The exit ends a mode that a failed test may have left running; the style is the page height that
// the scroll test sets.
afterEach(() => {
  frame.hear('multi-select:exit');
  document.body.removeAttribute('style');
});

/**
 * Looked up anew each time, since every mode brings its own layer and removes it at the end.
 */
const layer = () => document.querySelector('[data-veskarune-overlay="select-layer"]')!;
/**
 * A press must be sent to the layer, which alone listens for it, while moves and releases are
 * heard on the window. Without `isPrimary` the mode would ignore all three.
 */
const pointer = (type: string, x: number, y: number, on: EventTarget = window) =>
  on.dispatchEvent(
    new PointerEvent(type, {
      clientX: x,
      clientY: y,
      bubbles: true,
      cancelable: true,
      isPrimary: true,
      pointerId: 1,
    }),
  );
/**
 * Previews are drawn in an animation frame that the move has requested; a callback requested after
 * it runs later, so the marks are there when this resolves.
 */
const nextFrame = () => new Promise((done) => requestAnimationFrame(done));

/** Draws a line through the points, "x y" each. */
function draw(...points: string[]): void {
  const places = points.map((point) => point.split(' ').map(Number) as [number, number]);
  pointer('pointerdown', ...places[0]!, layer());
  for (const place of places.slice(1)) pointer('pointermove', ...place);
  pointer('pointerup', ...places.at(-1)!);
}
const taken = () => multiSelectedElements.map((el) => el.id).join(' ');

// In the third case the rectangle starts at x 120, exactly where "one" ends, and a shared edge is
// not a hit. The click is looked up where the button was released, at 33 33, which lies in "one".
test.each([
  ['over two boxes on a backdrop', ['10 10', '130 110'], 'one two'],
  ['drawn upwards and to the left', ['130 110', '10 10'], 'one two'],
  ['that only touches an edge', ['120 15', '200 60'], 'backdrop'],
  ['inside one element', ['30 410', '60 440'], 'alone'],
  ['of 3 by 3 pixels: a click', ['30 30', '33 33'], 'one'],
])('a rectangle %s', (_, points, expected) => {
  frame.hear('multi-select:enter');
  draw(...points);
  expect(taken()).toBe(expected);
  expect(multiSelectMarquee).toBeNull();
  expect(frame.posted('elements-selected').at(-1)).toHaveLength(expected.split(' ').length);
});

test('a loop takes what it encloses the middle of, and nothing that it only crosses', () => {
  frame.hear('lasso-select:enter');
  // The loop is a block from 40 5 to 110 60 with a strip from 90 to 110 that runs down to 110. The
  // middle of "one", 70 35, is in the block; that of "two", 70 85, is left of the strip that
  // crosses it.
  draw('40 5', '110 5', '110 110', '90 110', '90 60', '40 60', '40 5');
  expect(taken()).toBe('one');
});

test('an empty catch and the Escape key say why the mode ended, and leave nothing on the page', async () => {
  // With the backdrop there, the rectangle from 200 200 to 260 260 would take it and the catch
  // would not be empty.
  document.querySelector('#backdrop')!.remove();
  const before = document.body.innerHTML;
  frame.hear('multi-select:enter');
  draw('200 200', '260 260');
  frame.hear('lasso-select:enter');
  // Drawn step by step instead of with `draw`, because the button has to stay down while the
  // previews are counted and Escape is pressed.
  pointer('pointerdown', 10, 10, layer());
  for (const [x, y] of [
    [130, 10],
    [130, 60],
    [130, 110],
    [70, 110],
    [10, 110],
    [10, 80],
    [10, 40],
    [10, 20],
  ])
    pointer('pointermove', x!, y!);
  await nextFrame();
  expect(document.querySelectorAll(`[${PREVIEW_ATTR}]`)).toHaveLength(2);
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  expect(frame.posted('multi-select:exited')).toEqual([{ reason: 'empty' }, { reason: 'esc' }]);
  expect(document.body.innerHTML).toBe(before);
});

test('a shape stays on the page while that scrolls under it', () => {
  document.body.style.height = '3000px';
  frame.hear('multi-select:enter');
  pointer('pointerdown', 10, 60, layer());
  scrollTo(0, 50);
  // The browser sends its own scroll event only later, so this one lets the mode shift the shape
  // by 50 before the release.
  dispatchEvent(new Event('scroll'));
  pointer('pointerup', 130, 60);
  // From 60 on the page, which is at 10 now, down to 60 in the window.
  expect(taken()).toBe('two');
});

test('by the keys: arrows go from element to element, the space bar takes, Enter finishes', () => {
  frame.hear('multi-select:enter');
  const press = (key: string) =>
    document.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  // In document order the backdrop comes first, so two arrows reach "one" and two more pass "two"
  // and reach "far".
  for (const key of ['ArrowDown', 'ArrowDown', ' ', 'ArrowDown', 'ArrowDown', ' ', 'Enter']) press(key);
  expect(taken()).toBe('one far');
});

test('the shell ends a mode and a selection without hearing of it again', async () => {
  frame.hear('multi-select:enter');
  frame.hear('multi-select:exit');
  expect(layer()).toBeNull();
  frame.hear('multi-select:set', { selectors: ['#one', '#two'] });
  // Counted after the selection was set, so that only a message caused by the exit could raise it.
  const told = frame.channels().length;
  frame.hear('multi-select:exit');
  await Promise.resolve();
  expect(multiSelectedElements).toHaveLength(0);
  expect(frame.channels()).toHaveLength(told);
});

// The candidates have an `id`; what is left of them.
test.each([
  ['a paragraph and its link', '<p id="p">See <a id="a">this</a></p>', 'p'],
  ['a card and its blocks', '<div id="card"><h2 id="h">x</h2><p id="p">y</p></div>', 'h p'],
  ['a row and the rows below it', '<ul id="u"><li id="l">x<ul><li id="m">y</li></ul></li></ul>', 'l'],
  ['a line of buttons in a paragraph', '<p id="p"><button id="b">x</button><a id="a">y</a></p>', 'p'],
  ['a picture in its figure', '<figure id="f"><img id="i" width="9" height="9"></figure>', 'i'],
])('of %s', (_, html, left) => {
  openFrame(html);
  const candidates = [...document.querySelectorAll('[id]')].filter(
    (el) => !el.closest('[data-veskarune-overlay]'),
  );
  assignIdsToDescendants(document.body);
  expect(
    leafPrefer(candidates.filter((el) => !el.matches('style')))
      .map((el) => el.id)
      .join(' '),
  ).toBe(left);
});

test('a rectangle over a part of one text is a fragment, one over all of it is not', () => {
  const { at } = openFrame(
    '<p style="font:20px/30px monospace;margin:0;width:600px;position:absolute;left:0;top:0">alpha beta gamma</p>',
  );
  const letter = at('p').firstChild!;
  const range = document.createRange();
  // Characters 6 up to 10 of "alpha beta gamma" are "beta"; their box serves as the drawn
  // rectangle.
  range.setStart(letter, 6);
  range.setEnd(letter, 10);
  const { left, right, top, bottom } = range.getBoundingClientRect();
  expect(tryExtractTextRange({ left, right, top, bottom }, at('p'))?.text).toBe('beta');
  expect(tryExtractTextRange(at('p').getBoundingClientRect(), at('p'))).toBeNull();
});

test('a point is inside a loop by the number of lines that a ray from it crosses', () => {
  // Two legs, from 0 to 10 and from 20 to 30, are joined at the top. From 15 20, in the gap, a ray
  // to the right crosses the lines at 20 and 30: an even number, so outside. From 5 20 it crosses
  // three.
  const horseshoe = ['0 0', '30 0', '30 30', '20 30', '20 10', '10 10', '10 30', '0 30'].map((point) => {
    const [x, y] = point.split(' ').map(Number);
    return { x: x!, y: y! };
  });
  expect([
    isInsideLoop(horseshoe, 5, 20),
    isInsideLoop(horseshoe, 15, 20),
    isInsideLoop(horseshoe, 25, 20),
  ]).toEqual([true, false, true]);
});

test('everything that was taken has an id', () => {
  frame.hear('multi-select:enter');
  draw('10 10', '130 110');
  expect(multiSelectedElements.every(elementIdOf)).toBe(true);
});
