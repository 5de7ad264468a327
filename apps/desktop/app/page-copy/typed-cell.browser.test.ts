/*
 * Checks that a cell put into a page copy lands at its place, and that taking it out gives the
 * page's text back exactly. Each test parses the same small table anew, changes the copy through
 * `putTypedCell`, and then compares the copy's rows or its written text.
 */
import { expect, test } from 'vitest';
import { construct, type SourceDocument } from './source-document.ts';
import { putTypedCell } from './typed-cell.ts';
import { pageText } from './write-page.ts';

/**
 * The first row has two cells but spans 1 + 2 = 3 columns, so counting cells and counting columns
 * give different widths.
 */
const HEAD = '<table data-lumivex-ele-id="t"><tbody><tr data-lumivex-ele-id="r"><td>a<td colspan=2>b</tr>\n';
const PAGE = `${HEAD}<tr><td>c<td>d<td>e</tr></table>`;

/** The cells of each row, with "·" for an empty one. */
function rowsOf(doc: Document): string {
  return [...doc.querySelectorAll('tr')]
    .map(({ cells }) => Array.from(cells, (cell) => cell.textContent || '·').join(''))
    .join(' ');
}

/** Without the ids that a copy gives to what has none. */
const textOf = (copy: SourceDocument) => pageText(copy).replace(/ data-lumivex-ele-id="e[^"]+"/g, '');

// A `rowId` outweighs `r`, so the second case changes the first row. With `below: 3`, three rows
// of three columns are made and the last takes the cell.
test.each([
  ['a cell of the table', { r: 1, c: 1 }, 'ab cXe'],
  ['one in a row that others have moved', { r: 1, c: 0, rowId: 'r' }, 'Xb cde'],
  ['one beside the table', { r: 1, c: 4 }, 'ab·· cde·X'],
  ['one below the table', { r: 4, c: 1, below: 3 }, 'ab cde ··· ··· ·X·'],
  ['one beyond its corner', { r: 2, c: 3, below: 1 }, 'ab· cde· ···X'],
])('what is typed into %s is put there, and taken out again without a trace', (_where, place, rows) => {
  const copy = construct(PAGE);
  const takeOut = putTypedCell(copy.doc, { tableId: 't', ...place, html: '<td>X</td>' });
  expect(rowsOf(copy.doc)).toBe(rows);
  expect(textOf(copy)).toContain('X');
  takeOut!();
  expect(textOf(copy)).toBe(PAGE);
});

test('without its row or its table, or at a place that no sheet has, a cell goes nowhere', () => {
  const copy = construct(PAGE);
  // Fractions, negative counts and sizes beyond the limit on new cells are refused before anything
  // is made.
  for (const place of [{ c: 0, below: 1.5 }, { c: 0, below: -1 }, { c: 1e9, below: 1 }, { c: 1e9 }])
    expect(putTypedCell(copy.doc, { tableId: 't', r: 1, ...place, html: '<td>X</td>' })).toBeNull();
  expect(putTypedCell(copy.doc, { tableId: 't', r: 7, c: 0, html: '<td>X</td>' })).toBeNull();
  expect(putTypedCell(copy.doc, { tableId: 'u', r: 0, c: 0, html: '<td>X</td>' })).toBeNull();
  expect(pageText(copy)).toBe(PAGE);
});
