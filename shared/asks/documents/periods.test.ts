/*
 * Checks which months, quarters and years are read from a file name, from the head of a text, and
 * from both together. Each result is written as one short string, so that a table row can state it
 * whole. The last test runs the patterns themselves over long, repetitive input.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { _checksRegexes, documentPeriods, namePeriods, type PeriodReading, textPeriods } from './periods.ts';

/** "9.2025 Q2; 2025": months and quarters, and after ";" the years. */
function shown({ periods, years }: PeriodReading): string {
  // A period shows only a year of its own; "April_invoice.pdf" gives a bare "4".
  const names = periods.map(
    ({ month, quarter, year }) => (quarter ? `Q${quarter}` : month) + (year ? `.${year}` : ''),
  );
  return `${names.join(' ')}; ${[...new Set(years)].join(' ')}`.trim();
}

// "05-27-2025" is May, as 27 can't be a month, while "05-09-2025" could be either and keeps only
// its year.
test.each([
  ['Acme – Invoice 0927 (Sept 2025).pdf', '9.2025; 2025'],
  ['Q3_2025_bank_statement.pdf', 'Q3.2025; 2025'],
  ['scan 20250915.pdf', '9.2025; 2025'],
  ['2025-13 draft.pdf', '; 2025'],
  ['05-09-2025.pdf', '; 2025'],
  ['05-27-2025.pdf', '5.2025; 2025'],
  ['T9-25 luong.xlsx', '9.2025; 2025'],
  ['Lương T9.pdf', '9;'],
  ['T4 slip.pdf', ';'],
  ['April_invoice.pdf', '4;'],
  ['April Smith resume.pdf', ';'],
  ['Lop 9 2024.pdf', '; 2024'],
  ['W-9 2024.pdf', '; 2024'],
  ['No. 2024.pdf', ';'],
  ['season 2023-24.pdf', '; 2023 2024'],
  ['bảng lương tháng 3 năm 1980.xlsx', '; 1980'],
])('a file named %s', (name, periods) => {
  expect(shown(namePeriods(name))).toBe(periods);
});

// Q1 and Q2 together mark a list of questions, so its "Q3 revenue" is no quarter either.
test.each([
  ['Form W-9 (Rev. October 2018)\nRequest for your number', ';'],
  ['Q1 What?\nQ2 Who?\nQ3 revenue', ';'],
  ['Revenue report\nQ2 was fine', 'Q2;'],
  ['Báo cáo quý III năm 2024', 'Q3.2024; 2024'],
  ['Hợp đồng số 09/2025/HĐ-LĐ\nngày 5 tháng 10 năm 2025', '10.2025; 2025'],
  ['© 2019 Acme\nFiscal year 2023-24', '; 2023 2024'],
  ['Q4 2024, then October 2024', 'Q4.2024 10.2024; 2024'],
])('a document that begins with %j', (text, periods) => {
  expect(shown(textPeriods(text))).toBe(periods);
});

test('a name that says nothing leaves it to the text', () => {
  expect(shown(documentPeriods({ name: 'scan.pdf', text: 'Statement for March 2025' }))).toBe('3.2025; 2025');
  // Two name patterns read this same month, and `documentPeriods` drops the repeat.
  expect(shown(documentPeriods({ name: 'Hóa đơn tháng 9-2025.pdf', text: 'March 2024' }))).toBe('9.2025; 2025');
});

test('no pattern lingers over hostile text', () => {
  const began = workedMs();
  for (const piece of [' ', '1', '2024-', 'a', '1 ', 'Q1 ', 'rev ', 'a.', '(', 'tel ']) {
    // Each text is 60,000 characters long, whatever the piece.
    const text = piece.repeat(60_000 / piece.length);
    // `matchAll` takes a global pattern through the whole text, where `test` would stop at the
    // first match and move `lastIndex`.
    for (const re of _checksRegexes()) re.global ? [...text.matchAll(re)] : re.test(text);
    namePeriods(text);
  }
  expect(workedMs() - began).toBeLessThan(5000);
});
