/*
 * Holds canonicalJson to exact strings: capitals sort before the underscore and small letters,
 * undefined members vanish, and undefined or missing array elements become null.
 */
import { expect, test } from 'vitest';
import { canonicalJson } from './canonical-json.ts';

test.each([
  [{ b: 1, a: [1, undefined], c: undefined }, '{"a":[1,null],"b":1}'],
  [{ a: 1, B: 2, _: 3 }, '{"B":2,"_":3,"a":1}'],
  [new Array(2), '[null,null]'],
  [{ text: 'ü\n"' }, '{"text":"ü\\n\\""}'],
  [[Number.NaN, 1e21, -0, true, null, undefined, () => 1], '[null,1e+21,0,true,null,null,null]'],
])('%o has one form', (value, text) => {
  expect(canonicalJson(value)).toBe(text);
});
