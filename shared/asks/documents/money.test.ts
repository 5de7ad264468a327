/*
 * Runs whole lines and labels through `moneyOn`, `roleOf` and `amountPairs`, from the finding of
 * one amount to the pairing of a small bill. The expected values are exact, so a change to the
 * patterns or to the order of the roles shows up here.
 */
import { expect, test } from 'vitest';
import { amountPairs, moneyOn, roleOf } from './money.ts';

test.each([
  ['Total $1,234.50 and -12.00', ['$1,234.50', '-12.00']],
  ['Tổng cộng: 1.500.000 đồng', ['1.500.000 đồng']],
  ['on 12.05.2024, 12.05/2024, 450 kWh at 8.25%', []],
  ['Net payé 2 098,40 €, 3 items', ['2 098,40 €']],
  ['2 items, 2024', []],
])('the amounts of "%s"', (line, amounts) => {
  // The offsets have to cut exactly `raw` out of the line, its minus and currency included.
  const found = moneyOn(line);
  expect(found.map(({ raw }) => raw)).toEqual(amounts);
  for (const { start, end, raw } of found) expect(line.slice(start, end)).toBe(raw);
});

// "Minimum payment due" also holds phrases of `due` and `payment`; it is `minimum` because that
// role stands first in `ROLE_RES`.
test.each([
  ['Minimum payment due', 'minimum'],
  ['Payment due', 'due'],
  ['Previous balance', 'past'],
  ['Payments received, thank you', 'payment'],
  ['Please pay this by Friday: total amount due', 'due'],
  ['Số tiền phải trả', 'due'],
  ['Net Pay', 'net'],
  ['Kilometres', undefined],
])('"%s" labels an amount of the role %s', (label, role) => {
  expect(roleOf(label)).toBe(role);
});

test('amounts are labelled on their line or by their column, and the last of a run has the label', () => {
  const bill = [
    'New charges: $40.00 $45.00   Late fee $5.00',
    'Previous balance',
    'Amount due',
    '$10.00',
    '$60.00',
    'Thank you',
    'Credit -$3.00',
  ];
  // $40.00 is missing because $45.00 follows it with no words between.
  expect(amountPairs(bill).map(({ label, value, role, neg }) => [label, value, role, neg])).toEqual([
    ['New charges', '$45.00', 'total', false],
    ['Late fee', '$5.00', 'fee', false],
    ['Previous balance', '$10.00', 'past', false],
    ['Amount due', '$60.00', 'due', false],
    ['Credit', '$3.00', undefined, true],
  ]);
});
