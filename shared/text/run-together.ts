// Words of two people that have met with nothing between them, and would be read as one.

/** Scripts that are written without spaces between words. */
export const UNSPACED = /[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Laoo}\p{sc=Khmr}\p{sc=Mymr}]/u;
const LETTER = /[\p{L}\p{M}\p{N}]/u;

/** Whether a space is missing between what ends and what begins here. */
export function runTogether(before: string, after: string): boolean {
  const [last, next] = [before.at(-1) ?? '', after[0] ?? ''];
  if (!last || !next || /[\s<>]/.test(last + next) || UNSPACED.test(last + next)) return false;
  return LETTER.test(next) && !before.endsWith('&nbsp;');
}

/** Whether what was `written` begins a word, or goes beyond the one that it was written behind. */
export function areWordsApart(before: string, written: string): boolean {
  return !LETTER.test(before.at(-1) ?? '') || before.endsWith('&nbsp;') || /[\s<>]|&nbsp;/.test(written);
}
