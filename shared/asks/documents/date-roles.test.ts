/*
 * Pins how dates are read from a line, how a document's day and month order is told, which role a
 * date gets and which month a bill is for. The later tests build on the earlier ones: roles and
 * months can only be right where `datesOn` finds the dates.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { datesWithRoles, statedMonth } from './date-roles.ts';
import { dateOrderOf, datesOn } from './dates.ts';

/**
 * `raw` is given where the text of the find matters as well as the day.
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
  // The span keeps its length even where `raw` differs from the line: "12/0512024" is read as
  // "12/05/2024", ten characters each.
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
  // "Paid" and "See you on" are no labels, and as words beside the date they also rule out a
  // column, so those two dates are missing here.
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

test('a line of nothing but dates is read in time', () => {
  const start = workedMs();
  // The first piece has no labels, the second one for each date, so both walks are tried at
  // length.
  for (const piece of ['1/1/2024 ', 'to 1/1/2024 ']) datesWithRoles([piece.repeat(20_000)], 'dmy');
  expect(workedMs() - start).toBeLessThan(3000);
});
