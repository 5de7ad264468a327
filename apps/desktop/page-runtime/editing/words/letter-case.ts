/** The letters of words, small or large by the rules of their language. */
import { usableLocale } from '#shared/text/usable-locale.ts';

/** The pieces are one text in several parts. `afterLetter`: it begins inside a word. */
export function recase(pieces: readonly string[], mode: string, lang: string, afterLetter = false): string[] {
  const locale = usableLocale(lang);
  if (mode === 'lower') return pieces.map((piece) => piece.toLocaleLowerCase(locale));
  if (mode === 'upper') return pieces.map((piece) => piece.toLocaleUpperCase(locale));
  let inWord = afterLetter;
  return pieces.map((piece) => {
    const head = inWord ? (WORD_GOES_ON.exec(piece)?.[0] ?? '') : '';
    const rest = piece.slice(head.length);
    if (piece) inWord = rest ? ENDS_IN_WORD.test(rest) : true;
    return head.toLocaleLowerCase(locale) + rest.replace(WORDS, (word) => capitalised(word, locale));
  });
}

/** An apostrophe right after a letter belongs to the word: Don't. */
const WORDS = /[\p{L}\p{M}\p{N}][\p{L}\p{M}\p{N}'’]*/gu;
const WORD_GOES_ON = /^[\p{L}\p{M}\p{N}'’]+/u;
export const ENDS_IN_WORD = /[\p{L}\p{M}\p{N}]['’]*$/u;

/** The word is put into small letters whole: how a letter looks at its end can depend on those before it. */
function capitalised(word: string, locale: string): string {
  const [first = ''] = word;
  const small = word.toLocaleLowerCase(locale);
  const [capital = '', ...others] = first.toLocaleUpperCase(locale);
  return (
    capital + others.join('').toLocaleLowerCase(locale) + small.slice(first.toLocaleLowerCase(locale).length)
  );
}
