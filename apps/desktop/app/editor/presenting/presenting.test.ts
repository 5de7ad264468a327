/*
 * Checks the pure parts of presenting against tables, without a frame: the action of a key, the
 * text of a duration, and the index in a counter.
 */
import { expect, test } from 'vitest';
import { deckKeyAction } from './deck-keys.ts';
import { formatElapsed } from './elapsed-time.ts';
import { positionIn } from './preview-deck.ts';

// Every plain object inherits toString, so a careless table lookup would find an action there.
test.each([
  ['ArrowRight', {}, 'next'],
  ['ArrowLeft', { shift: true }, 'prev'],
  [' ', {}, 'next'],
  [' ', { shift: true }, 'prev'],
  ['Home', {}, 'first'],
  ['End', { mod: true }, null],
  ['toString', {}, null],
])('the key "%s" with %o', (key, held, action) => {
  expect(deckKeyAction(key, held)).toBe(action);
});

test.each([
  [59_999, '00:59'],
  [3_600_000, '1:00:00'],
  [3_729_000, '1:02:09'],
  [-5, '00:00'],
])('%i ms are %s', (ms, text) => expect(formatElapsed(ms)).toBe(text));

test.each([
  ['3 / 9', 2],
  [' 12 / 40 ', 11],
  ['', undefined],
  ['0 / 9', undefined],
  ['slide three', undefined],
])('the counter "%s"', (text, index) => expect(positionIn(text)?.index).toBe(index));
