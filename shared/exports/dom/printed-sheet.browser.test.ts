/*
 * Sets up tables whose outer rows and columns are partly empty, runs `leaveOutEmptyEdges` on them
 * in a real page and compares the cells that each row has left.
 */
import { expect, test } from 'vitest';
import { leaveOutEmptyEdges } from './printed-sheet.ts';

const FAR = '<td></td>'.repeat(9);

test.each([
  ['<tr><td>Oats</td><td>3</td>', `${FAR}</tr><tr><td>Rye</td><td></td>${FAR}</tr>`, [2, 2]],
  ['<tr><td>Oats</td>', `${FAR}</tr><tr><td colspan="4">A long name</td></tr>`, [4, 1]],
  ['<tr><td>Oats</td>', `<td></td><td style="background: red"></td>${FAR}</tr>`, [3]],
  ['<tr><td>Oats</td>', `<td colspan="9"><br></td></tr><tr><td>1</td><td>2</td>${FAR}</tr>`, [2, 2]],
  ['<tr><td>Oats</td>', `<td></td><td><img alt=""></td>${FAR}</tr>`, [3]],
  [
    '<tr><td>Oats</td>',
    `</tr><tr><td></td></tr><tr><td>Rye</td></tr>${'<tr><td></td></tr>'.repeat(9)}`,
    [1, 1, 1],
  ],
  ['', `<tr>${FAR}</tr>`, [9]],
])('empty columns and rows at the edges of a sheet take no room on paper: %s', (first, others, cells) => {
  // Eleven `col` elements are as many as the widest row here has columns, so the trimming has some
  // to remove.
  document.body.innerHTML = `<table data-lx-grid><colgroup>${'<col>'.repeat(11)}</colgroup><tbody>${first}${others}</tbody></table>`;
  leaveOutEmptyEdges();
  const table = document.querySelector('table')!;
  expect([...table.rows].map((row) => row.cells.length)).toEqual(cells);
  // Without a first part nothing is used, the table is left whole and keeps all eleven.
  if (first) expect(table.querySelectorAll('col')).toHaveLength(Math.max(...cells));
});
