/*
 * Compares countText with worked numbers, and with the system's wc, which has to be installed
 * where this runs.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { countText } from './word-count.ts';

// In "用AI写书 today" the three Chinese characters count singly, and "AI" and "today" make it five.
test.each([
  ['', 0, 0, 0],
  ['  One\n two ', 2, 7, 6],
  ['well-known don’t 3.5 % – and (so) on', 6, 36, 29],
  ['👩‍👩‍👧 ok', 1, 4, 3],
  ['ein Café', 2, 8, 7],
  ['我们今天下午开会讨论预算。', 12, 13, 13],
  ['用AI写书 today', 5, 11, 10],
  ['今日は会議です。', 4, 8, 8],
])('%j', (text, words, characters, charactersNoSpaces) => {
  expect(countText(text)).toEqual({ words, characters, charactersNoSpaces, paragraphs: 0 });
});

test('a text has as many words as the system finds', () => {
  const text = 'The harbour was built in 1874 and burnt down twice.';
  expect(countText(text).words).toBe(Number(execFileSync('wc', ['-w'], { input: text }).toString()));
});
