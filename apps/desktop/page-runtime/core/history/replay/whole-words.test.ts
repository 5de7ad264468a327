/*
 * Checks that a fragment left of a word in which others went on grows back to the whole word, and
 * stays as it is where several would fit.
 */
import { expect, test } from 'vitest';
import { withWordsWhole } from './whole-words.ts';

test.each([
  ['k brown horse', 'Zebras fox quick brown horse home', 'quick brown horse'],
  ['k brown horse', 'Zebras fox quick brown horse walk home', 'quick brown horse'],
  ['one qui', 'one quick quiet two', 'one quick'],
  // Of which of them, nothing tells.
  ['k', 'quick two walk home', 'k'],
])('of a word in which others have gone on, "%s" isn’t left of "%s"', (left, there, whole) => {
  expect(withWordsWhole(left, there, '<br>')).toBe(whole);
});

// Both "horse" and "home" end in "e", but "home" stood there before and isn't wanted, so "horse"
// is meant.
test('the end of a word that others have finished isn’t taken for that of one which the step takes away', () => {
  const [left, there] = ['e ', 'Zebras brown horse walk home'];
  expect(withWordsWhole(left, there, 'horse ', 'Zebras brown horswalk home horse ')).toBe('horse ');
});

// Only the fourth argument differs: it tells whether "quick" was already whole when the step made
// "ick".
test.each([
  ['fox qu two ick', 'quick'],
  ['fox quick two', 'ick'],
])('where "%s" was made "ick", it is "%s" once more', (before, whole) => {
  expect(withWordsWhole('ick', 'fox quick two', 'ick', before)).toBe(whole);
});
