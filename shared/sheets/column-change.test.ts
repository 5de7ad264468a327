import { expect, test } from 'vitest';
import { columnsBetween } from './column-change.ts';

/** Rows are written as "a|b / 1|2"; the last column says where each of the old ones stands now, "-" for one that is gone. */
test.each([
  ['a|b|c / 1|2|3', '|a|b|c / |1|2|3', '123'],
  ['a|b|c / 1|2|3', 'a|||b|c / 1|||2|3', '034'],
  ['a|b|c / 1|2|3', 'a|c / 1|3', '0-1'],
  ['a|b|c / 1|2|3', 'c / 3', '--0'],
  // One has come and another gone.
  ['a|b|c|d / 1|2|3|4', 'b|c||d / 2|3||4', '-013'],
  ['a|b|c|d / 1|2|3|4', '|a||c|d / |1||3|4', '1234'],
  // Somebody has written in a cell meanwhile, and the first row says nothing.
  ['||  / 1|2|3 / 4|5|6', '|||  / 1||2|9 / 4||5|6', '023'],
  // What was worked out anew has stayed.
  ['a|5|b / 1|6|2', 'a||7|b / 1||8|2', '023'],
  // Nothing tells these apart.
  ['x|x|b / 1|1|2', 'x|b / 1|2', '-01'],
  ['|b / |2', '||b / ||2', '12'],
  // The rows don't agree.
  ['a|b / 1|2 / 3|4', 'a||b / 1||2 / 3|4', '01'],
  ['a|b / 1|2', 'a|b|c / 1|2|', '01'],
])('%s → %s', (before, after, places) => {
  const [old, now] = [before, after].map((rows) =>
    rows.split(' / ').map((row) => row.split('|').map((cell) => cell.trim())),
  );
  const columnNow = columnsBetween(old!.map((row, r) => [row, now![r]!]));
  const width = Math.max(...old!.map(({ length }) => length));
  const found = Array.from({ length: width }, (_, c) => columnNow(c));
  expect(found.join('').replaceAll('-1', '-')).toBe(places);
});
