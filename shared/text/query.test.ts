/*
 * Checks that withParams sets or removes the named parameters and leaves the others as written.
 */
import { expect, test } from 'vitest';
import { withParams } from './query.ts';

// Both old "sheet" pairs give way to one at the end; "sheets" stays, as whole names are compared.
test.each<[string, Record<string, string | null>, string]>([
  ['', { sheet: 'a&b=c' }, '?sheet=a%26b%3Dc'],
  ['?at=a%20b&sheet=1&sheets=2&sheet=3', { sheet: '4' }, '?at=a%20b&sheets=2&sheet=4'],
  ['sheet', { sheet: null }, ''],
])('"%s" with %o is "%s"', (query, values, changed) => {
  expect(withParams(query, values)).toBe(changed);
});
