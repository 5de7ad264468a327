// What a word is, wherever the words of two people meet. It ends with its letters, or where somebody is writing: what stands behind them
// there belongs to another one, though nothing is between the two yet.
import { latePattern } from './late-pattern.ts';

/** As a part of patterns: scripts that are written without spaces between words. */
export const UNSPACED = String.raw`[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Laoo}\p{sc=Khmr}\p{sc=Mymr}]`;
const unspaced = latePattern(UNSPACED);
export const LETTER = /[\p{L}\p{M}\p{N}]/u;
export const WORDS = /[\p{L}\p{M}\p{N}]+/gu;

/** Whether somebody is writing right at that place of a text. */
export type IsWriting = (place: number) => boolean;

const isNobody: IsWriting = () => false;

/** Where the word begins that stands before a place, `from` at the earliest; the place itself when there is none. */
export function startOfWord(text: string, place: number, from = 0, isWriting = isNobody): number {
  const { length } = lettersAtEnd().exec(text.slice(Math.max(from, place - LONGEST_WORD), place))?.[0] ?? '';
  for (let at = place; at > place - length; at--) if (isWriting(at)) return at;
  return place - length;
}

/** Where the word ends that goes on behind a place, `to` at the latest. */
export function endOfWord(text: string, place: number, to = text.length, isWriting = isNobody): number {
  const { length } = lettersAtStart().exec(text.slice(place, Math.min(to, place + LONGEST_WORD)))?.[0] ?? '';
  for (let at = place; at < place + length; at++) if (isWriting(at)) return at;
  return place + length;
}

/** Of a sentence that is written without spaces, nobody can tell the words: each letter stands for itself. */
const IN_WORD = `(?!${UNSPACED})[\\p{L}\\p{M}\\p{N}]`;
const lettersAtStart = latePattern(`^(?:${IN_WORD})+`);
/** "nbsp" isn't any word. */
const lettersAtEnd = latePattern(`(?<![&#]|${IN_WORD})(?:${IN_WORD})+$`);
const LONGEST_WORD = 100;

/** Words of two people have met, and would be read as one: whether a space is missing between what ends and what begins here. */
export function runTogether(before: string, after: string): boolean {
  const [last, next] = [before.at(-1) ?? '', after[0] ?? ''];
  if (!last || !next || /[\s<>]/.test(last + next) || unspaced().test(last + next)) return false;
  return LETTER.test(next) && !before.endsWith('&nbsp;');
}

/** Whether what was `written` begins a word, or goes beyond the one that it was written behind. */
export function areWordsApart(before: string, written: string): boolean {
  return !LETTER.test(before.at(-1) ?? '') || before.endsWith('&nbsp;') || /[\s<>]|&nbsp;/.test(written);
}
