import { expect, test } from 'vitest';
import { maskContext } from './masks.ts';

/** The answer stands in brackets, which aren't part of the line. */
test.each([
  ['Account [12345678] routing 021000021', 'Account 12345678 routing •••••••••'],
  ['Pay to DE89 3704 0044 0532 0130 00', 'Pay to •••• •••• •••• •••• •••• ••'],
  ['[Ann] ann.b-c@mail.example.com, born 03/04/1980', 'Ann •••.•-•@••••.•••••••.•••, born ••/••/••••'],
  ['Mật khẩu: hoa 123   Room 12', 'Mật khẩu: ••• •••   Room 12'],
  ['Password: 𝒳yz𐐀 [Total 5]', 'Password: •••••• Total 5'],
  ['password rules for visitors', 'password rules for visitors'],
  ['key sk_live_4eC39HqLyjWDarjtT1zdp7dc end', `key ${'•'.repeat(2)}_${'•'.repeat(4)}_${'•'.repeat(24)} end`],
  ['FY24 BUDGET REPORT FOR THE BOARD', 'FY24 BUDGET REPORT FOR THE BOARD'],
])('beside an answer, the numbers and secrets of others are hidden: %s', (marked, masked) => {
  const line = marked.replace(/[[\]]/g, '');
  const start = marked.indexOf('[');
  const shown = maskContext(line, start < 0 ? undefined : [start, marked.indexOf(']') - 1]);
  expect(shown).toBe(masked);
  expect(shown).toHaveLength(line.length);
});

test('a span beyond the line is cut to it', () => {
  expect(maskContext('No 123456', [3, 99])).toBe('No 123456');
  expect(maskContext('No 123456', [-5, 1.9])).toBe('No ••••••');
  expect(maskContext(undefined as unknown as string)).toBe('');
});
