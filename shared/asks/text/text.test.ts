/*
 * Checks that folded text can be traced back to its source, that digits and scripts are recognised
 * across writing systems, and that the bounded map drops the right key.
 */
import { expect, test } from 'vitest';
import { asciiDigits, foldWithMap, sourceRange } from './fold-map.ts';
import { Lru } from './lru.ts';
import { scriptOf } from './scripts.ts';

test('a stretch of folded text leads back to the characters from which it came', () => {
  const text = '𝒜x Hóa ĐƠN Số 5';
  const { folded, map } = foldWithMap(text);
  expect(folded).toBe('𝒜x hoa don so 5');
  const at = folded.indexOf('don');
  expect(text.slice(...sourceRange(map, text.length, at, at + 3))).toBe('ĐƠN');
  // '𝒜' takes two UTF-16 units, so 'x' stands at index 2, not 1.
  expect(map[folded.indexOf('x')]).toBe(2);
  expect(sourceRange(map, text.length, 0, folded.length)).toEqual([0, text.length]);
});

test('digits of other scripts become plain ones, and nothing else changes', () => {
  expect(asciiDigits('١٢٣٫٥٪ ३ ５ 年')).toBe('123.5٪ 3 5 年');
});

test.each([
  ['a', 'Latin'],
  ['é', 'Latin'],
  ['ự', 'Latin'],
  ['ы', 'Cyrillic'],
  ['年', 'Han'],
  ['ー', 'Katakana'],
  ['월', 'Hangul'],
  ['म', 'Devanagari'],
  ['𠮷', 'Han'],
  ['3', undefined],
  ['-', undefined],
  ['', undefined],
])('%s is %s', (character, script) => {
  expect(scriptOf(character)).toBe(script);
});

test('the key that was used longest ago is forgotten first', () => {
  const held = new Lru<string, number>(2);
  held.set('a', 1);
  held.set('b', 2);
  // Reading 'a' moves it behind 'b', so the third key pushes out 'b'. The has calls below leave
  // the order alone.
  held.get('a');
  held.set('c', 3);
  expect([held.has('a'), held.has('b'), held.has('c'), held.size]).toEqual([true, false, true, 2]);
});
