/*
 * Checks that exactMeasurer takes widths from the page's fonts and fits them to a given length by
 * widening the spaces or else all characters. The cases share only the constant FONTS.
 */
import { expect, test } from 'vitest';
import { exactMeasurer } from './glyph-widths.ts';

const FONTS = new Map([
  [
    'f1',
    new Map([
      ['a', 500],
      ['W', 1000],
      [' ', 250],
    ]),
  ],
]);

/** Each length is in sizes of the font. */
test.each<[text: string, length: number | undefined, widths: number[]]>([
  ['aW a', undefined, [500, 1000, 250, 500]],
  ['aW a', 2.25, [500, 1000, 250, 500]],
  ['a W a', 2.8, [500, 400, 1000, 400, 500]],
  ['aWa', 2.6, [700, 1200, 700]],
  ['a?', undefined, [500, 600]],
])('"%s", %s long, has the widths of its font and the room between them', (text, length, widths) => {
  // Guesses are hundredths of the font's size, so 60 for the unknown "?" becomes 600.
  const guess = (guessed: string): number[] => guessed.split('').map(() => 60);
  expect(exactMeasurer(FONTS, guess)(text, 'f1', length)?.map(Math.round)).toEqual(widths);
});

test('a font that the page tells nothing about is measured otherwise', () => {
  expect(exactMeasurer(FONTS, () => [7])('a', 'f2')).toEqual([7]);
  expect(exactMeasurer(FONTS, undefined)('a')).toBeUndefined();
});
