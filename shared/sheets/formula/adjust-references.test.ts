/*
 * Checks how references in a formula change when rows or columns are put in, deleted or moved, and
 * how totals widen to take in a line put in above them. Edits and places count rows and columns
 * from 0, while formulas count rows from 1, so index 4 is row 5.
 */
import { expect, test } from 'vitest';
import {
  adjustForEdits,
  adjustFormulaRefs,
  type StructuralEdit,
  totalsWithNewLine,
} from './adjust-references.ts';

/** Each stands in column B, a row below the one before, from row 6 on; the new row is the fifth. */
function withNewRow(formulas: readonly string[]): string[] {
  // An empty text still takes up its row and is only dropped below, which leaves a gap between the
  // formulas.
  const placed = formulas.map((formula, at) => ({ formula, place: { row: 5 + at, col: 1 } }));
  return totalsWithNewLine(
    { kind: 'insertRow', index: 4 },
    placed.filter(({ formula }) => formula),
  );
}

test('what is put in above a total counts in all that stands with it, and in what they compare it with', () => {
  const formulas = [
    ['=COUNTA(A2:A4)', '=COUNTA(A2:A5)'],
    ['=SUM(B2:B4)', '=SUM(B2:B5)'],
    ['=SUMIFS(B2:B4,A2:A4,"A2:A4")', '=SUMIFS(B2:B5,A2:A5,"A2:A4")'],
    ['=B7*0.2', '=B7*0.2'],
    ['=AVERAGE(B$2:B$4)', '=AVERAGE(B$2:B$5)'],
  ];
  expect(withNewRow(formulas.map(([formula]) => formula!))).toEqual(formulas.map(([, now]) => now));
});

test('sums over other columns alone stay, and what stands further down', () => {
  expect(withNewRow(['=SUM(A2:A4)', '=COUNT(A2:A4)'])).toEqual(['=SUM(A2:A4)', '=COUNT(A2:A4)']);
  // The gap ends the block of totals: the sum in row 6 grows, the one in row 8 stays.
  expect(withNewRow(['=SUM(B2:B4)', '', '=SUM(B2:B4)'])).toEqual(['=SUM(B2:B5)', '=SUM(B2:B4)']);
});

test('a sum beside the new row stays', () => {
  const beside = { formula: '=SUM(B2:B4)', place: { row: 3, col: 1 } };
  expect(totalsWithNewLine({ kind: 'insertRow', index: 4 }, [beside])).toEqual(['=SUM(B2:B4)']);
});

test.each([
  ['the total to the top of its list', 5, 1, 'B3:B6'],
  ['the total above the names', 5, 0, 'B3:B6'],
  ['a title below the total', 0, 7, 'B1:B4'],
  ['a row of another list among these', 8, 2, 'B2:B6'],
  ['one of these into another list', 2, 8, 'B2:B4'],
  ['one of these to their end', 1, 4, 'B2:B5'],
])('whoever carries %s adds up the same rows', (_, from, to, range) => {
  // B2:B5 is rows 1 to 4 here. Carrying row 5 to place 1 takes nothing out of them and pushes all
  // four down: B3:B6.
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
  // Makes sure that lost cells are compared, too: $A$5 goes with the first edit, C3 with the last.
  expect(steps).toContain('#REF!');
  expect(adjustForEdits(formula, edits)).toBe(steps);
});
