import { expect, test } from 'vitest';
import { columnAfter, columnChange } from './column-change.ts';

/** Rows are written as "a|b / 1|2"; the last column says where each of the old ones stands now, "-" for one that is gone. */
test.each([
  ['a|b|c / 1|2|3', '|a|b|c / |1|2|3', '123'],
  ['a|b|c / 1|2|3', 'a|||b|c / 1|||2|3', '034'],
  ['a|b|c / 1|2|3', 'a|c / 1|3', '0-1'],
  ['a|b|c / 1|2|3', 'c / 3', '--0'],
  // Somebody has written in a cell meanwhile, and the first row says nothing.
  ['||  / 1|2|3 / 4|5|6', '|||  / 1||2|9 / 4||5|6', '023'],
  ['a|b / 1|2', 'b|a / 2|1', null],
  ['a|b / 1|2', 'a|b|c / 1|2', null],
])('%s → %s', (before, after, places) => {
  const [old, now] = [before, after].map((rows) =>
    rows.split(' / ').map((row) => row.split('|').map((cell) => cell.trim())),
  );
  const change = columnChange(old!.map((row, r) => [row, now![r]!]));
  const found = change && old![0]!.map((_, c) => columnAfter(change, c)).join('');
  expect(found?.replaceAll('-1', '-') ?? null).toBe(places);
});
