/*
 * Builds tables from short ids and checks whether cellsUnderColumns moves, adds or drops cells
 * until a row fits the first one, or leaves the row alone. The headings carry the short ids
 * themselves, while the cells of row r carry the column names worked out from these.
 */
import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { cellIdInColumn, cellsUnderColumns, columnName } from './cells-of-columns.ts';

const cell = (id: string, words = '') => `<td${id && ` data-lumivex-ele-id="${id}"`}>${words}</td>`;
const row = (id: string, cells: string) => `<tr data-lumivex-ele-id="${id}">${cells}</tr>`;
/**
 * For "a" the hash is its character code 97, so the id becomes r-4000097.
 */
const of = (head: string) => cellIdInColumn('r', columnName(head));

/** "a=one b" are the cells of a row in the columns whose topmost cells are a and b; "-" is one without an id. */
function cells(written: string): string {
  return written
    .split(' ')
    .filter(Boolean)
    .map((one) => {
      const [head, words = ''] = one.split('=');
      return cell(head === '-' ? '' : of(head!), words);
    })
    .join('');
}

// With heads "a x c", the word under b stands between a and c just where the empty x would go, so
// it keeps that place. With "x y z", none of the three names is known, and the row is not touched.
test.each([
  ['stays as it is', 'a b c', 'a b=two c', 'a b=two c'],
  ['gets a column that has come', 'a new b c', 'a b=two c', 'a new b=two c'],
  ['gets several at both ends', 'new a b c last', 'a b=two c', 'new a b=two c last'],
  ['loses one that has gone', 'b c', 'a b=two c', 'b=two c'],
  ['keeps words whose column has gone behind the others', 'a c', 'a b=two c', 'a c b=two'],
  ['and leaves them there', 'a c', 'a c b=two', 'a c b=two'],
  ['gives them their column when it comes back', 'a b c', 'a c b=two', 'a b=two c'],
  ['keeps cells that are about to be joined', 'a b c', 'a b b=two', 'a b b=two'],
  ['names the empty cells of others', 'new a b', '- a b=two', 'new a b=two'],
  ['leaves out the empty cells that are too many', 'a b', '- a - b=two -', 'a b=two'],
  ['leaves words alone where a new column may be theirs', 'a x c', 'a b=two c', 'a b=two c'],
  ['keeps pictures', 'a', 'a b=<img>', 'a b=<img>'],
  ['stays when its first row has gone', 'x y z', 'a b=two c', 'a b=two c'],
])('a row %s', (_, heads, before, after) => {
  const page = (written: string) =>
    `<table data-lx-grid=""><tbody>${row(
      'h',
      heads
        .split(' ')
        .map((id) => cell(id, id))
        .join(''),
    )}${row('r', cells(written))}</tbody></table>`;
  const mended = withSplices(page(before), cellsUnderColumns(page(before)));
  expect(mended).toBe(page(after));
  // A mended row must need no second mending, even with words left behind the last heading.
  expect(cellsUnderColumns(mended)).toEqual([]);
});

test('below a merged cell, a row lacks the one that this covers', () => {
  // The rowspan of 2 reaches one row down, so row s is passed over and gets no empty cell for b.
  const tall = cell(of('b'), 'two').replace('<td', '<td rowspan="2"');
  const rows = [
    row('h', cell('a') + cell('b') + cell('c')),
    row('r', cells('a') + tall + cells('c')),
    row('s', cells('a c')),
  ];
  expect(cellsUnderColumns(`<table data-lx-grid=""><tbody>${rows.join('')}</tbody></table>`)).toEqual([]);
});

test('a cell that is coloured beyond a short first row stays', () => {
  // The id r-2 holds no column name, and the cell is empty: without its style it would be dropped
  // as one too many.
  const coloured = cell('r-2').replace('<td', '<td style="background:red"');
  const rows = [row('h', cell('a') + cell('b')), row('r', cells('a=one b=two') + coloured)];
  expect(cellsUnderColumns(`<table data-lx-grid=""><tbody>${rows.join('')}</tbody></table>`)).toEqual([]);
});
