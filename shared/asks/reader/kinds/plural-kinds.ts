import { foldText } from '#shared/text/fold.ts';
import { EN, LEXICONS } from '../../words/lexicons.ts';
import { wordSet } from '../ask-words.ts';

const ENGLISH = wordSet(
  'files documents docs scans recordings selfies clips pics pictures photos images videos vids screenshots',
);

let plurals: ReadonlySet<string> | undefined;

/** The folded words for kinds of file that name several: "photos", "fotos", "Bilder". */
export function pluralKinds(): ReadonlySet<string> {
  plurals ??= new Set([
    ...Object.values(LEXICONS).flatMap(({ kinds, files }) =>
      [files, ...Object.values(kinds)].flatMap(longerForms),
    ),
    ...ENGLISH,
  ]);
  return plurals;
}

/** "Video" is longer than "vid", and is one. */
const ONE = new Set(
  Object.values(EN.kinds).flatMap((phrases) => phrases.filter((phrase) => !phrase.endsWith('s'))),
);

/** Of the single words of a list, those that another one begins and that end like a plural. */
function longerForms(phrases: readonly string[]): string[] {
  const words = new Set(phrases.filter((phrase) => !/\s/.test(phrase)).map(foldText));
  const isLonger = (word: string): boolean => words.has(word.slice(0, -1)) || words.has(word.slice(0, -2));
  return [...words].filter((word) => isLonger(word) && !ONE.has(word) && endsLikeMany(word));
}

/** Some lists have the cases of a word, too: "фото" and "фотку" name one. */
function endsLikeMany(word: string): boolean {
  if (/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u.test(word)) return false;
  if (/\p{Script=Hangul}/u.test(word)) return word.endsWith('들');
  if (/\p{Script=Arabic}/u.test(word)) return /(?:ات|ين)$/u.test(word);
  return !/[aoumаеоуюя]$/u.test(word);
}
