/*
 * Checks what a row that one person added becomes when another has changed the columns meanwhile.
 * Small builders make the four texts that rowsBesideColumns compares, and the splices it answers
 * are looked at directly or put into the merged text.
 */
import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { rowsBesideColumns } from './rows-beside-columns.ts';

const cell = (id: string, held = id) => `<td data-lumivex-ele-id="${id}">${held}</td>`;
const row = (id: string, ...cells: string[]) => `<tr data-lumivex-ele-id="${id}">${cells.join('')}</tr>`;

test('a row behind a table that lies in a cell gets no column of that table', () => {
  const page = (inner: string[], ...added: string[]) => {
    const table = `<table>${row('in', ...inner)}</table>`;
    return `<table>${row('1', cell('a'), cell('b'))}${row('2', cell('c', table), cell('d'))}${added.join('')}</table>`;
  };
  // Row 3 follows the inner table's end, so it has to count as part of the outer table again.
  // There, row 1 has the same cells on both sides, and the column put in before x must not reach
  // row 3.
  const added = row('3', cell('e'), cell('f'));
  const base = page([cell('x')]);
  const [wider, longer, both] = [
    page([cell('y'), cell('x')]),
    page([cell('x')], added),
    page([cell('y'), cell('x')], added),
  ];
  expect(rowsBesideColumns(base, wider, longer, both)).toEqual([]);
});

test('in a long sheet, a new row loses the column that the others lose, also where somebody has been in a single cell', () => {
  const sheet = (before: string, ...added: string[]) => {
    const rows = [
      `${before}${cell('a', 'Bread')}<td>3</td>`,
      `${before}<td>Milk</td><td>2</td>`,
      `${before}<td>Tea</td><td>4</td>`,
      ...added,
    ];
    return `<table data-lx-grid>${rows.map((cells, at) => row(`${at}`, cells)).join('')}</table>`;
  };
  const [wide, narrow] = ['<td></td>', ''];
  const added = '<td></td><td>Eggs</td><td></td>';
  const merged = sheet(narrow, added);
  // Row 0 has one cell with an id, rows 1 and 2 have none. These two are the majority, so columns
  // are told by their words: three cells became two, and the new row loses its empty first one.
  const splices = rowsBesideColumns(sheet(wide), sheet(wide, added), sheet(narrow), merged);
  expect(withSplices(merged, splices)).toBe(sheet(narrow, '<td>Eggs</td><td></td>'));
});

test('thousands of ids in a tag that never ends are soon read', () => {
  // With no closing bracket this is no row, which has to be clear before each of the 50,000 ids is
  // tried as the row's own.
  const page = `<table><tr${' data-lumivex-ele-id="a"'.repeat(50_000)}`;
  expect(rowsBesideColumns(page, page, page, page)).toEqual([]);
});
