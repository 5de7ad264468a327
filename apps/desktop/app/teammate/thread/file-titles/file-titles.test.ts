/*
 * Pins how a file's name becomes a title: first the kind of paper and the period read from it,
 * then the period's label, and last the titles of several rows together. The name readers and the
 * English texts are the real ones, so a change in either can show up here.
 */
import { expect, test } from 'vitest';
import { translate } from '../../../core/words/translate.ts';
import { candidate } from '../scripted/records.ts';
import { familyOfName, friendlyTitle, periodLabel, periodOfName } from './friendly-title.ts';
import { rowTitles } from './row-titles.ts';

// Underscores, dots, dashes and plus signs count as spaces between words. "___.pdf" has nothing
// left after that, so it has no kind.
test.each([
  ['bank_statement-2024.03+final.pdf', 'bank-statement', { year: 2024, month: 3 }],
  ['Invoice Q2 2025.pdf', 'invoice', { year: 2025, quarter: 2 }],
  ['tax return 2023.pdf', 'tax-return', { year: 2023 }],
  ['holiday plans.txt', null, null],
  ['___.pdf', null, null],
])('%s is read as what it is, and when', (name, family, period) => {
  expect([familyOfName(name), periodOfName(name)]).toEqual([family, period]);
});

test('the time that was found in a file comes before the one in its name', () => {
  const row = candidate('a', 'Lease March 2024.pdf', {
    checks: [{ k: 'period', asked: { year: 2024 }, found: { year: 2023 } }],
  });
  // The found period replaces the name's as a whole: March is dropped too, and not joined to 2023.
  expect(friendlyTitle(row)).toEqual({
    familyKey: 'teammate.thread.kind.lease',
    bare: 'Lease March 2024',
    period: { year: 2023 },
  });
  expect(friendlyTitle({ name: 'Lease March 2024.pdf' }, { parse: false })).toEqual({
    familyKey: null,
    bare: 'Lease March 2024',
    period: null,
  });
});

// A month is written out when it stands alone and shortened beside a year.
test.each([
  [{ month: 3 }, 'March'],
  [{ month: 3, year: 2025 }, 'Mar 2025'],
  [{ quarter: 2, year: 2025 }, 'Q2 2025'],
  [{ quarter: 2 }, 'Q2'],
  [{ year: 2025 }, '2025'],
  [{}, ''],
  [null, ''],
])('%o is "%s"', (period, label) => {
  expect(periodLabel(period)).toBe(label);
});

// The first name has an underscore and no spaces, so it gives way to kind and time. The second
// reads as written by a person and stays. Both invoices would become the same title for March
// 2024, so each falls back to its own name.
test('two rows are never called alike', () => {
  const rows = [
    candidate('a', 'LEASE_2024-03_v2.pdf'),
    candidate('b', 'Parking agreement 2023.pdf'),
    candidate('c', 'invoice-2024-03-harbour.pdf'),
    candidate('d', 'invoice-2024-03-studio.pdf'),
  ];
  const t = (key: string, values?: Record<string, unknown>) => translate('en', key, values);
  const titles = rowTitles(rows, { t, locale: 'en', parse: true });
  expect([...titles.values()]).toEqual([
    'Lease, Mar 2024',
    'Parking agreement 2023',
    'invoice-2024-03-harbour',
    'invoice-2024-03-studio',
  ]);
});
