import { expect, test } from 'vitest';
import { fold } from './fold.ts';

test.each([
  ['The CAFÉ of Ångström', 'the cafe of angstrom'],
  ['İstanbul, DIYARBAKIR', 'istanbul, diyarbakir'],
  ['ПЛАН Đà Nẵng', 'план da nang'],
  ['A 😀É𐐀 Z', 'a 😀e𐐀 z'],
])('%s is folded in place, letter by letter', (text, folded) => {
  expect(fold(text)).toBe(folded);
  expect(fold(text)).toHaveLength(text.length);
});
