/*
 * Checks how boxes are sorted into bands, how an arrangement is told from those, and how rows and
 * grids become table columns. The boxes are plain numbers, so no page has to be laid out. Most
 * tests pin single rules with exact results; the last feeds generated rows to `planGrid` and
 * checks only what must hold for each plan. Bands are lists of indices, and their order is part of
 * what is expected.
 */
import { expect, test } from 'vitest';
import { bandsOf, classifyArrangement } from './bands.ts';
import type { Box } from './box.ts';
import { planGrid } from './grid-plan.ts';
import { columnWidthPercents, rowFitsAsTable } from './row-fit.ts';

const box = (x: number, y: number, w = 100, h = 50): Box => ({ x, y, w, h });
const widths = (...all: number[]) => all.map((w) => box(0, 0, w));

// One bad band is enough for an overlap: at 90 the second box lies 10 pixels inside the first,
// more than the tolerance of 2, while at 99 it is let pass.
test.each<[what: string, boxes: Box[], expected: object]>([
  ['nothing', [], { kind: 'stack', order: [] }],
  ['one', [box(0, 0)], { kind: 'stack', order: [0] }],
  ['below each other', [box(0, 60), box(0, 0)], { kind: 'stack', order: [1, 0] }],
  ['a row, listed from the right', [box(220, 0), box(110, 0), box(0, 0)], { kind: 'row', order: [2, 1, 0] }],
  [
    'a grid',
    [box(0, 0), box(110, 0), box(0, 60), box(110, 60)],
    {
      kind: 'grid',
      rows: [
        [0, 1],
        [2, 3],
      ],
    },
  ],
  ['a touch of overlap', [box(0, 0), box(99, 0)], { kind: 'row', order: [0, 1] }],
  ['one over the other', [box(0, 0), box(90, 10), box(0, 200), box(110, 200)], { kind: 'overlap' }],
])('arrangement: %s', (_, boxes, expected) => {
  expect(classifyArrangement(boxes)).toEqual(expected);
});

test('a band reaches down as far as its lowest member', () => {
  // The third box starts at 130, below the first one's end at 50 but above the second one's at
  // 140, so it still joins.
  expect(bandsOf([box(0, 0, 100, 50), box(110, 40, 100, 100), box(220, 130)])).toEqual([[0, 1, 2]]);
  // 50 less the tolerance is 48, and a box that starts exactly there opens a new band.
  expect(bandsOf([box(0, 0, 100, 50), box(110, 48)])).toEqual([[0], [1]]);
});

// The last two fail on one limit each: seven is more than 6 columns, and 4 / 5 inches is less than
// the 1 inch a cell needs.
test.each<[what: string, boxes: Box[], container: number, contentWidthIn: number, fits: boolean]>([
  ['two halves', [box(0, 0, 300), box(310, 0, 300)], 610, 6.5, true],
  ['a corner of the container', [box(0, 0), box(110, 0)], 610, 6.5, false],
  ['an unknown container', [box(0, 0), box(110, 0)], 0, 6.5, true],
  ['seven', Array.from({ length: 7 }, (_, at) => box(at * 100, 0, 90)), 700, 20, false],
  ['too many for a small sheet', Array.from({ length: 5 }, (_, at) => box(at * 100, 0, 90)), 500, 4, false],
])('table row: %s', (_, boxes, container, contentWidthIn, fits) => {
  const band = boxes.map((_, at) => at);
  expect(rowFitsAsTable(boxes, band, container, { contentWidthIn })).toBe(fits);
  expect(rowFitsAsTable(boxes, band.reverse(), container, { contentWidthIn })).toBe(fits);
});

// Rounding and the least share of 5 leave a drift, which the last column takes unless that pushes
// it below 5. Of 5, 5, 99.7 and 5 the drift is -14.7, so the largest becomes 85.
test.each([
  [widths(10, 10, 10), [33.3, 33.3, 33.4]],
  [widths(1, 100), [5, 95]],
  [widths(1, 1, 1000, 1), [5, 5, 85, 5]],
  [widths(0, 0), [50, 50]],
])('column widths %#', (boxes, expected) => {
  const shares = columnWidthPercents(
    boxes,
    boxes.map((_, at) => at),
  );
  expect(shares).toEqual(expected);
});

// Columns begin at 0, 110 and 220. The box that is 210 wide ends just before the third, so it
// spans two and gets 33.3 + 33.3 percent.
test('what begins at the same place stands in the same column, and a short row is filled up', () => {
  const boxes = [
    ...[box(0, 0), box(110, 0), box(220, 0)],
    ...[box(0, 60), box(110, 60)],
    ...[box(0, 120, 210), box(220, 120)],
  ];
  const { rows } = planGrid(
    boxes,
    [
      [0, 1, 2],
      [3, 4],
      [5, 6],
    ],
    box(0, 0, 320, 170),
  );
  expect(rows.map((row) => row.map(({ index, colSpan }) => [index, colSpan]))).toEqual([
    [
      [0, 1],
      [1, 1],
      [2, 1],
    ],
    [
      [3, 1],
      [4, 1],
      [undefined, 1],
    ],
    [
      [5, 2],
      [6, 1],
    ],
  ]);
  expect(rows.map((row) => row.map(({ widthPct }) => widthPct))).toEqual([
    [33.3, 33.3, 33.4],
    [33.3, 33.3, 33.4],
    [66.6, 33.4],
  ]);
});

test('members listed from the right fill the cells from the right', () => {
  const boxes = [box(0, 0, 50), box(60, 0, 150)];
  const { rows } = planGrid(boxes, [[1, 0]], box(0, 0, 210));
  expect(rows).toEqual([
    [
      { index: 1, colSpan: 1, widthPct: 75 },
      { index: 0, colSpan: 1, widthPct: 25 },
    ],
  ]);
});

test('any arrangement gives each member one cell, and every row as many columns', () => {
  // A fixed seed makes the same boxes in each run.
  let seed = 7;
  const next = (most: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % most;
  };
  for (let round = 0; round < 300; round++) {
    const boxes: Box[] = [];
    const bands = Array.from({ length: 1 + next(4) }, (_, row) => {
      let x = next(40);
      return Array.from({ length: 2 + next(5) }, () => {
        const w = 5 + next(200);
        boxes.push(box(x, row * 60, w));
        x += w + next(30);
        return boxes.length - 1;
      });
    });
    const { rows } = planGrid(boxes, bands, box(0, 0, 1200, 400));
    const counts = rows.map((row) => row.reduce((sum, { colSpan }) => sum + colSpan, 0));
    expect(new Set(counts).size, `round ${round}`).toBe(1);
    // Spacers have no index and drop out here; `??` keeps the index 0.
    expect(
      rows.map((row) => row.flatMap(({ index }) => index ?? [])),
      `round ${round}`,
    ).toEqual(bands);
    for (const row of rows) {
      expect(Math.min(...row.map(({ widthPct, colSpan }) => Math.min(widthPct, colSpan)))).toBeGreaterThan(0);
    }
  }
});
