/*
 * Pins down which days detectDateRange takes from an ask, seen from one fixed Thursday so that
 * relative words give steady dates. The large table runs through both of its readers and the
 * choice between them. The later tests cover the start of a fiscal year and then call the period
 * reader's own functions directly, to show when these decline to answer.
 */
import { expect, test } from 'vitest';
import { detectDateRange } from './date-range.ts';
import { detectPeriodRange, pairedPeriods } from './period-range.ts';

// Thursday, 15 October 2026.
const NOW = new Date(2026, 9, 15, 12);
/**
 * Joins a range into one string. An ask without a range gives '', which no real range can equal
 * because of its dots. Where fyStartMonth is left out, the default of 1 applies.
 */
const days = (ask: string, fyStartMonth?: number): string => {
  const range = detectDateRange(ask, NOW, fyStartMonth);
  return range ? `${range.from}..${range.to}` : '';
};

// A window that has begun is cut off at today, as in "since 2022", while "next week" lies ahead
// and keeps its end. A month still to come falls back a year, so November means 2025. Two dates
// make one range with the gap inside it: "March and May" covers April too. In "the first week of
// March" the seven days end 24 days before the month does, more than the SLACK of 3, so the
// narrower reading wins. Names such as "IMG_2044.HEIC" are blanked before either reader runs, so
// 2044 is never taken for a year.
test.each([
  ['invoices from last quarter', '2026-07-01..2026-09-30'],
  ['bank statements Jan 2024 to Mar 2025', '2024-01-01..2025-03-31'],
  ['photos from the first week of March', '2026-03-01..2026-03-07'],
  ['hóa đơn tháng trước', '2026-09-01..2026-09-30'],
  ['Rechnungen vom letzten Monat', '2026-09-01..2026-09-30'],
  ['先月の請求書', '2026-09-01..2026-09-30'],
  ['statement from March', '2026-03-01..2026-03-31'],
  ['statement from November', '2025-11-01..2025-11-30'],
  ['march electricity bill 2023', '2023-03-01..2023-03-31'],
  ['summer photos 2022', '2022-06-01..2022-08-31'],
  ['invoices March and May', '2026-03-01..2026-05-31'],
  ['Jan, Feb and Mar 2024 payslips', '2024-01-01..2024-03-31'],
  ['invoices november to february 2026', '2025-11-01..2026-02-28'],
  ['Q1 to Q3 2024 reports', '2024-01-01..2024-09-30'],
  ['the Q3 bank statement', '2026-07-01..2026-09-30'],
  ['tiền điện tháng 7, 8, 9', '2026-07-01..2026-09-30'],
  ['hóa đơn quý 2 năm 2024', '2024-04-01..2024-06-30'],
  ['tax returns 2022 and 2023', '2022-01-01..2023-12-31'],
  ['photos from last year', '2025-01-01..2025-12-31'],
  ['photos from the past year', '2025-10-15..2026-10-15'],
  ['photos from 2019 to now', '2019-01-01..2026-10-15'],
  ['photos des années 1990', '1990-01-01..1999-12-31'],
  ['invoice March 5, 2024', '2024-03-05..2024-03-05'],
  ['summer 2023 photos', '2023-06-01..2023-08-31'],
  ['photos from yesterday', '2026-10-14..2026-10-14'],
  ['expenses year to date', '2026-01-01..2026-10-15'],
  ['bank statements for the last 3 months', '2026-07-15..2026-10-15'],
  ['sao kê 3 tháng gần đây', '2026-07-15..2026-10-15'],
  ['photos before 2020', '1900-01-01..2019-12-31'],
  ['contracts since 2022', '2022-01-01..2026-10-15'],
  ['photos not older than 2010', '2010-01-01..2026-10-15'],
  ['hợp đồng sau năm 2022', '2023-01-01..2026-10-15'],
  ['flights next week', '2026-10-19..2026-10-25'],
  ['счета за март 2024', '2024-03-01..2024-03-31'],
  ['2024年3月的发票', '2024-03-01..2024-03-31'],
  ['statements for January 2026 and last month', '2026-01-01..2026-09-30'],
  ['Q1 2024 and Q3 2025', '2024-01-01..2025-09-30'],
  // Years that begin elsewhere
  ['school year 2023-2024 report card', '2023-08-01..2024-07-31'],
  ['học bạ năm học 2023-2024', '2023-08-01..2024-07-31'],
  ['last school year photos', '2025-08-01..2026-07-31'],
  ['2024年度の決算書', '2024-04-01..2025-03-31'],
  ['昨年度の決算書', '2025-04-01..2026-03-31'],
  // Nothing to go by
  ['the signed lease', ''],
  ["photos from mom's birthday", ''],
  ['photos with April', ''],
  ['christmas photos', ''],
  ['the most recent invoice', ''],
  ['the last 3 invoices', ''],
  ['the statement for the month of May', '2026-05-01..2026-05-31'],
  ['IMG_2044.HEIC', ''],
  ['bao-cao-2025.docx', ''],
  ['hợp đồng với công ty Thái Dương', ''],
])('%s', (ask, range) => {
  expect(days(ask)).toBe(range);
});

test('a fiscal year begins when the company says', () => {
  // Reads the same ask for a company whose year begins in January and for one that begins in July.
  const fiscal = (ask: string): string[] => [1, 7].map((month) => days(ask, month));
  // A fiscal year is called after the year in which it ends: begun in July, FY2024 starts in July
  // 2023.
  expect(fiscal('the FY2024 report')).toEqual(['2024-01-01..2024-12-31', '2023-07-01..2024-06-30']);
  for (const years of ['FY24 and FY25', 'FY2024 and 2025', 'FY24-25'])
    expect(fiscal(`budgets ${years}`)).toEqual(['2024-01-01..2025-12-31', '2023-07-01..2025-06-30']);
  // In October 2026 a year begun in July 2026 is already running, so the last full one ended in
  // June 2026.
  expect(fiscal('last fiscal year budget')).toEqual(['2025-01-01..2025-12-31', '2025-07-01..2026-06-30']);
  // Quarters count from the company's first month, which makes July to September the Q1 of a July
  // year.
  expect(fiscal('Q1 FY24 sales')).toEqual(['2024-01-01..2024-03-31', '2023-07-01..2023-09-30']);
});

test('each month and quarter is paired with the year beside it', () => {
  const text = 'Jan 2024 and Q1 2025';
  // `pts` holds the first month of each period and `ends` its last: Q1 runs from month 1 to month
  // 3, while January is both.
  expect(pairedPeriods(text, [1], [1])).toEqual({
    pts: [
      { y: 2024, m: 1 },
      { y: 2025, m: 1 },
    ],
    ends: [
      { y: 2024, m: 1 },
      { y: 2025, m: 3 },
    ],
  });
  // February is passed in but isn't in the text, so the whole pairing is given up.
  expect(pairedPeriods(text, [1, 2], [1])).toBeUndefined();
  // January has no year beside it and doesn't borrow the 2025 of the quarter.
  expect(pairedPeriods('January and Q1 2025', [1], [1])).toBeUndefined();
});

test('a period that is bounded on one side is left to the words', () => {
  // Without a period to weigh against, detectDateRange returns the words' own window.
  expect(detectPeriodRange('photos since 2022', NOW, 1)).toBeUndefined();
});
