/*
 * Checks that dayFormatOf answers only for one whole day call, at most shifted by a plain number;
 * differences give null.
 */
import { expect, test } from 'vitest';
import { dayFormatOf } from './day-formulas.ts';

test.each([
  ['=TODAY()', 'date'],
  ['= today( ) + 14', 'date'],
  ['=DATE(YEAR(A1);12;31)', 'date'],
  ['=NOW()', 'datetime'],
  ['=TODAY()-A1', null],
  ['=YEAR(TODAY())', null],
  ['=DATE(2026;1;1)-DATE(2025;1;1)', null],
  ['TODAY()', null],
])('%s shows %s by itself', (formula, kind) => expect(dayFormatOf(formula)).toBe(kind));
