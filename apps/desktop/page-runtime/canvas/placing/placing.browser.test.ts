/*
 * Runs the placing code against a real slide in a browser, because its answers depend on computed
 * styles and laid-out rectangles. Before each test a new frame is opened with one empty slide.
 * Most tests put a box in it, call a placing function directly and compare the written style
 * attribute or the measured numbers; no pointer gestures are played. Guides are looked up in the
 * whole document and are torn down after each test.
 */
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { provideLayout } from '../start-canvas.ts';
import { drawSnapGuides, showCanvasGuides, teardownSnapGuides } from './guides.ts';
import { commitAbsoluteMove, composeTranslate, readInlineTransform } from './move.ts';
import { readRotationDeg, rotatedBoxGeometry, writeRotationDeg } from './rotation.ts';
import { collectSnapCandidates } from './snap-candidates.ts';

/**
 * At 1000 by 500, one percent is 10px across and 5px down, so a move by 10 both ways adds 1.000%
 * to left and 2.000% to top.
 */
const SLIDE = `<style>section{position:relative;width:1000px;height:500px} section>*{position:absolute;box-sizing:border-box}</style>
  <main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas></section></main>`;

beforeAll(provideLayout);

let frame: TestFrame;
beforeEach(() => {
  frame = openFrame(SLIDE);
  // Rectangles are compared in viewport pixels, and the default margin of the body would shift
  // them.
  document.body.style.margin = '0';
});
afterEach(teardownSnapGuides);

const place = (style: string, tag = 'div') => {
  frame.at('section').innerHTML = `<${tag} data-lumivex-box style="${style}"></${tag}>`;
  return frame.at('[data-lumivex-box]');
};

// Past the edge, 800px plus 400 would be 1200, but a box 100px wide stops at 900, hence 90.000%.
// Held at both sides, left at 150px with right still at 100 would squeeze the box to 750px, so its
// width of 80% is written along with left.
test.each([
  [
    'percent and pixels',
    'left:6%; top:20px;width:10%;height:10%',
    10,
    10,
    'left:7.000%; top:30px;width:10%;height:10%',
  ],
  ['nothing written', 'width:10%;height:10%', 10, 10, 'width:10%;height:10%;left:1.000%;top:2.000%'],
  ['sideways only', 'left:6%;top:28%;width:10%;height:10%', 10, 0, 'left:7.000%;top:28%;width:10%;height:10%'],
  [
    'a margin',
    'left:10%;top:0;margin:20px;width:10%;height:10%',
    10,
    0,
    'left:11.000%;top:0;margin:20px;width:10%;height:10%',
  ],
  ['past the edge', 'left:80%;top:0;width:10%;height:10%', 400, 0, 'left:90.000%;top:0;width:10%;height:10%'],
  [
    'wider than the slide',
    'left:-5%;top:0;width:110%;height:10%',
    9,
    0,
    'left:0.000%;top:0;width:110%;height:10%',
  ],
  ['at the edge already', 'left:90%;top:0;width:10%;height:10%', 9, 0, 'left:90%;top:0;width:10%;height:10%'],
  [
    'centred by its transform',
    'left:50%;top:0;width:60%;height:10%;transform:translate(-50%,0)',
    100,
    0,
    'left:60.000%;top:0;width:60%;height:10%;transform:translate(-50%,0)',
  ],
  [
    'held at both sides',
    'left:10%;right:10%;top:0;height:10%',
    50,
    0,
    'left:15.000%;right:10%;top:0;height:10%;width:80.000%',
  ],
])('a move writes only what it changes: %s', (_, style, dx, dy, after) => {
  const box = place(style);
  const steps = commitAbsoluteMove(box, { dx, dy }, readInlineTransform(box));
  expect(box.getAttribute('style')).toBe(after);
  // Steps come back exactly when the attribute differs, so a move with no room left gives nothing
  // to undo.
  expect(steps.length > 0).toBe(after !== style);
});

test('a move ends what a drag has shown, also when the box comes back to its place', () => {
  const box = place('left:6%;top:0;width:10%;height:10%;transform:translate(0.001px, 0px)');
  // The last argument is the transform from before the drag, here none, so the shown translate
  // goes while left stays as written.
  expect(commitAbsoluteMove(box, { dx: 0.001, dy: 0 }, '')).toEqual([]);
  expect(box.getAttribute('style')).toBe('left:6%;top:0;width:10%;height:10%');
});

test('moving an element twice makes one term of it, and moving it back none', () => {
  expect(composeTranslate('translate(5px, 3px) rotate(3deg)', 10, -3)).toBe(
    'translate(15px, 0px) rotate(3deg)',
  );
  expect(composeTranslate('translate(5px) scale(2)', -5, 0)).toBe('scale(2)');
  expect(composeTranslate('translate(-50%, 0)', 1, 2)).toBe('translate(1px, 2px) translate(-50%, 0)');
});

test('a turn is one term of the transform, from 0 to 360', () => {
  const box = place('transform: translate(3px, 0px)  rotate(10deg)');
  const turned = (deg: number) => {
    writeRotationDeg(box, deg);
    return box.getAttribute('style');
  };
  expect(turned(20)).toBe('transform: translate(3px, 0px) rotate(20deg)');
  expect(readRotationDeg(box)).toBeCloseTo(20);
  expect(turned(-90)).toBe('transform: translate(3px, 0px) rotate(270deg)');
  // 359.97 rounds to 360.0, which folds to 0, and a turn of 0 leaves no rotate term.
  expect(turned(359.97)).toBe('transform: translate(3px, 0px)');
});

test('a turned box is framed as it stands, mirrored or not', () => {
  const box = place('left:100px;top:100px;width:200px;height:100px;transform:rotate(30deg)');
  expect(rotatedBoxGeometry(box)).toMatchObject({ cx: 200, cy: 150 });
  for (const [scale, deg] of [
    ['', 30],
    ['-1 1', -30],
  ] as const) {
    box.style.scale = scale;
    const { w, h, deg: shown, point } = rotatedBoxGeometry(box);
    // At 30 degrees the rectangle is about 223px wide, 200 * cos 30 + 100 * sin 30, yet the size
    // must come back as 200 by 100, mirrored too.
    expect([w, h, shown].map(Math.round)).toEqual([200, 100, deg]);
    expect(point(100, 0).y).toBeCloseTo(150 + 100 * Math.sin((deg * Math.PI) / 180), 3);
  }
});

test('only what stands beside a box on the screen gives it lines', () => {
  frame.at('section').innerHTML =
    '<p id="a" style="left:10px;top:20px;width:30px;height:40px;margin:0"></p><div id="moving"><i>x</i></div><p id="far" style="top:9000px">x</p>';
  // The section holds #moving, the i is held by it and #far lies below the screen, so only #a is
  // left, with two edges and a middle each way.
  const { verticals, horizontals } = collectSnapCandidates(frame.at('#moving'));
  expect(verticals.map(({ value, kind }) => [value, kind])).toEqual([
    [10, 'edge'],
    [40, 'edge'],
    [25, 'center'],
  ]);
  expect(horizontals.map(({ value }) => value)).toEqual([20, 60, 40]);
});

test('the guides of a canvas are drawn over it, and new lines take their place', () => {
  const rects = () =>
    [
      ...document.querySelectorAll('[data-veskarune-overlay="snap-guides"] div:not([data-lx-grid-preview])'),
    ].map((el) => {
      const { left, top, width, height } = el.getBoundingClientRect();
      return [left, top, width, height];
    });
  showCanvasGuides(frame.at('section'), ['siblings']);
  expect(rects()).toEqual([]);
  showCanvasGuides(frame.at('section'), ['container-margins']);
  expect(rects()).toEqual([
    [60, 0, 1, 500],
    [940, 0, 1, 500],
    [0, 30, 1000, 1],
    [0, 470, 1000, 1],
    [0, 0, 1000, 500],
  ]);
  // Zero is a position like any other and must draw a line; only a side that is missing draws
  // none.
  drawSnapGuides({ vertical: 0 });
  expect(rects()).toEqual([[0, 0, 1, innerHeight]]);
  drawSnapGuides({});
  expect(rects()).toEqual([]);
});
