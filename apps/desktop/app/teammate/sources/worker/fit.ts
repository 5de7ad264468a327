// How well a file fits an ask, by its name, the folders that it lies in and its words. A page has no index of the person's
// files: each of them is held against the ask as it is met.
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { contentWords, fileSearchWords } from '#shared/asks/fields/search-words.ts';
import { fold } from '#shared/text/fold.ts';

export interface Wanted {
  /** Folded. */
  words: readonly string[];
  /** The kinds of paper that are named. */
  families: ReadonlySet<string>;
}

export interface MetFile {
  name: string;
  folder: string;
  text?: string;
}

/** From here on, a file may be the one that is looked for. */
export const MAYBE = 0.4;
/** From here on, a file surely is the one that is looked for, if no other fits as well. */
export const SURE = 0.75;
/** What is only said in the text, or by a folder's name, says less. */
const IN_TEXT = 0.8;
const IN_FOLDER = 0.6;
const OF_KIND = 0.6;
const TITLE_CHARS = 160;

/** "When you have a few minutes" asks for none. */
const MINUTES = /(?:^|(?<!\p{L})(?:the|our|their|my|signed)\s)minutes(?!\p{L})/iu;

export function wantedBy(text: string): Wanted {
  const words = contentWords(fileSearchWords(text), { dropTriggers: true });
  return {
    words: words.length === 0 && MINUTES.test(text.trim()) ? ['minutes'] : words,
    families: new Set(matchFamilies(text).map(({ family }) => family)),
  };
}

/** Between 0 and 1. */
export function fitOf({ words, families }: Wanted, { name, folder, text = '' }: MetFile): number {
  const title = name.replace(/\.\w{1,8}$/, '').replace(/[_\-–—.]+/g, ' ');
  const [inName, inFolder, inText] = [title, folder, text].map((source) => new Set(wordsOf(source)));
  const said = words.map((word) => {
    if (isIn(word, inName!)) return 1;
    return isIn(word, inText!) ? IN_TEXT : isIn(word, inFolder!) ? IN_FOLDER : 0;
  });
  const share = words.length > 0 ? said.reduce<number>((sum, one) => sum + one, 0) / words.length : 0;
  if (families.size === 0) return share;
  const isOfKind = matchFamilies(`${title}\n${text.slice(0, TITLE_CHARS)}`).some(({ family }) =>
    families.has(family),
  );
  return isOfKind ? OF_KIND + (1 - OF_KIND) * share : share * OF_KIND;
}

const wordsOf = (text: string): string[] => fold(text).match(/\p{L}+|\p{N}+/gu) ?? [];

/** "Invoices" are found by "invoice", and the other way round. */
function isIn(word: string, words: ReadonlySet<string>): boolean {
  return words.has(word) || words.has(`${word}s`) || (word.length > 3 && words.has(word.replace(/s$/, '')));
}
