/*
 * Checks which language an age is written in, and that the short units can't be mistaken for one
 * another. The strings set by one call stay in force for the next, so a test that needs a language
 * sets it itself.
 */
import { expect, test } from 'vitest';
import { oneLine } from '#shared/text/one-line.ts';
import { setToolStrings } from '../core/tool-kit/tool-strings.ts';
import { timeAgo } from './time-ago.ts';

test('an age is told in the language of the words around it', () => {
  const now = Date.parse('2026-05-04T12:00:00Z');
  const ago = () => timeAgo('2026-05-04T09:00:00Z', now);
  setToolStrings({ language: 'de', 'comments.now': 'now' });
  expect(ago()).toBe('3 hr. ago');
  // Only this string changes: once it differs from the English one, the "de" set earlier counts.
  setToolStrings({ 'comments.now': 'jetzt' });
  expect(ago()).toContain('vor 3');
});

test.each([
  ['de', 'vor 7 Min.', 'vor 7 Monaten'],
  ['es', 'hace 7 min', 'hace 7 meses'],
  ['fr', 'il y a 7 min', 'il y a 7 mois'],
  ['ro', 'acum 7 min.', 'acum 7 luni'],
  ['bg', 'преди 7 мин', 'преди 7 месеца'],
])('minutes and months are told apart, and neither reads as metres: %s', (language, minutes, months) => {
  const now = Date.parse('2026-05-04T12:00:00Z');
  setToolStrings({ language, 'comments.now': '…' });
  // 7 × 30 days is 18,144,000 seconds; divided by the month's 2,592,000 that gives exactly 7.
  const ago = (length: number) => oneLine(timeAgo(new Date(now - 7 * length).toISOString(), now));
  expect([ago(60_000), ago(30 * 86_400_000)]).toEqual([minutes, months]);
});
