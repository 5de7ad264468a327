/*
 * Checks in a real browser how grid lines are measured, how the lines of an element are read and
 * rewritten, and how a drag or a rectangle becomes cells. A fresh grid of three columns is opened
 * before each test, and the helper place puts a single element with the style of the case into it.
 * Placements are mostly compared as text in the order c1, c2, r1, r2. The last test then swaps the
 * grid for a slide and sends the same rectangle there.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { layoutContextFor } from '../layout-contexts.ts';
import type { ResizeHandle } from '../placing/resize-box.ts';
import { provideLayout } from '../start-canvas.ts';
import { gridLineOffsets, nearestGridLine } from './grid-lines.ts';
import { applySubCellOffset, gridChannelFor, gridPlacementOps, readGridPlacement } from './grid-placement.ts';
import { applyGridResize } from './grid-resize.ts';
import { writeCoordsFromRect } from './place-at-rectangle.ts';

/** Three columns of 100 px and rows of 50 px, with gaps of 20 px and 10 px. */
const GRID = `<style>
    main { box-sizing: content-box; width: 340px; padding: 7px; display: grid; gap: 10px 20px; grid: auto-flow 50px / 100px 100px 100px }
    main > * { grid-column: var(--dx); grid-row: var(--dy) }
  </style><main data-lx-visual="fluid@v1"></main>`;

beforeAll(provideLayout);

let frame: TestFrame;
beforeEach(() => {
  frame = openFrame(GRID);
  // Rectangles count from the corner of the window. With the usual margin of 8 px the slide in the
  // last test would give 12.200% instead of 13.000%.
  document.body.style.margin = '0';
});

const place = (style: string) => {
  frame.at('main').innerHTML = `<div style="${style}"></div>`;
  return frame.at('main > div');
};
const lines = (el: Element) => Object.values(readGridPlacement(el) ?? {}).join();

test('lines are where tracks end, and go on beyond the last one', () => {
  place('grid-area: 2 / 1');
  const { cols, rows, colPitch } = gridLineOffsets(frame.at('main'));
  expect({ cols, rows, colPitch }).toEqual({ cols: [0, 100, 220, 340], rows: [0, 50, 110], colPitch: 120 });
  expect([-9, 150, 160, 161, 399, 400].map((at) => nearestGridLine(cols, at, colPitch))).toEqual([
    1, 2, 2, 3, 4, 5,
  ]);
  expect(nearestGridLine([0], 500, 0)).toBe(1);
});

test.each([
  ['grid-column:1/3;grid-row:2/4', '1,3,2,4'],
  ['grid-column:2/-1;grid-row:span 2/4', '2,4,2,4'],
  ['grid-column:2/span 2', '2,4,1,2'],
  ['--dx:3/4;--dy:1/2', '3,4,1,2'],
  ['', ''],
])('an element with "%s" stands on the lines %s', (style, expected) => {
  expect(lines(place(style))).toBe(expected);
});

test.each([
  ['grid-column:1/3;color:red;grid-row:1/2', 'grid-column:1 / 3;color:red;grid-row:2 / 3'],
  ['--dx: 1 / 2; --dy: 1 / 2', '--dx: 1/2; --dy: 2/3'],
  ['--mx:1/2;--my:1/2;--dx:1/2;--dy:1/2', '--mx:1/2;--my:1/2;--dx:1/2;--dy:2/3'],
  ['--dx:1/3;grid-row:1/2', '--dx:1/3;grid-row:2 / 3'],
])('"%s" goes a row down where its page reads it, in two steps', (style, expected) => {
  const el = place(style);
  const from = readGridPlacement(el)!;
  const to = { ...from, r1: 2, r2: 3 };
  // One call writes the style and hands back its steps. There are two although only the row moves;
  // in the first case the column is written anew as well, from 1/3 to 1 / 3.
  expect(gridPlacementOps(el, from, to, gridChannelFor(el, from))).toHaveLength(2);
  expect(el.getAttribute('style')).toBe(expected);
  expect(readGridPlacement(el)).toEqual(to);
});

test('a shift from the cells leaves a turn alone', () => {
  const el = place('transform:translate(9px, 0px) rotate(4deg)');
  applySubCellOffset(el, 5, -3);
  expect(el.getAttribute('style')).toBe('transform:translate(5px, -3px) rotate(4deg)');
  applySubCellOffset(el, 0, 0);
  expect(el.getAttribute('style')).toBe('transform:rotate(4deg)');
});

test.each<[ResizeHandle, number, number, string]>([
  ['e', 130, 0, '1,3,1,2'],
  ['e', 900, 0, '1,4,1,2'],
  ['w', 300, 0, '1,2,1,2'],
  ['se', -400, 70, '1,2,1,3'],
  ['n', 0, 300, '1,2,1,2'],
])('its "%s" edge dragged by %i, %i gives it the cells %s', (handle, dx, dy, expected) => {
  const el = place('grid-area:1/1/2/2');
  const start = readGridPlacement(el)!;
  applyGridResize(el, handle, dx, dy, start, gridChannelFor(el, start), frame.at('main'), true);
  expect(lines(el)).toBe(expected);
});

test('a rectangle becomes cells on a grid, as the objects around it write them, and percent on a canvas', () => {
  const rect = { left: 130, top: 10, width: 30, height: 60 };
  const el = place('');
  writeCoordsFromRect(el, rect, layoutContextFor(el)!, { colVar: '--dx', rowVar: null });
  expect(el.getAttribute('style')).toBe('--dx:2/3;grid-row:1 / 2;margin:0');

  frame = openFrame(`<style>section{width:1000px;height:500px}</style><main data-lx-visual="presentation@v1">
    <section data-lumivex-slide data-lumivex-canvas><div></div></section></main>`);
  writeCoordsFromRect(frame.at('section > div'), rect, layoutContextFor(frame.at('section > div'))!);
  expect(frame.at('section > div').getAttribute('style')).toBe(
    'position:absolute;left:13.000%;top:2.000%;width:3.000%;height:12.000%;margin:0',
  );
  expect(frame.at('section').style.position).toBe('relative');
});
