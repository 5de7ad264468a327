/*
 * Checks how dates and labelled values are read from the lines of a paper: first the dates alone
 * and the order of day and month, then values found through their labels, then the role or month
 * that the wording gives a date. The expected dates are ISO strings, so a swapped day and month
 * shows up. The last test bounds the time spent on very long lines.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { datesWithRoles, statedMonth } from './date-roles.ts';
import { dateOrderOf, datesOn } from './dates.ts';
import { labelled } from './labels.ts';
import type { LabelledConcept } from './value-shapes.ts';

/**
 * The third item is the text that the date reports as its own, checked only where given. Dots keep
 * the day first even under "mdy", while "12/0512024", its second slash read as a 1, is mended to
 * "12/05/2024" and becomes 5 December.
 */
const READ: [line: string, iso: string, raw?: string][] = [
  ['Madrid, 15 de marzo de 2024', '2024-03-15'],
  ['Hà Nội, ngày 15 tháng 3 năm 2024', '2024-03-15', 'ngày 15 tháng 3 năm 2024'],
  ['Issued 15MAR2019', '2019-03-15', '15MAR2019'],
  ['am 12.05.2024', '2024-05-12', '12.05.2024'],
  ['DOB 12 05 1990', '1990-05-12', '12 05 1990'],
  ['Exp: 12/0512024', '2024-12-05', '12/05/2024'],
];
test.each(READ)('the date of "%s" is %s, in a document that writes months first', (line, iso, raw) => {
  const [date, ...others] = datesOn(line, 'mdy');
  expect([date?.iso, others]).toEqual([iso, []]);
  if (raw) expect(date!.raw).toBe(raw);
  expect(date!.end - date!.start).toBe(date!.raw.length);
});

test.each([
  ['1/2/2024 and 25/12/2024', 'dmy'],
  ['1/2/2024 and 12/25/2024', 'mdy'],
  ['1/2/2024, total $ 5', 'mdy'],
  ['State of Ohio', 'mdy'],
  ['1/2/2024, total 5 €', 'dmy'],
])('"%s" writes its dates as %s', (text, order) => {
  expect(dateOrderOf(text)).toBe(order);
});

/** The values of a concept, the best first, each marked with "^" where it stands below its label. */
function values(text: string, concept: LabelledConcept, genres: string[] = []): string[] {
  const lines = text.split('\n');
  return labelled(lines, concept, genres, 'dmy').map((hit) => {
    // Labels are searched in the folded line, but their offsets cut the printed one, so a fold
    // that shifted positions would show here. Hits with a date are compared by their ISO form
    // instead.
    if (!hit.iso) expect(lines[hit.line]!.slice(hit.start, hit.end)).toBe(hit.value);
    return (hit.how === 'below' ? '^' : '') + (hit.iso ?? hit.value);
  });
}

/**
 * In the stacked rows the labels come first and the values after them, so "Passport No", second of
 * three, takes the second value. Weighted 3, 7, 1 in turn, the digits of 021000021 add up to 30, a
 * multiple of ten, but those of 021000022 to 31. A label of up to three characters counts only
 * where a field begins, so "no" within a sentence yields nothing.
 */
const LABELLED: [text: string, concept: LabelledConcept, genres: string[], expected: string[]][] = [
  ['Date of birth (DD/MM/YYYY): 12/05/1990', 'birth', [], ['1990-05-12']],
  ['Surname\nPassport No\nDate of expiry\nLEE\nC1234567\n12/05/2031', 'number', ['passport'], ['^C1234567']],
  ['Surname\nPassport No\nDate of expiry\nLEE\nC1234567\n12/05/2031', 'expiry', [], ['^2031-05-12']],
  ['Name\nSex\nDate of expiry\nANNA LEE\n12/05/2031', 'expiry', [], ['^2031-05-12']],
  ['Số / No.: 079203001234', 'number', ['idcard'], ['079203001234']],
  ["Date of expiration / Date d'expiration\n14 Jun 2027", 'expiry', [], ['^2027-06-14']],
  ['Date d’expiration : 14/06/2027', 'expiry', [], ['2027-06-14']],
  ['There is no 12345678 here', 'number', ['idcard'], []],
  ['Passport No: pending, phone 555 123 4567', 'number', ['passport'], []],
  ['Routing number 021000021', 'routing', [], ['021000021']],
  ['Routing number 021000022', 'routing', [], []],
  ['Your policy number is HO-4471-22.', 'policy', [], ['HO-4471-22']],
  ['DL 4471220\nDocument number 9988776', 'number', ['licence'], ['4471220', '9988776']],
];
test.each(LABELLED)('in "%s", the %s of a paper of %j is %j', (text, concept, genres, expected) => {
  expect(values(text, concept, genres)).toEqual(expected);
});

test('the dates of a bill say what they are, also at the head of their column', () => {
  const bill = [
    'Statement date: 05/06/2024   Due date: 25/06/2024',
    'Paid 1/2/2024',
    'Billing date',
    'Due date',
    '03/07/2024',
    '28/07/2024',
    'Thank you',
    'See you on 12/12/2024',
  ];
  // The payment and the closing date have no role, so they are left out altogether.
  expect(datesWithRoles(bill, 'dmy').map(({ iso, role }) => `${role} ${iso}`)).toEqual([
    'issued 2024-06-05',
    'due 2024-06-25',
    'issued 2024-07-03',
    'due 2024-07-28',
  ]);
});

test.each(["Date d'échéance 25/06/2024", 'Date d’échéance 25/06/2024'])('"%s" is due then', (line) => {
  expect(datesWithRoles([line], 'dmy')).toMatchObject([{ iso: '2024-06-25', role: 'due' }]);
});

test.each([
  ['Bill for the month of June, 2024', '2024-06-01'],
  ['Payment for unit 4: March 2024 rent', '2024-03-01'],
  ['Hóa đơn tiền điện tháng 5/2024', '2024-05-01'],
  ['Invoice for 13/2024', undefined],
  ['Welcome, June 2024', undefined],
])('"%s" is for the month %s', (line, month) => {
  expect(statedMonth(['Acme', line])).toBe(month);
});

// The first line has 180,000 characters; going over all of it again for each of its 20,000 dates
// would take 3.6 billion steps. Both lines share the one limit.
test('a line of nothing but dates is read in time', () => {
  const start = workedMs();
  for (const piece of ['1/1/2024 ', 'to 1/1/2024 ']) datesWithRoles([piece.repeat(20_000)], 'dmy');
  expect(workedMs() - start).toBeLessThan(3000);
});
