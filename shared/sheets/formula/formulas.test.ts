/*
 * Puts formulas through `evaluateGridCell` and compares what the cell shows, so parsing, cell
 * lookup, arithmetic and formatting are tested together. Most cases go through `shown`, which has
 * `grid` turn a small text into a model and places the formula in a row of its own beneath the
 * data. Tests that need hidden rows, several results or a very long column build a model and call
 * the evaluator themselves. `parseNumericText` is tested directly, without a grid.
 */
import { describe, expect, test } from 'vitest';
import { evaluateGridCell } from '../grid/evaluator.ts';
import type { GridModel } from '../grid/grid-model.ts';
import { parseNumericText } from './numeric-text.ts';

/** Cells by rows, "|" between them; a text that begins with "=" is a formula. */
function grid(rows: string, decimal: ',' | '.' = '.'): GridModel {
  // Rows aren't padded to one width, and a formula that contains "|" or a line break would be torn
  // into several cells.
  const cells = rows.split('\n').map((row) => row.split('|').map((cell) => cell.trim()));
  return {
    text: cells.map((row) => row.map((cell) => (cell.startsWith('=') ? '' : cell))),
    formula: cells.map((row) => row.map((cell) => (cell.startsWith('=') ? cell : undefined))),
    locale: { decimal },
  };
}

/** What the formula shows in a cell below the rows. */
function shown(formula: string, rows = '', decimal: ',' | '.' = '.'): string {
  // With no rows given, the first line is one empty cell and the formula lands in A2; after three
  // rows of data it stands in A4. Ranges in the cases must stay above it, or the formula would
  // read itself.
  const model = grid(`${rows}\n${formula}`, decimal);
  return evaluateGridCell(model, model.text.length - 1, 0).display;
}

describe('the language', () => {
  // The sign binds tighter than the power, so -2^2 is (-2)^2 = 4, and powers group from the right:
  // 2^(3^2) = 2^9 = 512, not 64.
  test.each([
    ['=-2^2', '4'],
    ['=2^3^2', '512'],
    ['=2^-1', '0.5'],
    ['=50%', '0.5'],
    ['=-50%', '-0.5'],
    ['=50%%', '#VALUE!'],
    ['=1+', '#VALUE!'],
    ['=(1+2', '#VALUE!'],
    ['=1<2', 'TRUE'],
    ['=1<2<3', 'FALSE'],
    ['=9<"10"', 'FALSE'],
    ['="abc"="ABC"', 'FALSE'],
    ['="a""b"', '#VALUE!'],
    ['=0.1+0.2', '0.3'],
    ['=1/0', '#DIV/0!'],
    ['=(-8)^0.5', '#VALUE!'],
    ['=A0', '#NAME?'],
    ['=SUM(A0:B2)', '#REF!'],
    ['=Z99', '#REF!'],
    ['=NOBODY(1)', '#NAME?'],
    ['=true', 'TRUE'],
    ['=IFERROR(#N/A, 7)', '7'],
    ['=1,5', '#VALUE!'],
    ['=SUM(1,5)', '6'],
    ['=SUM()', '#VALUE!'],
    ['=LEN("a,b)c")', '5'],
  ])('%s is %s', (formula, result) => {
    expect(shown(formula)).toBe(result);
  });

  test('where the comma is the decimal sign, the semicolon separates', () => {
    // 1.5 + (1.5 + 2) = 5: the same comma is a decimal sign inside and outside the call.
    expect(shown('=1,5+SUM(1,5;2)', '', ',')).toBe('5');
    expect(shown('=5/2', '', ',')).toBe('2,5');
  });

  test('conditions are read in the table’s language', () => {
    // With a decimal comma "1.200" is 1200, so only 1250 is above it and 900 + 1199 = 2099 lie
    // below. With a decimal point it is 1.2, and all three rents are above.
    const rents = '900\n1250\n1199';
    expect(shown('=COUNTIF(A1:A3;">1.200")', rents, ',')).toBe('1');
    expect(shown('=SUMIF(A1:A3;"<1.200")', rents, ',')).toBe('2099');
    expect(shown('=COUNTIFS(A1:A3,">1.200")', rents)).toBe('3');
  });

  test.each([
    ['=COUNTIF(A1:A3;"4.100")', '2'],
    ['=SUMIF(A1:A3;"=4.100";B1:B3)', '50'],
    ['=COUNTIF(A1:A3;"<>4.100")', '1'],
  ])('in a German table, accounts that are texts are found as they are written: %s', (formula, result) => {
    expect(shown(formula, '4.100|20\n4.200|7\n4.100|30', ',')).toBe(result);
  });

  // Column B tells which row was meant: 20 + 30 = 50 leaves out the 7 beside 1000, so "1.000" has
  // matched 1000 and not the 1.
  test.each([
    ['=COUNTIF(A1:A3;"1.000")', '1'],
    ['=SUMIF(A1:A3;"<>1.000";B1:B3)', '50'],
    ['=COUNTIF(A1:A3;"2.000")', '0'],
  ])('in a German table, a single piece is no thousand: %s', (formula, result) => {
    expect(shown(formula, '1|20\n1000|7\n2|30', ',')).toBe(result);
  });

  // In binary, 0.1+0.2 is slightly above 0.3 and 4.35*100 slightly below 435. An exact lookup of
  // the latter in C2:C3 would fall back to 1. The last cases limit the tolerance: a real cent, or
  // a difference of 1 between sixteen-digit numbers, must survive.
  test.each([
    ['=A1+B1=C1', 'TRUE'],
    ['=A1+B1>C1', 'FALSE'],
    ['=IF(A1+B1-C1=0,"settled","open")', 'settled'],
    ['=IF(C1-A1-A1-A1=0,"settled","open")', 'settled'],
    ['=IF(SUM(A1:B1,-0.3)=0,"balanced","wrong")', 'balanced'],
    ['=A2*100=435', 'TRUE'],
    ['=COUNTIF(A3:B3,435)', '1'],
    ['=VLOOKUP(A2*100,C2:C3,1,TRUE)', '435'],
    ['=A2-4.34=0', 'FALSE'],
    ['=SUM(1000000000000000,1,-1000000000000000)', '1'],
    ['=4111111111111111=4111111111111112', 'FALSE'],
    ['=4111111111111112-4111111111111111', '1'],
  ])('books that agree to the cent do so for a formula, too: %s is %s', (formula, result) => {
    expect(shown(formula, '0.1|0.2|0.3\n4.35||1\n=A2*100||435')).toBe(result);
  });

  test('a long account holds nothing when it is settled', () => {
    const cents = Array.from({ length: 500 }, (_, at) => ((at * 7919) % 100_003) - 50_000);
    // The closing entry is computed in whole cents, where sums are exact, and only then is
    // everything divided by 100. Column B keeps the running balance, so any remainder in the last
    // row comes from adding fractions.
    const entries = [...cents, -cents.reduce((sum, each) => sum + each)].map((each) => each / 100);
    const rows = entries.map((entry, at) => `${entry}|${at ? `=B${at}+A${at + 1}` : '=A1'}`);
    expect(shown(`=B${rows.length}=0`, rows.join('\n'))).toBe('TRUE');
  });

  test('a range argument must touch its colon; elsewhere a range is its first cell', () => {
    const cells = '1|2\n3|4';
    expect(shown('=SUM(A1:B2)', cells)).toBe('10');
    expect(shown('=SUM(A1 :B2)', cells)).toBe('1');
    expect(shown('=A1:B2', cells)).toBe('1');
    // No row has a third cell, so the range leaves the grid.
    expect(shown('=SUM(A1:C2)', cells)).toBe('#REF!');
  });

  test('only what is needed is worked out', () => {
    expect(shown('=IF(B1=0, 0, 1/B1)', '1|0')).toBe('0');
    expect(shown('=IFERROR(A1/B1, "none")', '1|0')).toBe('none');
  });
});

// Null means no number. A lone comma before three digits groups thousands ("1,234"), unless a zero
// leads ("0,125"); where both signs occur, the later one is the decimal sign.
test.each([
  ['1.234', 1.234],
  ['1,234', 1234],
  ['12,5', 12.5],
  ['1.234,5', 1234.5],
  ['1,00,000', 100_000],
  ['12%', 0.12],
  ['€ 1 200', 1200],
  ['1e3', 1000],
  ["1'250.50", 1250.5],
  ['CHF', null],
  ["5'11", null],
  ['₹ 1,00,000', 100_000],
  ['\u221212,50 €', -12.5],
  ['0,125', 0.125],
  ['٣٫٥', 3.5],
  ['١٬٢٠٠٫٥٠', 1200.5],
  ['१,००,०००', 100_000],
  ['１，２００％', 12],
  ['\u200f1,234.50 ₪', 1234.5],
  ['€', null],
  ['(5)', null],
  ['1,', null],
  ['12a', null],
  // Rooms, pages, and years of age.
  ['1, 2', null],
  ['100, 120', null],
  ['10,11,12', null],
])('the text "%s" reads as %s', (text, number) => {
  expect(parseNumericText(text)).toBe(number);
});

// No duration is asserted: a pattern that backtracks over the digits would show only as a test
// that hangs or times out.
test('a hundred thousand digits before a letter are soon known to be no number', () => {
  expect(parseNumericText(`${'1'.repeat(100_000)}x`)).toBeNull();
});

describe('functions over cells', () => {
  // The headings take row 1, so data starts in row 2. C4 is empty and C5 holds a text, which is
  // why COUNT gives 2, COUNTA 3 and COUNTBLANK 1.
  const SALES = 'Kind|Town|Sold\napple|Rome|10\npear|Oslo|20\nApple|Oslo|\nplum|Rome|n/a';
  test.each([
    ['=SUM(C2:C5)', '30'],
    ['=COUNT(C2:C5)', '2'],
    ['=COUNTA(C2:C5)', '3'],
    ['=COUNTBLANK(C2:C5)', '1'],
    ['=SUMIF(A2:A5, "a*", C2:C5)', '10'],
    ['=COUNTIF(A2:A5, "apple")', '2'],
    ['=COUNTIFS(A2:A5, "apple", B2:B5, "<>Rome")', '1'],
    ['=SUMIFS(C2:C5, B2:B5, "Oslo", C2:C5, ">5")', '20'],
    ['=VLOOKUP("PEAR", A2:C5, 3, FALSE)', '20'],
    ['=VLOOKUP("fig", A2:C5, 3, FALSE)', '#N/A'],
    ['=VLOOKUP("pear", A2:C5, 4, FALSE)', '#REF!'],
    ['=INDEX(A2:C5, 2, 2)', 'Oslo'],
    ['=MATCH("plum", A2:A5, 0)', '4'],
    ['=SUMPRODUCT(C2:C3, C2:C3)', '500'],
  ])('%s is %s', (formula, result) => {
    expect(shown(formula, SALES)).toBe(result);
  });

  test('SUBTOTAL passes over hidden rows and other subtotals, and never reads them', () => {
    // `hidden` counts rows from zero, so 2 is A3 with its division by zero. Adding the inner
    // subtotal in A4 as well would give 6 instead of 3.
    const model = { ...grid('1\n2\n=1/0\n=SUBTOTAL(9,A1:A2)\n=SUBTOTAL(109,A1:A4)'), hidden: new Set([2]) };
    expect(evaluateGridCell(model, 4, 0).display).toBe('3');
  });
});

test('a cycle shows itself in every cell that it reaches, and no function hides it', () => {
  // A1 and B1 name each other, and C1 and D1 only lead there. E1 names itself in a branch that
  // isn't taken, so it stays 1.
  const model = grid('=B1|=A1|=IFERROR(A1,0)|=C1+1|=IF(TRUE,1,E1)');
  expect([0, 1, 2, 3, 4].map((col) => evaluateGridCell(model, 0, col).display)).toEqual([
    ...Array(4).fill('#CYCLE!'),
    '1',
  ]);
});

test('a chain of any length is followed, whichever end is asked first', () => {
  const length = 50_000;
  const model: GridModel = {
    text: Array.from({ length }, (_, row) => [row === length - 1 ? '1' : '']),
    formula: Array.from({ length }, (_, row) => [row === length - 1 ? undefined : `=A${row + 2}+1`]),
    locale: { decimal: '.' },
  };
  expect(evaluateGridCell(model, 0, 0).value).toBe(length);
  // Closes the chain into a ring in the same model, so the second evaluation must not answer with
  // values from the first.
  model.formula[length - 1] = ['=A1'];
  expect(evaluateGridCell(model, 0, 0).display).toBe('#CYCLE!');
});
