/*
 * Checks which format a formula's result gets from the formula, the size of the result and the
 * kinds of the cells it names. The format found is then used to write the result, so the rows
 * compare texts.
 */
import { expect, test } from 'vitest';
import { formatGridDisplay } from './format-display.ts';
import { formatOfResult, type Kind } from './result-format.ts';

/** By column: days, hours and amounts. */
const KINDS: readonly Kind[] = ['day', 'hours', 'number'];
/**
 * Only its keys are used, as the type of the results that a row may have.
 */
const SHOWN = { 46110.5: 'Mar 29, 2026 12:00', 46110: 'Mar 29, 2026', 0.5: '12:00' };

// The same 46110 is a day from A1+C1*7 but a mere number from C1+30, since C holds amounts.
test.each<[formula: string, result: keyof typeof SHOWN, shown: string | null]>([
  ['=TODAY()', 46_110, 'Mar 29, 2026'],
  ['= today( ) + 14', 46_110, 'Mar 29, 2026'],
  ['=DATE(YEAR(A1),12,31)', 46_110, 'Mar 29, 2026'],
  ['=A1+C1*7', 46_110, 'Mar 29, 2026'],
  ['=A1+B1', 46_110.5, 'Mar 29, 2026 12:00'],
  ['=C1+A1', 46_110, 'Mar 29, 2026'],
  ['=IF(C1="","",MAX(A1:A9)+30)', 46_110, 'Mar 29, 2026'],
  ['=IFERROR(VLOOKUP("x, y",C1:E9,2,FALSE),0)', 46_110, null],
  ['=VLOOKUP("x",A1:C9,1,FALSE)', 46_110, 'Mar 29, 2026'],
  ['=(B1-B2)-0.5/24', 0.5, '12:00'],
  ['=SUM(B1:B5)+SUM(B7:B9)', 0.5, '12:00'],
  ['=MOD(B2-B1,1)', 0.5, '12:00'],
  ['=(B2-B1)*24', 0.5, null],
  ['=B1/B2', 0.5, null],
  ['=TODAY()-A1', 46_110, null],
  ['=YEAR(TODAY())', 46_110, null],
  ['=DATE(2026,1,1)-DATE(2025,1,1)', 46_110, null],
  ['=SUM(A1:A9)', 46_110, null],
  ['=C1+30', 46_110, null],
  ['=MAX(A1:A9)', 0.5, null],
])('%s, which comes to %s, is shown as %s', (formula, result, shown) => {
  const locale = { decimal: '.' } as const;
  // Columns count from 0, so A1 asks for 'day' and C1 for 'number'; a column behind C has no kind.
  const format = formatOfResult(formula, result, locale, ({ c0 }) => KINDS[c0] ?? null);
  expect(format && formatGridDisplay(result, format, locale)).toBe(shown);
});
