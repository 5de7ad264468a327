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
    ...Object.values(LEXICONS).flatMap(({ kinds }) => Object.values(kinds).flatMap(longerForms)),
    ...ENGLISH,
  ]);
  return plurals;
}

/** "Video" is longer than "vid", and is one. */
const ONE = new Set(
  Object.values(EN.kinds).flatMap((phrases) => phrases.filter((phrase) => !phrase.endsWith('s'))),
);

/** Of the single words of a list, those that another one begins. */
function longerForms(phrases: readonly string[]): string[] {
  const words = new Set(phrases.filter((phrase) => !/\s/.test(phrase)).map(foldText));
  const isLonger = (word: string): boolean => words.has(word.slice(0, -1)) || words.has(word.slice(0, -2));
  return [...words].filter((word) => isLonger(word) && !ONE.has(word));
}
