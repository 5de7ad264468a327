/*
 * Checks the wording for a selection: the innermost named part of a selector is told, with an id
 * before a class in the same part, and tags are summed up by kind. The translator here strips the
 * key's prefix, so the expected words are the bare kinds.
 */
import { expect, test } from 'vitest';
import { friendlyTagSummary, humanizeSelector } from './selection-words.ts';

test.each([
  ['', ''],
  ['body > main > p', ''],
  ['body > #intro > p', 'in #intro'],
  ['#intro > p.lead', 'in .lead'],
  ['section#top.wide', 'in #top'],
  ['div#4th > p', ''],
  ['  .card  h2 ', 'in .card'],
])('%s reads "%s"', (selector, words) => {
  expect(humanizeSelector(selector)).toBe(words);
});

test('neighbours of one kind are counted together, and the first four elements stand for all', () => {
  const t = (key: string) => key.replace('elementKind.', '');
  const of = (tags: string) =>
    friendlyTagSummary(
      tags.split(' ').map((tagName) => ({ tagName })),
      t,
    );
  expect(of('P p img')).toBe('paragraph × 2, picture');
  expect(of('p img p h2 h3 table')).toBe('paragraph, picture, paragraph, heading');
  expect(friendlyTagSummary([], t)).toBe('');
});
