/*
 * Checks how columnRoom shares out a table's width: roomy columns give to a narrow one, everything
 * shrinks once the words need more than the whole table, and columns with pictures or tables hold
 * on to theirs.
 */
import { expect, test } from 'vitest';
import type { DocxCell } from '#shared/exports/docx-model.ts';
import { columnRoom } from './column-room.ts';

const row = (...words: string[]) =>
  words.map((text, from) => ({ from, cell: { runs: [{ text, sizeHalfPt: 20 }], colSpan: 1 } as DocxCell }));

test('a column that is too narrow for its longest word gets room from the others', () => {
  const { sizes, scale } = columnRoom([row('Tonnes', 'a b c')], [700, 3300], 300);
  expect(scale).toBe(1);
  // Tonnes needs 754 twips, 1054 with margins, so the second column drops from 3300 to about 2946.
  expect(sizes[0]).toBeGreaterThan(900);
  // Widths are rounded down one by one, so the sum may fall slightly short of 4000.
  expect(Math.abs(sizes[0]! + sizes[1]! - 4000)).toBeLessThan(3);
  const enough = [2000, 2000];
  expect(columnRoom([row('Tonnes', 'a')], enough, 300)).toEqual({ sizes: enough, scale: 1 });
});

test('a table whose words need more than the page has is written smaller, and stays on the page', () => {
  const figures = Array<string>(11).fill('1234567');
  const { sizes, scale } = columnRoom([row(...figures)], Array<number>(11).fill(851), 300);
  // Each column needs 847 + 300 = 1147, eleven need 12617, and 9361 / 12617 is about 0.74.
  expect(scale).toBeGreaterThan(0.5);
  expect(scale).toBeLessThan(0.9);
  expect(sizes.reduce((all, one) => all + one)).toBeLessThanOrEqual(9361);
  // An address breaks as it did.
  expect(columnRoom([row('x'.repeat(500), 'a')], [8000, 1360], 300).scale).toBe(1);
});

test.each([
  ['pictures', { runs: [{ text: '', imageRef: 'a.png' }] }],
  ['tables', { runs: [], blocks: [{ kind: 'table', rows: [] }] }],
])('a column of %s keeps its width beside long words, and an empty one some room', (_what, held) => {
  const wide = { from: 1, cell: { ...held, colSpan: 1 } as unknown as DocxCell };
  const words = row('Verantwortlichkeiten')[0]!;
  // Needs are 2445, 1500 and, for the column without a cell, 600. That is 4545 against 4000, so
  // each shrinks to 88 percent.
  const { sizes } = columnRoom([[words, wide]], [900, 1500, 1600], 300);
  expect(sizes[1]).toBeGreaterThan(1000);
  expect(sizes[2]).toBeGreaterThan(300);
});
