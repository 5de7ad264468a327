/*
 * Lays out small slides in a real document and checks the way of offered boxes from free room to
 * the page. Geometry finds the area below the caret's box, `boxContext` turns the slide and the
 * deck's patterns into text for the writer, and the reply is parsed, built into ghost boxes,
 * shown, and then taken or cleared. Places are percentages of the slide, so the expected numbers
 * rest on real layout at 800 by 450 pixels. The tests share one document, which is refilled for
 * each case.
 */
import { beforeEach, expect, test } from 'vitest';
import { boxKeyHint } from '../ghost/key-hints.ts';
import { boxContext } from './box-context.ts';
import { oneLook, parseBoxes } from './boxes-reply.ts';
import { blockBoxPlace, clearAreaBelow, freeAreaOn, isTitleBox, roomBelow } from './geometry.ts';
import { acceptGhostBoxes, clearGhostBoxes, ghostBoxes, showBoxHint, showGhostBoxes } from './ghost-boxes.ts';

/**
 * `place` is left, top, width and height in percent of the slide; `more` takes further attributes
 * as raw markup.
 */
const box = (id: string, place: number[], inside = '<p>x</p>', more = '') => {
  const [left, top, width, height] = place;
  return `<div id="${id}" data-lumivex-box ${more} style="position:absolute;left:${left}%;top:${top}%;width:${width}%;height:${height}%">${inside}</div>`;
};
const slide = (...boxes: string[]) =>
  `<section data-lumivex-slide style="position:relative;width:800px;height:450px">${boxes.join('')}</section>`;
const at = (id: string) => document.getElementById(id)!;
/**
 * Replaces the whole body, so elements from an earlier call are detached, and returns the first
 * slide, which is the one with the caret in these tests.
 */
const show = (...slides: string[]) => {
  document.body.innerHTML = `<main data-lumivex-presentation>${slides.join('')}</main>`;
  return document.querySelector<HTMLElement>('[data-lumivex-slide]')!;
};

beforeEach(() => {
  document.body.innerHTML = '';
});

const TITLE = box('t', [10, 8, 80, 12], '<h2>Tides</h2>');

// The title ends at 8 + 12 = 20, and the area starts 2 below it and runs to 95, hence 73 high.
// With a box at 60 it stops at 58, hence 36. A box at 30 would leave only 22 to 28, which counts
// as no room.
test.each<[string, string[], unknown]>([
  ['all below a title', [TITLE], { x: 10, y: 22, w: 85, h: 73 }],
  ['as far as the next box', [TITLE, box('a', [20, 60, 30, 20])], { x: 10, y: 22, w: 85, h: 36 }],
  ['nothing when it stands too near', [TITLE, box('a', [20, 30, 30, 20])], null],
  ['nothing beside a box that reaches down', [TITLE, box('a', [60, 10, 30, 40])], null],
])('there is room: %s', (_name, boxes, area) =>
  expect(clearAreaBelow(show(slide(...boxes)), at('t'))).toEqual(area),
);

test('what is put below the words of a box that reaches to the foot of the slide covers none of them', () => {
  const lines = (count: number) =>
    `<ul style="margin:0">${'<li style="line-height:30px">x</li>'.repeat(count)}</ul>`;
  const placeBelow = (count: number) =>
    blockBoxPlace(show(slide(TITLE, box('a', [10, 26, 80, 66], lines(count)))), at('a'));
  // The words end at 26 % and 4 lines of 30 px.
  const { y, h } = placeBelow(4);
  // Four lines are 120 of 450 pixels, about 26.7 %, so the words end near 52.7 %. The box itself
  // reaches down to 92 %, so a place measured from its edge would fail here.
  expect(y).toBeGreaterThan(50);
  expect(y).toBeLessThan(56);
  expect(y + h).toBe(95);
});

test('boxes grow as far as the next one, and new ones find a place', () => {
  const one = show(slide(TITLE, box('a', [10, 30, 80, 20]), box('b', [10, 70, 80, 20])));
  // Box `b` starts at 70, and a gap of 2 is kept before it.
  expect(roomBelow(one, at('a'))).toBe(68);
  expect([isTitleBox(at('t')), isTitleBox(at('a'))]).toEqual([true, false]);
  expect(freeAreaOn(one)).toBeNull();
  expect(freeAreaOn(show(slide(box('a', [0, 0, 45, 100]))))).toEqual({ x: 50, y: 5, w: 45, h: 90 });
  expect(blockBoxPlace(show(slide(TITLE)), at('t')).y).toBe(22);
});

const CARD = '<h3>Spring</h3><p>High</p><ul><li>one</li><li>two</li></ul>';
/**
 * The first slide holds only the title with the caret, so every pattern must come from the second.
 * `c` and `d` have the same class and structure and count once, which makes `u`, `c` and `n` the
 * patterns p1, p2 and p3.
 */
const DECK = [
  slide(TITLE),
  slide(
    box('u', [10, 8, 80, 12], '<h2>Before</h2>'),
    box('c', [10, 30, 25, 40], CARD, 'class="card" data-lx-group="g1" data-lumivex-ele-id="e1"'),
    box('d', [40, 30, 25, 40], CARD, 'class="card"'),
    box('n', [70, 30, 25, 40], '<p>plain</p>', 'class="note"'),
  ),
];

test('the writer is told what stands there and what boxes of the deck look like', () => {
  show(...DECK);
  // Starts from the heading inside the box, as a caret would; the box and slide are found from
  // there upwards.
  const { ask } = boxContext(at('t').querySelector('h2')!)!;
  expect(ask.refs).toEqual(['p1', 'p2', 'p3']);
  expect(ask.slide).toBe('b1 (10,8 80×12) h2: Tides⟨CURSOR⟩\nempty area: (10,22 85×73)');
  expect(ask.patterns).toContain(
    'p2: h3+p+list .card (25×40) — 2 lines: "Spring" | "High" | - one bullet per line, like "one"',
  );
});

test('what is offered looks like the deck, and is the page’s own only when it is taken', () => {
  const [first] = [show(...DECK)];
  const context = boxContext(at('t'))!;
  // Holds talk before the first marker, which is dropped, and five boxes, of which four are made.
  // The first has one bullet more than its pattern and the second has no list, so the list must
  // both grow and vanish.
  const reply = `talk\n=== BOX like=p2 ===\n### Neap\nLow\n- a\n- b\n- c\n=== BOX like=p2 ===\n### Storm\nHigher${'\n=== BOX like=p2 ===\nx'.repeat(3)}`;
  const made = ghostBoxes(context, reply, () => null);
  expect(made).toHaveLength(4);
  expect(made[0]!.innerHTML).toBe('<h3>Neap</h3><p>Low</p><ul><li>a</li><li>b</li><li>c</li></ul>');
  expect(made[1]!.innerHTML).toBe('<h3>Storm</h3><p>Higher</p>');
  expect(made[0]!.className).toBe('card');
  // The pattern's `id`, group and element id must not be carried over, or two elements would claim
  // the same identity.
  expect(made[0]!.getAttributeNames().sort()).toEqual([
    'class',
    'data-lumivex-box',
    'data-lx-fit-group',
    'style',
  ]);
  expect(new Set(made.map((el) => el.getAttribute('data-lx-fit-group'))).size).toBe(1);
  showGhostBoxes(context, made);
  expect(first!.querySelectorAll('[data-veskarune-overlay]')).toHaveLength(4);
  const taken = acceptGhostBoxes(document);
  expect(taken).toHaveLength(4);
  expect(taken[0]!.outerHTML).not.toMatch(/opacity|overlay|aria-hidden/);
  // `zz` names no pattern, so this also covers a box without a model to copy; it gives the
  // clearing below something to remove.
  showGhostBoxes(
    context,
    ghostBoxes(context, '=== BOX like=zz ===\n::: quiz On tides', () => null),
  );
  clearGhostBoxes(document);
  expect(document.querySelector('[data-veskarune-overlay]')).toBeNull();
});

test('boxes side by side take one look', () => {
  show(...DECK);
  const { patterns } = boxContext(at('t'))!;
  const reply = parseBoxes('=== BOX like=p2 ===\na\n=== BOX like=p3 ===\nb\n=== BOX like=p2 ===\nc');
  // p2 and p3 share no class, so they are no family and the more used one wins, two to one.
  expect(oneLook(reply, patterns).map(({ like }) => like)).toEqual(['p2', 'p2', 'p2']);
});

test('the key that takes a box looks like a key, also where nothing was offered before', () => {
  showBoxHint(show(slide(TITLE)), at('t'), boxKeyHint('toolDialogs.autocomplete.tabToAdd'));
  // Reads the computed style, because the class name alone would not prove that the rules for keys
  // are in the page.
  expect(getComputedStyle(document.querySelector('.ac-k')!).borderStyle).toBe('solid');
});
