/*
 * Checks that the two rewritings of CEILING and FLOOR undo each other, for nested calls, quoted
 * text and a call that never closes, too.
 */
import { expect, test } from 'vitest';
import { fromExcelRounding, toExcelRounding } from './excel-rounding.ts';

test.each([
  // In Excel, in a sheet.
  ['CEILING(A1,0.5)', 'CEILING(A1,0.5)'],
  ['CEILING(-2.1,-1)', 'CEILING(-2.1,-1,1)'],
  ['1+floor(SUM(A1,B1),B2)*2', '1+floor(SUM(A1,B1),B2,B2<0)*2'],
  ['CEILING(FLOOR(A1,-2),IF(B1>0,1,-1))', 'CEILING(FLOOR(A1,-2,1),IF(B1>0,1,-1),IF(B1>0,1,-1)<0)'],
  ['IF(A1="CEILING(1,-1)","a,(b",FLOOR(A2,-1))', 'IF(A1="CEILING(1,-1)","a,(b",FLOOR(A2,-1,1))'],
  ['CEILING(A1', 'CEILING(A1'],
])('%s is the same there and here', (excels, own) => {
  expect(fromExcelRounding(excels)).toBe(own);
  expect(toExcelRounding(own)).toBe(excels);
});

// The prefix comes off before the way back, since a name right behind a point isn't taken for a
// call and would stay as it is.
test('what only a sheet can say has another function in Excel', () => {
  for (const own of ['CEILING(-2.1,-1)', 'FLOOR(7)', 'FLOOR(A1,B1,C1)']) {
    const excels = toExcelRounding(own);
    expect(excels).toMatch(/^_xlfn\.(?:CEILING|FLOOR)\.MATH\(/);
    expect(fromExcelRounding(excels.replace('_xlfn.', ''))).toBe(own);
  }
});
