/*
 * Tests the correction of misspelt time words from the bottom up: first the edit distance, on
 * chosen pairs and against a plain full-table version, then readTypo with the neighbours of a word
 * as its context. The last test pins entries of the lookup tables.
 */
import { expect, test } from 'vitest';
import { editDistance } from './edit-distance.ts';
import { EN_DAYS, EN_MONTHS, SEASON_WORDS, UNIT_MS, VI_UNITS } from './english-times.ts';
import { readTypo } from './typos.ts';

// The third value is the limit, and a distance above it comes back as the limit plus one: "a" and
// "abcdef" are 5 apart, but give 3 under a limit of 2.
test.each([
  ['abcd', 'abdc', 2, 1],
  ['kitten', 'sitting', 2, 3],
  ['kitten', 'sitting', 3, 3],
  ['a', 'abcdef', 2, 3],
  ['', 'ab', 2, 2],
  ['ca', 'abc', 3, 3],
])('%s and %s, up to %i', (a, b, max, distance) => {
  expect(editDistance(a, b, max)).toBe(distance);
});

test('the band gives the distance that the whole table gives', () => {
  // A fixed seed gives the same words in each run, so a failure can be repeated.
  let seed = 7;
  const next = (below: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  // Three letters and at most six places make repeats and swaps frequent, and empty words occur
  // too.
  const word = (): string => Array.from({ length: next(7) }, () => 'abc'[next(3)]).join('');
  for (let round = 0; round < 3000; round++) {
    const [a, b, max] = [word(), word(), next(4)];
    // The inputs stand on both sides so that a failure shows which pair broke.
    expect([a, b, max, editDistance(a, b, max)]).toEqual([a, b, max, Math.min(wholeTable(a, b), max + 1)]);
  }
});

function wholeTable(a: string, b: string): number {
  // Only the first row and column keep i + j; the loops overwrite the other cells before reading
  // them.
  const table = Array.from({ length: a.length + 1 }, (_, i) =>
    Array.from({ length: b.length + 1 }, (_, j) => i + j),
  );
  for (let i = 1; i <= a.length; i++) {
    for (let j = 1; j <= b.length; j++) {
      const changed = table[i - 1]![j - 1]! + (a[i - 1] === b[j - 1] ? 0 : 1);
      table[i]![j] = Math.min(changed, table[i - 1]![j]! + 1, table[i]![j - 1]! + 1);
      // Two neighbouring letters that changed places cost one step, as in "abcd" and "abdc".
      const isSwap = i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1];
      if (isSwap) table[i]![j] = Math.min(table[i]![j]!, table[i - 2]![j - 2]! + 1);
    }
  }
  return table[a.length]![b.length]!;
}

// The word in question stands between stars.
test.each([
  ['*lsat* week', 'last'],
  ['the *lsat*', undefined],
  ['few *wks* ago', 'weeks'],
  ['*wks* ago', undefined],
  ['last *weak*', undefined],
  ['last *wek*', 'week'],
  ['that *wek*', undefined],
  ['3 *mnoths* ago', 'months'],
  ['*yesturday*', 'yesterday'],
  ['from *febuary*', 'february'],
  ['photos of the *beach*', undefined],
  ['in *agust*', 'august'],
  ['the *agust*', undefined],
  ['*agust* 2024', 'august'],
  ['*march*', undefined],
  ['in *marsh*', undefined],
])('%s', (text, meant) => {
  const words = text.split(' ');
  // For a starred first word, words[at - 1] is undefined, and readTypo takes an empty prev
  // instead.
  const at = words.findIndex((word) => word.startsWith('*'));
  const next = words[at + 1];
  expect(
    readTypo(words[at]!.slice(1, -1), {
      prev: words[at - 1],
      next,
      alone: words.length === 1,
      nextIsTimeWord: next !== undefined && UNIT_MS.has(next),
    }),
  ).toBe(meant);
});

test('the time words of English are known by name', () => {
  expect([EN_MONTHS.get('sept'), EN_DAYS.get('mon'), SEASON_WORDS.get('fall')]).toEqual([9, 1, 'autumn']);
  expect([UNIT_MS.get('weeks'), UNIT_MS.get('tuan'), VI_UNITS.has('tuan'), VI_UNITS.has('week')]).toEqual([
    7,
    7,
    true,
    false,
  ]);
});
