/*
 * Checks that words which have run together get their space back, and that others are left as they
 * are.
 */
import { expect, test } from 'vitest';
import { withWordsApart } from './words-apart.ts';

test('words that have met are parted, and a text without spaces holds nobody up', () => {
  // With the X behind it, this word is on neither page, and its length alone keeps it from being
  // tried at each place.
  const data = 'abcdefghij'.repeat(20_000);
  const began = performance.now();
  const html = withWordsApart(`<p>newline ${data}X</p>`, `<p>new ${data}</p>`, '<p>line</p>');
  expect(html).toBe(`<p>new line ${data}X</p>`);
  expect(performance.now() - began).toBeLessThan(1000);
});

test.each([
  [
    'behind the word that somebody has begun in front of it, and written on',
    'We brownwalk',
    'We brown',
    'We bwalk',
    'We brown walk',
  ],
  ['behind their next words', 'We quick brownwalk', 'We quick brown', 'We quwalk', 'We quick brown walk'],
  [
    'as the end of a word that they have corrected',
    'They talking, we walk',
    'They talk, we walk',
    'They walking, we walk',
    'They talking, we walk',
  ],
])('what comes back %s', (_, html, now, wanted, apart) => {
  // In the first row "walk" is known only as the end of "bwalk", whose "b" has since grown into
  // "brown".
  expect(withWordsApart(html, now, wanted)).toBe(apart);
});
