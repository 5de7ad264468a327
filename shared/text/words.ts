// What a word is, wherever the words of two people meet. It ends with its letters, or where somebody is writing: what stands behind them
// there belongs to another one, though nothing is between the two yet.

const UNSPACED_SCRIPTS = String.raw`\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Laoo}\p{sc=Khmr}\p{sc=Mymr}`;
/** Scripts that are written without spaces between words. */
export const UNSPACED = new RegExp(`[${UNSPACED_SCRIPTS}]`, 'u');
export const LETTER = /[\p{L}\p{M}\p{N}]/u;
export const WORDS = /[\p{L}\p{M}\p{N}]+/gu;

/** Whether somebody is writing right at that place of a text. */
export type IsWriting = (place: number) => boolean;

const isNobody: IsWriting = () => false;

/** Where the word begins that stands before a place, `from` at the earliest; the place itself when there is none. */
export function startOfWord(text: string, place: number, from = 0, isWriting = isNobody): number {
  const { length } = AT_END.exec(text.slice(Math.max(from, place - LONGEST_WORD), place))?.[0] ?? '';
  for (let at = place; at > place - length; at--) if (isWriting(at)) return at;
  return place - length;
}

/** Where the word ends that goes on behind a place, `to` at the latest. */
export function endOfWord(text: string, place: number, to = text.length, isWriting = isNobody): number {
  const { length } = AT_START.exec(text.slice(place, Math.min(to, place + LONGEST_WORD)))?.[0] ?? '';
  for (let at = place; at < place + length; at++) if (isWriting(at)) return at;
  return place + length;
}

/** Of a sentence that is written without spaces, nobody can tell the words: each letter stands for itself. */
const IN_WORD = `(?!${UNSPACED.source})[\\p{L}\\p{M}\\p{N}]`;
const AT_START = new RegExp(`^(?:${IN_WORD})+`, 'u');
/** "nbsp" isn't any word. */
const AT_END = new RegExp(`(?<![&#]|${IN_WORD})(?:${IN_WORD})+$`, 'u');
const LONGEST_WORD = 100;

/** Words of two people have met, and would be read as one: whether a space is missing between what ends and what begins here. */
export function runTogether(before: string, after: string): boolean {
  const [last, next] = [before.at(-1) ?? '', after[0] ?? ''];
  if (!last || !next || /[\s<>]/.test(last + next) || UNSPACED.test(last + next)) return false;
  return LETTER.test(next) && !before.endsWith('&nbsp;');
}

/** Whether what was `written` begins a word, or goes beyond the one that it was written behind. */
export function areWordsApart(before: string, written: string): boolean {
  return !LETTER.test(before.at(-1) ?? '') || before.endsWith('&nbsp;') || /[\s<>]|&nbsp;/.test(written);
}
