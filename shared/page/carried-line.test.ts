/*
 * Runs withWordsBack on bare words without tags, so only its first join counts: what came back
 * either replaces the known words or goes behind them after a space.
 */
import { expect, test } from 'vitest';
import { withWordsBack } from './carried-line.ts';

test.each([
  ['with what a colleague has just written', 'tea', 'the early', 'tea the early'],
  ['with one word that has its letters', 'o', 'fox', 'o fox'],
  ['whole, with a word that has grown', 'a te', 'a tea now', 'a tea now'],
  ['whole, with a word typed in front of it', 'tea', 'mytea', 'mytea'],
  ['whole, with letters in the middle of a word', 'Zebras walk', 'Zebiras walk', 'Zebiras walk'],
])('a line that comes back %s keeps all its words, once', (_, known, back, all) => {
  expect(withWordsBack(known, back)).toBe(all);
});
