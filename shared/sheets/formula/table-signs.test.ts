import { expect, test } from 'vitest';
import { inTableSigns } from './table-signs.ts';

test.each([
  // In a German table, also as they stand in English manuals.
  [',', '=ROUND(B2*1,19;2)', '=ROUND(B2*1,19;2)'],
  [',', '=SUM(1,5)+STDEV.S(A1:A3)', '=SUM(1,5)+STDEV.S(A1:A3)'],
  [',', '=ROUND(B2*1.19, 2)', '=ROUND(B2*1,19; 2)'],
  [',', '=IF(A1>0,1,2)', '=IF(A1>0;1;2)'],
  [',', '=SUM(A1,A3)', '=SUM(A1;A3)'],
  [',', '=B2*1.19', '=B2*1,19'],
  [',', '=B2*1.200', '=B2*1200'],
  [',', '=IF(A1="1.5, or so";1.5;0)', '=IF(A1="1.5, or so";1,5;0)'],
  // The last brackets are often left out.
  [',', '=SUM(A1:A3', '=SUM(A1:A3)'],
  [',', '=IF(A1=")";SUM(B1:B3;(2+1', '=IF(A1=")";SUM(B1:B3;(2+1)))'],
  [',', '=SUM(A1))+(2', '=SUM(A1))+(2'],
  [',', '=IF(A1="yes', '=IF(A1="yes'],
  // In an English one, also as a German writes them.
  ['.', '=ROUND(B2*1.19,2)', '=ROUND(B2*1.19,2)'],
  ['.', '=SUM(1,5)', '=SUM(1,5)'],
  ['.', '=B2*1,19', '=B2*1.19'],
  ['.', '=B2*1,200', '=B2*1200'],
  ['.', '=ROUND(B2*1,19;2)', '=ROUND(B2*1.19;2)'],
  ['.', '=SUM(A1،A2)*٣٫٥', '=SUM(A1,A2)*3.5'],
  ['.', '=ＳＵＭ（Ａ１：Ａ３）', '=SUM(A1:A3)'],
] as const)('where "%s" stands before decimals, %s is %s', (decimal, typed, read) => {
  expect(inTableSigns(typed, { decimal })).toBe(read);
  expect(inTableSigns(read, { decimal })).toBe(read);
});
