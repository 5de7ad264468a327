/*
 * Checks what formulas show over small tables written as text. The larger part works out one
 * formula in a row below the data and compares its displayed text. The tests after that
 * recalculate a whole grid, change a cell of the same model and recalculate with `changed`. There
 * the order of edits and runs matters, and in the last two tests a later run is also given the
 * results of the one before as `previous`.
 */
import { describe, expect, test } from 'vitest';
import { evaluateGridCell } from '../grid/evaluator.ts';
import { gridLocaleForLang, ownDayOrder } from '../grid/grid-locale.ts';
import type { GridModel } from '../grid/grid-model.ts';
import { recalcGrid } from '../grid/recalculation.ts';

/** Cells by rows, "|" between them, as people type them; a text that begins with "=" is a formula. */
function sheet(rows: string, lang = 'en'): GridModel {
  const cells = rows.split('\n').map((row) => row.split('|').map((cell) => cell.trim()));
  // Both tables keep the same shape: a formula leaves an empty text at its place, and a typed cell
  // has `undefined` as its formula.
  return {
    text: cells.map((row) => row.map((cell) => (cell.startsWith('=') ? '' : cell))),
    formula: cells.map((row) => row.map((cell) => (cell.startsWith('=') ? cell : undefined))),
    locale: gridLocaleForLang(lang),
  };
}

/**
 * The formula lands in column A under the last row, so its ranges must end above it: below three
 * rows of data, A1:A4 would take in the formula itself. It can't hold "|" or a line break, because
 * `sheet` splits there.
 */
function shown(formula: string, rows: string, lang = 'en'): string {
  const model = sheet(`${rows}\n${formula}`, lang);
  return evaluateGridCell(model, model.text.length - 1, 0).display;
}

/**
 * The second row runs past midnight: 6:15 less 22:00 is below zero, and MOD by 1 brings it back to
 * 8:15.
 */
const HOURS = '8:00|16:30|0:30\n22:00|6:15|0:45\n9:15|12:00|';
/**
 * The gaps in the second row matter: AVERAGE over the block is (30 + 14) / 2 = 22, so neither the
 * days nor the empty cell count.
 */
const INVOICES = '2026-12-28|2027-01-03|30\n2027-01-05||\n2027-01-31|2027-02-28|14';
/**
 * The two long codes differ only in their last digit. As numbers they would be equal, COUNTIF
 * would find 2, and MATCH would stop at Cem.
 */
const CODES =
  'Ada|0170 1234567|01067\nBea|12E3|10115\nCem|00340434161094012346|4109\nDee|00340434161094012347|7';
/**
 * The third row has an amount but no name, so "*" counts 3 of the 4 names, while B1:B4 still adds
 * up to 145.5.
 */
const LIST = 'Tea|4.5|x|=1/0\nMug|12|y|2\n|99||\nPot|30|x|3';

describe('what a cell is worth', () => {
  test.each([
    ['=SUM(C1:C3)', HOURS, '01:15'],
    ['=B1-A1', HOURS, '08:30'],
    ['=(B1-A1-C1)*24', HOURS, '8'],
    ['=MOD(B2-A2,1)', HOURS, '08:15'],
    ['=A3<A1', HOURS, 'FALSE'],
    ['=MAX(B1:B3)', HOURS, '16:30'],
    ['=SUM(A1:A1,A1:A1,A1:A1)*24', HOURS, '24'],
    ['=B1-A1', INVOICES, '6'],
    ['=A1+C1', INVOICES, 'Jan 27, 2027'],
    ['=MAX(A1:A3)', INVOICES, 'Jan 31, 2027'],
    ['=IF(B3<DATE(2027,2,1),"overdue","open")', INVOICES, 'open'],
    ['=IF(B3>"2027-02-01","open","overdue")', INVOICES, 'open'],
    ['=IFERROR(B1-A1,"open")', INVOICES, '6'],
    ['=CONCAT("Due ",A1)', INVOICES, 'Due 2026-12-28'],
    ['=COUNT(A1:A3)', INVOICES, '3'],
    // Whoever adds up a block means the amounts beside its days.
    ['=SUM(A1:C3)', INVOICES, '44'],
    ['=AVERAGE(A1:C3)', INVOICES, '22'],
    ['=SUMIF(C1:C3,">0",A1:A3)', INVOICES, '0'],
    ['=AVERAGE(A1:A2)', INVOICES, 'Jan 1, 2027'],
    ['=SUM(A1:B3)', '05/03/2027|12\n12/04/2027|8:00\n|1', '13.333333'],
    ['=COUNT(A1:B3)', '05/03/2027|12\n12/04/2027|8:00\n|1', '5'],
    // Numbers that name something keep their digits, and can still be reckoned with.
    ['=VLOOKUP("Ada",A1:C4,2,FALSE)', CODES, '0170 1234567'],
    ['=VLOOKUP("Ada",A1:C4,3,FALSE)', CODES, '01067'],
    ['=LEFT(C1,2)', CODES, '01'],
    ['=LEFT(C1,2)*2', CODES, '2'],
    ['=B2', CODES, '12E3'],
    ['=INDEX(A1:A4,MATCH("00340434161094012347",B1:B4,0))', CODES, 'Dee'],
    ['=COUNTIF(B1:B4,B3)', CODES, '1'],
    // An error counts for whoever uses its cell.
    ['=VLOOKUP("Mug",A1:D4,2,FALSE)', LIST, '12'],
    ['=VLOOKUP("Tea",A1:D4,4,FALSE)', LIST, '#DIV/0!'],
    ['=SUM(D1:D4)', LIST, '#DIV/0!'],
    ['=COUNT(D1:D4)', LIST, '2'],
    ['=SUMIF(D1:D4,">1")', LIST, '5'],
    ['=IFERROR(VLOOKUP(A3,A1:D4,2,FALSE),0)', LIST, '0'],
    ['=COUNTIF(A1:A4,"*")', LIST, '3'],
    ['=SUMIFS(B1:B2,C1:C4,"x")', LIST, '#VALUE!'],
    // These two take as many cells as their first range has.
    ['=SUMIF(C1:C4,"x",B1)', LIST, '34.5'],
    ['=AVERAGEIF(C1:C4,"x",B1:B2)', LIST, '17.25'],
    // Ranges beside signs are worked out row by row.
    ['=SUMPRODUCT((C1:C4="x")*B1:B4)', LIST, '34.5'],
    ['=SUM(B1:B4*2)', LIST, '291'],
    ['=SUMPRODUCT(B1:B4/SUM(B1:B4))', LIST, '1'],
    ['=SUMPRODUCT((MONTH(A1:A3)=1)*1)', INVOICES, '2'],
    ['=IF(D3<0,"owed","ok")', LIST, 'ok'],
  ])('%s over %j is %s', (formula, rows, result) => {
    expect(shown(formula, rows)).toBe(result);
  });

  // 05/03 to 12/04 is 38 days with the day first and 215 with the month first, so the difference
  // is an error until 25/12 settles it. "Later than" is true both ways and needs no order. French
  // formulas separate arguments by ";", since the comma is their decimal sign.
  test.each([
    ['fr', '=MONTH(A1)', '05/03/2027', '3'],
    ['fr', '=DAYS("12/04/2027";"05/03/2027")', '', '38'],
    ['fr', '=A2-A1', '05/03/2027\n12 avril 2027', '38'],
    ['fi', '=MONTH(A1)', '5. marraskuuta 2027', '11'],
    ['ja', '=EDATE(A1,1)-A1', '2027年3月5日', '31'],
    // The column tells first, then the language. Where neither does, no figure is guessed.
    ['fr', '=MONTH(A1)', '05/03/2027\n12/25/2027', '5'],
    ['en', '=A2-A1', '05/03/2027\n12/04/2027\n25/12/2027', '38'],
    ['en', '=A2-A1', '05/03/2027\n12/04/2027', '#VALUE!'],
    ['en', '=A2>A1', '05/03/2027\n12/04/2027', 'TRUE'],
    ['en', '=MONTH("Room 5")', '', '#VALUE!'],
    ['en', '=COUNT(A1:A2)', '1.2.10\n1.2.11', '0'],
    ['de', '=A2-A1', '3.5.27\n1.6.27', '29'],
    ['de', '=MAX(A1:A3)', '3.5.09\n24.12.08\n1.4.10', '01.04.2010'],
  ])('in "%s", %s over %j is %s', (lang, formula, rows, result) => {
    expect(shown(formula, rows, lang)).toBe(result);
  });
});

test.each([
  ['7 pcs|=LEFT(A1,1)|=IF(B1<10,"reorder","ok")|x', 'reorder'],
  ['01067|=LEFT(A1,4)|=LEFT(B1,2)|x', '01'],
  ['2027-01-05|=A1|=B1+1|x', 'Jan 6, 2027'],
  ['8:00|=A1+A1|=B1+A1|x', '24:00'],
])('what %s comes to is the same when it is worked out and when it is read back', (cells, result) => {
  const model = sheet(cells);
  const all = recalcGrid(model);
  expect(all[0]![2]!.display).toBe(result);
  // As a page keeps it: the number in full, or else what the cell shows.
  for (const col of [1, 2]) model.text[0]![col] = all[0]![col]!.raw ?? all[0]![col]!.display;
  model.shown = (row, col) => all[row]![col]!.display;
  // The "x" that ends the row has kept this place, so D1 exists before it gets a formula.
  model.formula[0]![3] = '=C1';
  const later = recalcGrid(model, { changed: [{ row: 0, col: 3 }] });
  // Values are compared, not displays: the text "01" and the number 1 must not pass for each
  // other.
  expect(later[0]![3]!.value).toEqual(recalcGrid(model)[0]![3]!.value);
});

test('where a language has several countries, a function that asks for a day reads it as in that of this computer', () => {
  const month = (lang: string) => shown('=MONTH(A1)', '05/03/2027', lang);
  expect([month('en-US'), month('en-GB')]).toEqual(['5', '3']);
  // The expectation follows the computer's own order, so the test holds wherever it runs.
  expect(month('en')).toBe(ownDayOrder() === 'day' ? '3' : '5');
});

test('a sum of which only the first cell is named follows the others', () => {
  // The formula names B1 but adds B1:B2, 1 + 2 = 3. The edit below is in B2, which its text never
  // mentions.
  const model = sheet('x|1|=SUMIF(A1:A2,"x",B1)\nx|2|');
  const previous = recalcGrid(model);
  model.text[1]![1] = '5';
  const later = recalcGrid(model, { changed: [{ row: 1, col: 1 }], previous });
  expect([previous, later].map((results) => results[0]![2]!.display)).toEqual(['3', '6']);
});

test('a day that tells how a column is meant changes what is worked out with the others', () => {
  // The second row is there so that A2 exists. MONTH names only A1, yet 25/12 in A2 can only have
  // the day first, which turns 05/03 from May into March.
  const model = sheet('05/03/2027|=MONTH(A1)\n|', 'en-US');
  const previous = recalcGrid(model);
  model.text[1]![0] = '25/12/2027';
  const later = recalcGrid(model, { changed: [{ row: 1, col: 0 }], previous });
  expect([previous, later].map((results) => results[0]![1]!.display)).toEqual(['5', '3']);
  model.text[1]![0] = '';
  // Starts from `later`, the state just before this edit; with A2 empty again, the order of en-US
  // decides.
  const last = recalcGrid(model, { changed: [{ row: 1, col: 0 }], previous: later });
  expect(last[0]![1]!.display).toBe('5');
});
