import { expect, test } from 'vitest';
import { adjustFormulaRefs } from './adjust-references.ts';
import { carriedWithRows, columnEdits } from './carried-formula.ts';

// Rows are letters. The formula stands in row c, the third.
test.each([
  ['sorted them', 'dcba', true, '=A3*2+A$4+SUM(A2:B3)', '=A2*2+A$4+SUM(A1:B2)'],
  ['sorted two of them', 'acbd', true, '=SUM(A1:A3)', '=SUM(#REF!:A2)'],
  ['put a row above', 'xabcd', false, '=A3*2+SUM(A1:A2)', '=A4*2+SUM(A2:A3)'],
  ['put a row between', 'abxcd', false, '=A3*2+SUM(A1:A2)', '=A4*2+SUM(A1:A2)'],
  ['written below the last row', 'abcdx', false, '=SUM(A1:A999)', '=SUM(A1:A999)'],
  ['taken one away', 'bcd', false, '=A3*2+A1', '=A2*2+#REF!'],
  ['carried one elsewhere', 'dabc', false, '=A3+A4+SUM(A1:A3)', '=A4+A1+SUM(A1:A3)'],
])('a formula that others did not know of when they had %s', (_, now, isSorted, formula, carried) => {
  expect(carriedWithRows([...'abcd'], [...now], isSorted)(formula, 'c')).toBe(carried);
});

test.each([
  ['aXbcd', '=A1+C1+D1'],
  ['bcd', '=#REF!+A1+B1'],
  ['XYbd', '=#REF!+C1+#REF!'],
  ['abcdX', '=A1+B1+C1'],
])('a formula that others did not know of when they made %s of the columns', (now, carried) => {
  expect(columnEdits([...'abcd'], [...now]).reduce(adjustFormulaRefs, '=A1+B1+C1')).toBe(carried);
});
