/*
 * Checks how the code of a link is read from a path, and which texts count as none.
 */
import { expect, test } from 'vitest';
import { gateToken, tokenInPath } from './gate-token.ts';

// Decoding comes before the check, so "%2e%2E" is dropped as "..", while "50%" stays as it is.
test.each([
  ['/s/AbC_1', 'AbC_1'],
  ['/s/a%2Fb/more', 'a/b'],
  ['/s/50%', '50%'],
  ['/s/%2e%2E', ''],
  ['/s/', ''],
  ['/s', ''],
])('%s carries "%s"', (pathname, token) => expect(tokenInPath(pathname)).toBe(token));

test('a missing parameter is no code, and neither is one that names another route', () => {
  expect([null, '', ' ', '.', '..', ' ... '].map(gateToken)).toEqual(['', '', '', '', '', '...']);
});
