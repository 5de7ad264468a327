/*
 * Checks how the name of a party is cleaned, read out of an ask, and found again in a document.
 * Tables of asks and expected names cover the readers, and a last test bounds the time they take
 * on long repetitive text.
 */
import { expect, test } from 'vitest';
import { fold } from '#shared/text/fold.ts';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { fieldDef } from './field-table.ts';
import { cleanParty, idOwner, leftoverParty, partyInText, partyOf } from './party.ts';

// "Invoice" stays because the last word left is not stripped. "The Acme" is refused for its first
// word, which is on the list of words that begin no name.
test.each([
  ['“Acme” please?', 'Acme'],
  ['Acme invoices', 'Acme'],
  ['invoice', 'invoice'],
  ['the Acme', undefined],
  ['my company', undefined],
  ['last month', undefined],
])('%s is the party %s', (raw, name) => {
  expect(cleanParty(raw)).toBe(name);
});

// Whose thing is asked for; nobody's but the person's own when there is no name.
test.each([
  ["Acme's EIN", 'Acme'],
  ['looking for the EIN of Acme Widgets please', 'Acme Widgets'],
  ['account number for the Acme lease', 'Acme'],
  ['my EIN', undefined],
  ['invoice from last month', undefined],
  ['statement from Chase', undefined],
  ['số tài khoản của công ty An Phát là gì', 'An Phát'],
  ['mst của Năm Sao', 'Năm Sao'],
  ['mã số thuế cty Hoa Sen năm 2024', 'Hoa Sen'],
  ['gửi cho mình hợp đồng của tôi', undefined],
])('%s: %s', (ask, name) => {
  // With the last argument true, bank names are blanked first, so "statement from Chase" falls to
  // the requester.
  expect(partyOf(ask, fold(ask), true)).toEqual(name ? { kind: 'named', name } : { kind: 'requester' });
});

test('what is left of an ask for a field is its party', () => {
  const ein = fieldDef('us.ein');
  expect(leftoverParty("what is Acme Widgets' EIN for March 2024", ein)).toBe('acme widgets');
  expect(leftoverParty('EIN for March 2024', ein)).toBeUndefined();
  // Six words are left here, one more than a leftover name may have.
  expect(leftoverParty('alpha beta gamma delta epsilon zeta', ein)).toBeUndefined();
});

test('a party is found however a document splits its name', () => {
  expect(partyInText('Wells Fargo', 'your WellsFargo account')).toBe(true);
  expect(partyInText('Techbank', 'Tech Bank JSC')).toBe(true);
  expect(partyInText('Acme Widgets', 'Acme makes widgets')).toBe(false);
});

test.each([
  ['número de identidad de García y Hijos y', 'García y Hijos'],
  ['numéro de SIRET du Groupe Martin ?', 'Groupe Martin'],
  ['passport number of Ann Lee, please', 'Ann Lee'],
  ['passport of Ann', undefined],
])('%s belongs to %s', (ask, owner) => {
  expect(idOwner(ask)).toBe(owner);
});

test('hostile text takes no longer than its length', () => {
  const began = workedMs();
  for (const piece of [' ', 'a', 'A ', 'A-', "a's ", 'cua ', 'of ', '? ', 'em ', '“']) {
    const text = piece.repeat(40_000 / piece.length);
    partyOf(text, fold(text), true);
    cleanParty(text);
    leftoverParty(text);
    // The "ein" in front gets the text past the check for an identity number, so that the owner
    // pattern runs too.
    idOwner(`ein ${text}`);
    partyInText('a a a b', text);
  }
  // The limit is for all the pieces together.
  expect(workedMs() - began).toBeLessThan(5000);
});
