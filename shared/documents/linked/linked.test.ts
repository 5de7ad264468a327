/*
 * Checks how a value is found and rewritten where it recurs, how chips are read back and how
 * translated blocks are matched. Plain strings and block records go straight into the functions,
 * so no page is built. Null or a missing match is as much an expected result as a hit.
 */
import { describe, expect, test } from 'vitest';
import { readChipTokens } from './chip-tokens.ts';
import { carryValue, readFigure, writeFigure } from './figures.ts';
import { findPairs, type PairBlock } from './pairs.ts';
import { anchoredPlaces, findPlaces } from './places.ts';

// In the first row x120 fails on its letter, 1200 on the next digit and 1,120 on the comma between
// digits, which leaves 2.
test.each([
  ['120', '120 USD, (120), x120, 1200, 1,120', 2],
  ['234', '1,234 and 234', 1],
  ['東京', '私は東京に住む', 1],
  ['서울', '서울에서 남서울', 1],
  ['كتاب', 'وكتاب المكتاب كتاب', 2],
  ['100 kg', '100\u00a0kg, 100\u2009kg, 100 kgs', 2],
  ['दिल्ली', 'दिल्लीमें', 1],
])('"%s" stands alone in "%s" %d times', (wanted, text, count) => {
  expect(findPlaces(text, wanted)).toHaveLength(count);
});

test('a spot is only looked for inside its phrase', () => {
  const text = 'It costs 12 now. Last year it was 12.';
  // The phrase starts at 17 and its number 17 further on, hence 34. The 12 at 9 lies outside it.
  expect(anchoredPlaces(text, 'Last year it was 12', ['12'])).toEqual([{ at: 34, len: 2 }]);
});

describe('figures', () => {
  // The second column lends only its style, down to the padding: 8 like 007 gives 008.
  test.each([
    ['1234567', '1,234', '1,234,567'],
    ['1234567', '12,34,567', '12,34,567'],
    ['1234567', '1.234', '1.234.567'],
    ['1234567', '1234', '1234567'],
    ['1234.5', '1.234', '1.234,5'],
    ['8', '007', '008'],
    ['135', '١٢٠', '١٣٥'],
    ['0.125', '1,5', '0,125'],
  ])('%s written like %s is %s', (value, like, text) => {
    expect(writeFigure(readFigure(value), readFigure(like))).toBe(text);
  });

  // Null means that the change can't be carried over. In 2026-05-05 nothing shows which 05 is the
  // day, while 2026-05-12 leaves no doubt.
  test.each([
    ['Price 120', 'Price 135', '120 USD', '135 USD'],
    ['1,200', '1,350', '1.200', '1.350'],
    ['120 USD', '120 EUR', '120 USD each', null],
    ['1 and 2', '2 and 3', '1 or 2', '2 or 3'],
    ['5 and 5', '5 and 6', '5 or 5', '5 or 6'],
    ['1.5', '1.125', '1,5', '1,125'],
    ['7', '8', 'nine', null],
    ['12.05.2026', '13.05.2026', 'Dienstag, 12.05.2026', 'Dienstag, 13.05.2026'],
    ['3.5.2026', '4.5.2026', 'am 3.5.2026 um 3', 'am 4.5.2026 um 3'],
    ['05.05.2026', '06.05.2026', '2026-05-05', null],
    ['05/05/2026', '06/05/2026', '2026-05-05', null],
    ['05/05/2026', '06/05/2026', 'le 05/05/2026', 'le 06/05/2026'],
    ['12/05/2026', '13/05/2026', '2026-05-12', '2026-05-13'],
    ['10:30', '09:00', 'um 10:30 Uhr', 'um 09:00 Uhr'],
    ['08:30', '09:30', 'at 8:30', 'at 9:30'],
    ['1.2.3', '1.2.4', 'Version 1.2.3 of 2', 'Version 1.2.4 of 2'],
    ['1.234,50 on 1.5.2026', '1.300,50 on 1.5.2026', '1,234.50', '1,300.50'],
    ['12,34,567', '12,34,568', '1,234,567', '1,234,568'],
  ])('%s becoming %s makes "%s" %j', (was, now, other, result) => {
    expect(carryValue(was, now, other)).toBe(result);
  });
});

test('chips come back once each, or not at all', () => {
  expect(readChipTokens('a ⟦1: x ⟧ b ⟦2⟧', 2)).toEqual(['a ', { chip: 1, words: 'x' }, ' b ', { chip: 2 }]);
  // Of two chips, these texts lack one, repeat one or name a third.
  for (const text of ['⟦1⟧', '⟦1⟧⟦1⟧', '⟦1⟧⟦3⟧']) expect(readChipTokens(text, 2)).toBeNull();
});

test('named pairs show which other neighbours are translations', () => {
  const texts = [
    ['The harbour opens early every morning', 'Der Hafen öffnet jeden Morgen sehr früh'],
    ['Boats leave from the northern quay', 'Schiffe legen am nördlichen Kai ab'],
    ['Children travel for half the price', 'Kinder fahren zum halben Preis mit'],
    ['There is nothing here to translate', 'There is nothing here either, really'],
  ];
  // Equal tags and depths make the texts of a pair neighbours, without which patternPairs finds
  // nothing.
  const blocks: PairBlock[] = texts.flat().map((text) => ({ text, tag: 'p', depth: 3, paired: false }));
  // Two named pairs are the fewest that patternPairs learns from. It then finds the third pair by
  // its letters, but not the last, whose texts are both English.
  const pairs = texts
    .slice(0, 2)
    .map(([a, b]) => ({ a: a!.slice(0, 14), b: b!.slice(0, 14), la: 'en', lb: 'de' }));
  expect(findPairs(blocks, pairs).map(({ a, b, named }) => [a, b, named])).toEqual([
    [0, 1, true],
    [2, 3, true],
    [4, 5, false],
  ]);
});
