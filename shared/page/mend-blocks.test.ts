/*
 * Damaged markup is mended and compared as text, since the splices count their places in the text
 * before any is applied.
 */
import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { dropTwinIds, mendBlocks } from './mend-blocks.ts';

const line = (id: string, words: string) => `<p${id && ` data-lumivex-ele-id="${id}"`}>${words}</p>`;

// In the third row the first a shows no words, so the second takes over the id and the third loses
// its own.
test.each([
  ['the first', [line('a', 'one'), line('a', 'two')], [line('a', 'one'), line('', 'two')]],
  ['the one with words', [line('a', ''), line('a', 'two')], [line('', ''), line('a', 'two')]],
  [
    'the first with words',
    [line('a', '<br>'), line('b', 'x'), line('a', 'two'), line('b', 'y'), line('a', 'three')],
    [line('', '<br>'), line('b', 'x'), line('a', 'two'), line('', 'y'), line('', 'three')],
  ],
  ['the only one left of two that say the same', [line('a', 'one'), line('a', 'one')], [line('a', 'one')]],
])('of lines with one id, %s keeps it', (_, lines, mended) => {
  const text = lines.join('');
  expect(withSplices(text, dropTwinIds(text))).toBe(mended.join(''));
});

test('a heading without an end gets one in front of a start tag that goes', () => {
  const text = '<h2>one<p><figure><img></figure></main>';
  // Both splices stand at index 7: the p tag must go before the h2 end comes in, or letters of
  // that end would be deleted.
  expect(withSplices(text, mendBlocks(text))).toBe('<h2>one</h2><figure><img></figure></main>');
});

// No tag follows the last end, so the extra one has to go as soon as the second is read.
test.each([
  ['<p>one</p></p>', '<p>one</p>'],
  ['<h2>one</p></h2>', '<h2>one</h2>'],
  ['<p>one</h2></p>', '<p>one</p>'],
])(
  'of the two ends in %s, the line’s own is left, also where a part of a page ends with it',
  (text, mended) => {
    expect(withSplices(text, mendBlocks(text))).toBe(mended);
  },
);
