/*
 * Holds the table of fields to its patterns and lookups. The first cases run the bare pattern of a
 * field over a text and expect the raw matches in their order, before any normalizing or check.
 * One limit of time then covers all patterns together, on long texts that invite backtracking. The
 * last tests ask for fields by id and for the names of banks in a text.
 */
import { expect, test } from 'vitest';
import { fold } from '#shared/text/fold.ts';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { bankOf } from './banks.ts';
import { fieldDef, fieldDefs } from './field-table.ts';

// What a field takes out of a text, and what it leaves alone.
test.each([
  ['us.ein', 'EIN: 12-3456789, or 123456789 and 1234-56789', ['12-3456789', '123456789']],
  ['us.routing', '021000021 0210000211', ['021000021']],
  ['bank.account', '0011 0042 68123, $1,234.50 and 12/05/2024', ['0011 0042 68123']],
  ['bank.iban', 'DE89 3704 0044 0532 0130 00 BIC COBADEFFXXX', ['DE89 3704 0044 0532 0130 00']],
  ['bank.swift', 'BIC COBADEFFXXX', ['COBADEFFXXX']],
  ['vn.mst', 'MST 0312345678-001 và 0312345678', ['0312345678-001', '0312345678']],
  ['vn.cccd', '079 203 001 234 hoặc 079203001234', ['079 203 001 234', '079203001234']],
  ['passport.number', 'No C1234567', ['C1234567']],
  ['invoice.number', 'Invoice INV-2024/0042 FINAL', ['INV-2024/0042']],
  [
    'due.date',
    'Due March 5, 2024 or 05/03/2024, ngày 5 tháng 3 năm 2024',
    ['March 5, 2024', '05/03/2024', 'ngày 5 tháng 3 năm 2024'],
  ],
  ['total', 'Total $1,234.50; 1.500.000 VND', ['$1,234.50', '1.500.000 VND']],
  ['phone', 'Tel. (028) 3822 1234', ['(028) 3822 1234']],
  ['email', 'ann.o+tax@example.co.uk.', ['ann.o+tax@example.co.uk']],
])('%s in "%s"', (id, text, values) => {
  const field = fieldDef(id)!;
  // Case is ignored for dates alone, and `u` is needed for the `\p` classes. In the first case
  // "1234-56789" gives nothing, as the pattern wants seven digits behind the first two.
  expect(text.match(new RegExp(field.value.re, field.value.normalize === 'date' ? 'giu' : 'gu'))).toEqual(
    values,
  );
});

test('no pattern of a value takes long over a hostile text', () => {
  const started = workedMs();
  for (const field of fieldDefs()) {
    const pattern = new RegExp(field.value.re, 'giu');
    // Each unit makes 50,000 repeats of something that many patterns can begin with but not
    // finish.
    for (const unit of ['1', 'A', 'A1', '1 ', '-', '1,', '1-', ' ', 'a.', 'jan '])
      unit.repeat(50_000).match(pattern);
  }
  // The limit is for the sum over all fields and units, so a new field uses up part of it.
  expect(workedMs() - started).toBeLessThan(5000);
});

test('only an id of the table is a field', () => {
  // "us" begins several ids but is none, and what isn't a string gets no field instead of an
  // error.
  expect([fieldDef('us.ein')?.id, fieldDef('us'), fieldDef(3), fieldDef(undefined)]).toEqual([
    'us.ein',
    undefined,
    undefined,
    undefined,
  ]);
});

test.each([
  ['Pay at MBBank today', 'MB Bank'],
  ['the us-bank statement', 'U.S. Bank'],
  ['Vietcombank hay ACB', 'Vietcombank'],
  ['the river bank', undefined],
])('%s', (text, bank) => {
  // The word "bank" alone names none, and of two names in a text the first is given here.
  expect(bankOf(fold(text), text)).toBe(bank);
});
