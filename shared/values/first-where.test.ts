/*
 * Compares the search by halves with a plain look from the start, for lists of 0 to 19 even
 * numbers.
 */
import { expect, test } from 'vitest';
import { firstWhere } from './first-where.ts';

test('the place from which something holds is the same as in a look at each, in lists of every length', () => {
  for (let length = 0; length < 20; length++) {
    const list = Array.from({ length }, (_, place) => place * 2);
    // From -1, which holds everywhere, to a number beyond the last, which holds nowhere.
    for (let wanted = -1; wanted <= length * 2; wanted++) {
      const first = list.findIndex((one) => one >= wanted);
      expect(firstWhere(list, (one) => one >= wanted)).toBe(first < 0 ? length : first);
      expect(firstWhere(list, (_, place) => place * 2 >= wanted)).toBe(first < 0 ? length : first);
    }
  }
});
