/*
 * Checks `withEnglishMonth` together with `momentOf`: the first puts the English month name into a
 * written day, the second turns the result into a day number or null.
 */
import { expect, test } from 'vitest';
import { withEnglishMonth } from './month-names.ts';
import { momentOf } from './written-days.ts';

test.each([
  ['de', '5. März 2026'],
  ['de', '5. Mär 2026'],
  ['fr', '5 mars 2026'],
  ['es', '5 de marzo de 2026'],
  ['pt-BR', '5 de março de 2026'],
  ['it', '5 marzo 2026'],
  ['nl', '5 maart 2026'],
  ['nl', '5-mrt-2026'],
  ['pl', '5 marca 2026'],
  ['cs', '5. března 2026'],
  ['ru', '5 марта 2026 г.'],
  ['tr', '5 Mart 2026'],
  ['el', '5 Μαρτίου 2026'],
  ['hi', '5 मार्च 2026'],
  ['en', '5 March 2026'],
  ['ja', '2026年3月5日'],
  ['ko', '2026년 3월 5일'],
])('in "%s", "%s" is 5 March', (lang, text) => {
  // Days count from 30 December 1899, so 1 January 2026 is 46,023 and 5 March 63 days later; noon
  // adds a half.
  expect(momentOf(withEnglishMonth(text, lang), 'day')).toBe(46_086);
  expect(momentOf(withEnglishMonth(`${text} 12:00`, lang), 'day')).toBe(46_086.5);
});

test.each(['5 Männer 2026', '5 Mars 2026 x', 'März 2026', '12 Rue de Mars 2026 1'])(
  '"%s" is no day',
  (text) => {
    expect(momentOf(withEnglishMonth(text, 'de'), 'day')).toBeNull();
  },
);

// `NAMED_DAY` allows at most 40 characters between day and year, so the long gap fails early and
// `momentOf` receives it unchanged.
test.each(['x', 'x 9:30'])('a text with a long gap before "%s" is soon known to be no day', (end) => {
  expect(momentOf(withEnglishMonth(`5${' '.repeat(50_000)}${end}`, 'de'), 'day')).toBeNull();
});
