// The codes of invitations and join links, as people type and paste them.
import { expect, test } from 'vitest';
import { canonicalise, errorOf, groupedCode } from './invitation-code.ts';
import { codeFromInput } from './join-code.ts';

test.each([
  ['  https://lumivex.test/join/AbC123?x=1 ', 'AbC123'],
  ['HTTPS://LUMIVEX.TEST/JOIN-LINK/a%20b/', 'a b'],
  ['/join/50%', '50%'],
  ['/join/a/..', null],
  ['/join/%2e%2e', null],
  ['abcd', 'abcd'],
  ['ab', null],
  ['my.team', null],
  ['', null],
])('%j holds the code %j', (text, code) => expect(codeFromInput(text)).toBe(code));

test.each([
  ['abcd-efgh-jkmn', 'ABCDEFGHJKMN', 'ABCD-EFGH-JKMN'],
  ['A0B1CIOUD', 'ABCD', 'ABCD'],
  ['23456789ABCDEFGHJKLM', '23456789ABCD', '2345-6789-ABCD'],
  ['ABCDE', 'ABCDE', 'ABCD-E'],
  ['ａｂｃｄ２', 'ABCD2', 'ABCD-2'],
])('%s is the invitation code %s', (typed, code, shown) => {
  expect([canonicalise(typed), groupedCode(canonicalise(typed))]).toEqual([code, shown]);
});

test.each([
  [429, { code: 'CODE_USED' }, 'rateLimit'],
  [410, null, 'used'],
  [400, { error: { code: 'INVALID_CODE' } }, 'invalid'],
  [400, { message: { code: 'CODE_USED' } }, 'used'],
  [500, { error: 'INVALID_CODE' }, 'generic'],
])('a refusal with %i and %j reads "%s"', (status, body, kind) => expect(errorOf(status, body)).toBe(kind));
