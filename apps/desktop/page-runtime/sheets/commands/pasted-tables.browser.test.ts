import { expect, test } from 'vitest';
import { pastedGridRows } from './paste.ts';

// A dot stands for an empty cell.
test.each([
  ['side by side', '<tr><td colspan=2>a<td>b<tr><td>1<td>2<td>3', 'a . b|1 2 3'],
  ['downwards', '<tr><td rowspan=2>a<td>b<tr><td>c<tr><td>1<td>2', 'a b|. c|1 2'],
  ['downwards at the end', '<tr><td>a<td rowspan=3>b<tr><td>c<tr><td>d', 'a b|c .|d .'],
  ['both ways', '<tr><td>a<td colspan=2 rowspan=2>b<td>c<tr><td>d<td>e', 'a b . c|d . . e'],
])('cells that are merged %s keep their columns', (_, rows, placed) => {
  const pasted = pastedGridRows('', `<table>${rows}</table>`)!;
  expect(pasted.map((row) => row.map(({ text }) => text || '.').join(' ')).join('|')).toBe(placed);
});
