/*
 * Checks that a selection of 1050 characters gives `words` cut to its first 500, while `place`
 * keeps the offsets and the whole text.
 */
import { expect, test } from 'vitest';
import { pageSelection } from './page-selection.ts';

test('words that are too long to be sent twice are known by their place', () => {
  const text = 'Keep the rooms warm. '.repeat(50);
  const html = `<span data-lx-ai-range="">${text}</span>`;
  expect(pageSelection({ aiTextRange: { hostId: 'p1', start: 3, end: 3 + text.length, text, html } })).toEqual({
    ids: ['p1'],
    words: text.slice(0, 500),
    place: { start: 3, end: 3 + text.length, text },
  });
});
