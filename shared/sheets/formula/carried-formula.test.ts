/*
 * Checks how a formula is carried over to an order of rows or columns that it was not written for.
 * Orders are strings with one letter for each row or column, spread into lists of ids, and the
 * results are compared as text.
 */
import { expect, test } from 'vitest';
import { adjustFormulaRefs, followSortedRow } from './adjust-references.ts';
import { carriedWithRows, columnEdits } from './carried-formula.ts';

// Rows are letters. The formula stands in row c, the third.
test.each([
  ['sorted them', 'dcba', true, '=A3*2+A$4+SUM(A2:B3)', '=A2*2+A$4+SUM(A1:B2)'],
  ['sorted two of them', 'acbd', true, '=SUM(A1:A3)+SUM(A1:A2)', '=SUM(A1:A3)+SUM(#REF!:A1)'],
  ['put a row above', 'xabcd', false, '=A3*2+SUM(A1:A2)', '=A4*2+SUM(A2:A3)'],
  ['put a row between', 'abxcd', false, '=A3*2+SUM(A1:A2)', '=A4*2+SUM(A1:A2)'],
  ['written below the last row', 'abcdx', false, '=SUM(A1:A999)', '=SUM(A1:A999)'],
  ['taken one away', 'bcd', false, '=A3*2+A1', '=A2*2+#REF!'],
  ['put one in the place of the last', 'abcx', false, '=SUM(A1:A4)+SUM(A2:A3)', '=SUM(A1:A4)+SUM(A2:A3)'],
  ['carried one elsewhere', 'dabc', false, '=A3+A4+SUM(A1:A3)', '=A4+A1+SUM(A2:A4)'],
])('a formula that others did not know of when they had %s', (_, now, isSorted, formula, carried) => {
  // In "acbd", rows 2 and 3 have changed places. A1:A3 holds both and stays; A1:A2 holds only one,
  // so it moves up with its row and its start falls off the sheet.
  expect(carriedWithRows([...'abcd'], [...now], isSorted)(formula, 'c')).toBe(carried);
});

test.each([
  ['aXbcd', '=A1+C1+D1'],
  ['bcd', '=#REF!+A1+B1'],
  ['XYbd', '=#REF!+C1+#REF!'],
  ['abcdX', '=A1+B1+C1'],
])('a formula that others did not know of when they made %s of the columns', (now, carried) => {
  // The order of the edits matters, as each index counts on those before it. For "XYbd", B1 is A1
  // after both deletions and C1 after both insertions.
  expect(columnEdits([...'abcd'], [...now]).reduce(adjustFormulaRefs, '=A1+B1+C1')).toBe(carried);
});

test.each([
  ['a share of all', '=B2/SUM(B2:B9)', '=B5/SUM(B2:B9)'],
  ['a range that goes further', '=SUM(B9:A1)', '=SUM(B9:A1)'],
  ['the rows up to its own', '=SUM(B$2:B2)', '=SUM(B$2:B5)'],
  ['a part of the rows', '=SUM(B2:B8)&"A1:A9"', '=SUM(B5:B11)&"A1:A9"'],
])('rows 2 to 9 are sorted, and the second becomes the fifth: %s', (_, formula, sorted) => {
  // Moved by 3 rows, with 1 and 8 as the first and last sorted row, counted from 0.
  expect(followSortedRow(formula, 3, 1, 8)).toBe(sorted);
});
