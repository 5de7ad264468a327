import { expect, test } from 'vitest';
import {
  adjustForEdits,
  adjustFormulaRefs,
  type StructuralEdit,
  totalsWithNewLine,
} from './adjust-references.ts';

test('what is put in above several totals counts in each of them, and in what they compare it with', () => {
  const read = totalsWithNewLine({ kind: 'insertRow', index: 4 });
  const formulas = [
    ['=SUM(B2:B4)', 5, '=SUM(B2:B5)'],
    ['=SUMIFS(B2:B4,A2:A4,"A2:A4")', 6, '=SUMIFS(B2:B5,A2:A5,"A2:A4")'],
    ['=AVERAGE(B$2:B$4)', 7, '=AVERAGE(B$2:B$5)'],
    ['=B6*2', 8, '=B6*2'],
    // Behind something else, nobody knows what it is about.
    ['=SUM(B2:B4)', 9, '=SUM(B2:B4)'],
  ] as const;
  expect(formulas.map(([formula, row]) => read(formula, { row, col: 1 }))).toEqual(
    formulas.map(([, , now]) => now),
  );
});

test('a sum over other columns alone, and one beside the new row, stay', () => {
  const read = totalsWithNewLine({ kind: 'insertRow', index: 4 });
  expect(read('=SUM(A2:A4)', { row: 5, col: 1 })).toBe('=SUM(A2:A4)');
  expect(read('=SUM(B2:B4)', { row: 3, col: 1 })).toBe('=SUM(B2:B4)');
});

test.each([
  ['the total to the top of its list', 5, 1, 'B3:B6'],
  ['the total above the names', 5, 0, 'B3:B6'],
  ['a title below the total', 0, 7, 'B1:B4'],
  ['a row of another list among these', 8, 2, 'B2:B6'],
  ['one of these into another list', 2, 8, 'B2:B4'],
  ['one of these to their end', 1, 4, 'B2:B5'],
])('whoever carries %s adds up the same rows', (_, from, to, range) => {
  expect(adjustFormulaRefs('=SUM(B2:B5)', { kind: 'moveRow', from, to })).toBe(`=SUM(${range})`);
});

test('a formula that follows many edits at once reads as after one of them and then the next', () => {
  const edits: StructuralEdit[] = [
    { kind: 'deleteRow', index: 4 },
    { kind: 'insertRow', index: 1 },
    { kind: 'moveRow', from: 2, to: 6 },
    { kind: 'insertCol', index: 0 },
    { kind: 'deleteCol', index: 3 },
  ];
  const formula = '=SUM(B$2:B5)+$A$5*C3+IF(A1="B2",D9,B3:A2)';
  const steps = edits.reduce((text, edit) => adjustFormulaRefs(text, edit), formula);
  expect(steps).toContain('#REF!');
  expect(adjustForEdits(formula, edits)).toBe(steps);
});
