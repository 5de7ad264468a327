/*
 * Checks the line diff and its folding, with each result written as one short string.
 */
import { expect, test } from 'vitest';
import { collapseContext, computeDiff, type DiffLine } from './line-diff.ts';

const SIGNS = { same: ' ', add: '+', remove: '-' };
const written = (lines: DiffLine[]): string =>
  lines.map((one) => (one.type === 'gap' ? `~${one.count}` : SIGNS[one.type] + one.line)).join('|');

// Spaces become line breaks first. In the second row `Y` isn't ahead in the older source, so it is
// added before `X` is removed.
test.each([
  ['A B', 'B A', '-A| B|+A'],
  ['A X B', 'A Y B', ' A|+Y|-X| B'],
  ['', '', ' '],
  ['A', 'A ', ' A|+'],
  ['<p data-lx-editor-x="1">a</p>'.replace(' ', '\t'), '<p>a</p>', ' <p>a</p>'],
])('%j to %j', (older, newer, lines) => {
  const source = (text: string): string => text.replaceAll(' ', '\n');
  expect(written(computeDiff(source(older), source(newer)))).toBe(lines);
});

test('unchanged stretches fold around a change', () => {
  const before = Array.from({ length: 20 }, (_, line) => `${line}`);
  const diff = computeDiff(before.join('\n'), before.toSpliced(10, 1).join('\n'));
  expect(written(collapseContext(diff))).toBe('~7| 7| 8| 9|-10| 11| 12| 13|~6');
  expect(written(collapseContext(computeDiff('a\nb', 'a\nb')))).toBe('~2');
  expect(collapseContext([])).toEqual([]);
});
