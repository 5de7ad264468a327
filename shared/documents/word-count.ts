// Counting words and letters as people do: what stands between two spaces is a word when it holds a letter or a digit.
// Scripts that put no spaces between their words are cut by the rules of their language. Of Chinese, each character counts:
// whoever is asked for 800 words there is asked for 800 characters.
import { oneLine } from '../text/one-line.ts';
import type { TextCount } from './tool-commands.ts';

/** White space counts as it would be read: runs of it are one space, and none stands at the ends. */
export function countText(text: string, paragraphs = 0): TextCount {
  const plain = oneLine(text);
  const spaces = plain.split(' ').length - 1;
  const characters = lettersIn(plain);
  return { words: wordsIn(plain), characters, charactersNoSpaces: characters - spaces, paragraphs };
}

export const NOTHING_COUNTED: Readonly<TextCount> = {
  words: 0,
  characters: 0,
  charactersNoSpaces: 0,
  paragraphs: 0,
};

const WORD = /[\p{L}\p{N}]/u;
const WITHOUT_SPACES = /[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmr}\p{sc=Mymr}]/u;
const CHINESE = /\p{sc=Han}/gu;
/** Only Japanese has these, beside the same characters. */
const KANA = /[\p{sc=Hira}\p{sc=Kana}]/u;
/** Letters that are one character each. */
const PLAIN = /^[\u0020-\u02FF\u2010-\u2027\u20A0-\u20BF]*$/;

let words: Intl.Segmenter | undefined;
let letters: Intl.Segmenter | undefined;

function wordsIn(plain: string): number {
  if (!WITHOUT_SPACES.test(plain)) return plain.split(' ').filter((word) => WORD.test(word)).length;
  words ??= new Intl.Segmenter(undefined, { granularity: 'word' });
  const ofOne = KANA.test(plain) ? 0 : (plain.match(CHINESE)?.length ?? 0);
  let count = ofOne;
  for (const piece of (ofOne ? plain.replace(CHINESE, ' ') : plain).split(' ')) {
    if (!WITHOUT_SPACES.test(piece)) count += WORD.test(piece) ? 1 : 0;
    else for (const { isWordLike } of words.segment(piece)) if (isWordLike) count++;
  }
  return count;
}

function lettersIn(plain: string): number {
  if (PLAIN.test(plain)) return plain.length;
  letters ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return [...letters.segment(plain)].length;
}
