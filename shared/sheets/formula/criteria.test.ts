/*
 * Checks which cells a condition in COUNTIF, SUMIFS, MATCH and the like takes, above all when
 * cells and condition write the same day or time differently. A small sheet is built from text,
 * the formula is put in a row of its own below it, and what that cell displays is compared. The
 * language matters, as it can decide whether 01/02 is in January or February.
 */
import { describe, expect, test } from 'vitest';
import { evaluateGridCell } from '../grid/evaluator.ts';
import { gridLocaleForLang } from '../grid/grid-locale.ts';

/**
 * What the formula shows below these rows, with "|" between their cells. "20/03/2026#46101" is a day of a workbook, which has its number
 * behind what it shows.
 */
function shown(given: string, rows: string, lang = 'en'): string {
  // The cases are written with commas between arguments; for languages other than English they
  // become semicolons, also within quotes.
  const formula = lang === 'en' ? given : given.replaceAll(',', ';');
  const cells = rows.split('\n').map((row) => row.split('|'));
  const model = {
    text: [...cells.map((row) => row.map((cell) => cell.split('#').at(-1)!)), ['']],
    formula: [...cells.map((row) => row.map((): string | undefined => undefined)), [formula]],
    locale: gridLocaleForLang(lang),
    // The part before "#" is what the reader sees, and the part behind it goes into `text` as the
    // value. Without a "#", both are the whole cell.
    shown: (row: number, col: number) => cells[row]![col]!.split('#')[0]!,
  };
  return evaluateGridCell(model, cells.length, 0).display;
}

/** Each row has an amount of its own, so that a sum says which ones were taken. */
const AMERICAN =
  'Day|Sum\n1/1/2026|1\n1/5/2026|2\n1/28/2026|4\n6/1/2026|8\n6/15/2026|16\n6/30/2026|32\n12/1/2026|64\nopen|128';
/**
 * The amounts double from row to row, so no two choices of rows give the same sum: 12 can only be
 * 4 + 8, the rows of 10:15 and 102:00.
 */
const HOURS = 'Time|Sum\n9:30|1\n10:00|2\n10:15|4\n102:00|8\nill|16';
/**
 * This list and the next two hold the same three days, 1 March, 3 January and 20 March, and differ
 * only in how they show them.
 */
const DAY_FIRST = '01/03/2026#46082|1\n03/01/2026#46025|2\n20/03/2026#46101|4';
const MONTH_FIRST = '3/1/2026#46082|1\n1/3/2026#46025|2\n3/20/2026#46101|4';
const NAMED = 'Mar 1, 2026#46082|1\nJan 3, 2026#46025|2\nMar 20, 2026#46101|4';

describe('conditions on days and times', () => {
  // June gives 8 + 16 + 32 = 56. In the last case, 10:00 is held as slightly less than 10/24 and
  // must still count as 10:00.
  test.each([
    ['=SUMIFS(B1:B9,A1:A9,">=6/1/2026",A1:A9,"<=6/30/2026")', AMERICAN, '56'],
    ['=SUMIFS(B1:B9,A1:A9,">=2026-06-01",A1:A9,"<=2026-06-30")', AMERICAN, '56'],
    ['=SUMIF(A1:A9,">Jun 15, 2026",B1:B9)', AMERICAN, '96'],
    ['=SUMIF(A1:A9,"2026-06-15",B1:B9)', AMERICAN, '16'],
    ['=SUMIF(A1:A9,DATE(2026,6,15),B1:B9)', AMERICAN, '16'],
    ['=SUMIF(A1:A9,CONCAT(">=",DATE(2026,6,30)),B1:B9)', AMERICAN, '96'],
    ['=SUMIFS(B1:B9,A1:A9,"<>06/15/2026",A1:A9,">=6/1/2026")', AMERICAN, '104'],
    // Neither the head of the column nor "open" is after a day.
    ['=COUNTIF(A1:A9,">1/5/2026")', AMERICAN, '5'],
    ['=AVERAGEIFS(B1:B9,A1:A9,"<2026-01-28")', AMERICAN, '1.5'],
    ['=MAXIFS(B1:B9,A1:A9,"<2026-06-30")', AMERICAN, '16'],
    ['=VLOOKUP("2026-01-28",A1:B9,2,0)', AMERICAN, '4'],
    ['=MATCH(DATE(2026,1,28),A1:A9,0)', AMERICAN, '4'],
    ['=SUMIF(A1:A6,">10:00",B1:B6)', HOURS, '12'],
    ['=SUMIF(A1:A6,"<=10:00",B1:B6)', HOURS, '3'],
    ['=SUMIF(A1:A6,"10:00 am",B1:B6)', HOURS, '2'],
    ['=COUNTIF(A1:A2,">=2026-03-01")', 'Sunday, March 22, 2026\nSaturday, February 28, 2026', '1'],
    ['=COUNTIF(A1:A2,">=2026-03-01")', '٥/٣/٢٠٢٦\n٢٥/٢/٢٠٢٦', '1'],
    ['=SUMIF(A1:A2,">=10:00",B1:B2)', '10:00#0.41666666666424135|1\n9:59#0.415972|2', '1'],
  ])('%s', (formula, rows, result) => {
    expect(shown(formula, rows)).toBe(result);
  });

  // 1 February, or 2 January.
  const SINCE = '=SUMIF(A1:A3,">=01/02/2026",B1:B3)';
  // From 1 February on, the sum is 1 + 4 = 5; from 2 January on, 3 January counts as well and
  // makes it 7. Where nothing settles which is meant, that difference gives #VALUE!. With 04/05,
  // both readings lie after all three days, so 0 is certain.
  test.each([
    ['the cells show the day first', SINCE, DAY_FIRST, 'en', '5'],
    ['the cells show the month first', SINCE, MONTH_FIRST, 'fr', '7'],
    [
      'the other condition tells',
      SINCE.replace('SUMIF(', 'SUMIFS(B1:B3,').replace(',B1:B3)', ',A1:A3,"<=31/12/2026")'),
      NAMED,
      'en',
      '5',
    ],
    ['the language tells', SINCE, NAMED, 'fr', '5'],
    ['nothing tells', SINCE, NAMED, 'en', '#VALUE!'],
    ['nothing tells, and it comes to the same', SINCE.replace('01/02', '04/05'), NAMED, 'en', '0'],
    [
      'the day is written so that it can be only one',
      SINCE.replace('01/02/2026', '2026-02-01'),
      NAMED,
      'en',
      '5',
    ],
  ])('no sum is guessed: %s', (_, formula, rows, lang, result) => {
    expect(shown(formula, rows, lang)).toBe(result);
  });
});

const MARCH = '=COUNTIFS(A1:A3,">=2026-03-01",A1:A3,"<=2026-03-31")';

// Days without a year are found in 2026 as well as in 2024. "5 marks" is no day in March, and the
// bare number 46093 is matched as 12 March 2026.
test.each([
  ['de', MARCH, '5. März 2026\n12. März 2026\n1. April 2026', '2'],
  ['fr', MARCH, '5 mars 2026\n12 mars 2026\n1 avril 2026', '2'],
  ['de', MARCH, '5. März\n12. März\n1. April', '2'],
  ['de', MARCH.replaceAll('2026', '2024'), '5. März\n12. März\n1. April', '2'],
  ['en', MARCH, 'March 5\n12 March\n5 marks', '2'],
  ['de', '=COUNTIF(A1:A3,">=12. März")', '5. März\n12. März\n1. April', '2'],
  ['de', '=MATCH("12. März 2026",A1:A3,0)', '46000\n46093\n1. April', '2'],
  // The year stands first: in 1931, there was no such list.
  ['en', MARCH, '26-03-31\n26-03-30\n26-04-01', '2'],
  ['en', MARCH, '31-03-26\n30-03-26\n01-04-26', '2'],
  ['en', '=COUNTIF(A1:A3,">=2020-01-01")', '12-03-58\n26-03-31\n01-04-12', '0'],
])('in "%s", %s finds the days among %j', (lang, formula, rows, result) => {
  expect(shown(formula, rows, lang)).toBe(result);
});

// The heading and "n/a" are left out when the condition is a number, and 7 and 3 when it is a
// letter: only "n/a" comes after "b".
test.each([
  ['=COUNTIF(A1:A4,">5")', '1'],
  ['=COUNTIF(A1:A4,"<5")', '1'],
  ['=COUNTIF(A1:A4,">b")', '1'],
])('no text is above a number, or below it: %s', (formula, result) => {
  expect(shown(formula, 'Amount\n7\n3\nn/a')).toBe(result);
});

/** As people write days where the day stands first. */
const WAYS: Record<string, (y: number, m: number, d: number) => string> = {
  '2026-03-05': (y, m, d) => `${y}-${two(m)}-${two(d)}`,
  '5.3.2026': (y, m, d) => `${d}.${m}.${y}`,
  '05/03/2026': (y, m, d) => `${two(d)}/${two(m)}/${y}`,
  '05-03-2026': (y, m, d) => `${two(d)}-${two(m)}-${y}`,
  '5 March 2026': (y, m, d) => `${d} ${MONTHS[m - 1]} ${y}`,
};
const two = (number: number) => String(number).padStart(2, '0');
const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);

test.each(Object.keys(WAYS).flatMap((cells) => Object.keys(WAYS).map((asked) => [cells, asked])))(
  'of days such as %s, those from one that is written as %s on are counted',
  (inCells, asked) => {
    // Days stop at 28, so that they exist in every month. The steps through months and days only
    // come round together after 84, so all 60 dates differ.
    const days = Array.from({ length: 60 }, (_, n) => [
      2025 + (n % 3),
      ((n * 7) % 12) + 1,
      ((n * 11) % 28) + 1,
    ]);
    const rows = days.map(([y, m, d]) => WAYS[inCells!]!(y!, m!, d!)).join('\n');
    for (const [y, m, d] of days.slice(0, 20)) {
      const day = WAYS[asked!]!(y!, m!, d!);
      // Puts dates in calendar order without a date object: a month weighs 31, more than any day
      // here, and a year 12 * 31 = 372.
      const isSince = ([a, b, c]: number[]) => a! * 372 + b! * 31 + c! >= y! * 372 + m! * 31 + d!;
      const counts = ['>=', '<', ''].map((sign) =>
        Number(shown(`=COUNTIF(A1:A60,"${sign}${day}")`, rows, 'fr')),
      );
      const since = days.filter(isSince).length;
      const same = days.filter((other) => other.join() === [y, m, d].join()).length;
      // The day stands in front so that a failure tells which one it was.
      expect([day, ...counts]).toEqual([day, since, 60 - since, same]);
    }
  },
);
