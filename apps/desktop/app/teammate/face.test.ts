/*
 * Checks the letter and colour of a face without a picture: blanks are trimmed, a character of two
 * code units stays whole, and the hash wraps at 32 bits.
 */
import { expect, test } from 'vitest';
import { hueOf, initialOf } from './face.tsx';

test('a face without a picture has a whole letter, and always the same colour', () => {
  expect(['  ', ' émile', '𝒜da'].map(initialOf)).toEqual(['·', 'É', '𝒜']);
  expect(hueOf('')).toBe('h0');
  // Long ids go round the end of the numbers.
  expect(hueOf('0f8fad5b-d9cb-469f-a165-70867728950e')).toBe(
    `h${[...'0f8fad5b-d9cb-469f-a165-70867728950e'].reduce((sum, one) => (sum * 31n + BigInt(one.charCodeAt(0))) % 2n ** 32n, 0n) % 5n}`,
  );
});
