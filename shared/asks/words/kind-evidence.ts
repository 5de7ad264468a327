// Words for kinds of file, as evidence of a language: "Rechnungen" speaks for German, "PDF" for none.

import { foldText } from '#shared/text/fold.ts';
import { byWord } from './by-word.ts';
import type { Lexicon } from './lexicon.ts';
import { englishWord, plainPhrase, rawVocab, wordsIn } from './vocabulary.ts';

export interface KindStems {
  /** The folded words of all phrases for kinds. */
  stems: ReadonlySet<string>;
  /** Those that are a phrase by themselves. */
  whole: ReadonlySet<string>;
  /** Words with their accents. */
  accented: ReadonlySet<string>;
  /** English words at home in the language. */
  english: ReadonlySet<string>;
  endings: readonly string[];
  /** How many letters of any kind may follow a stem. */
  any: number;
}

export interface KindEvidence {
  /** How many words speak for the language. */
  words: number;
  kindWords: ReadonlySet<string>;
}

const ACCENTED_KIND_MIN = 4;
const KIND_WORD_MIN = 5;
const SOLE_KIND_MIN = 4;
const COMPOUND_STEM_MIN = 5;
const STEM_MIN = 3;
const NON_ASCII = /[^\0-\x7f]/;

const KIND_STEMS = new Map<string, KindStems>();

export function kindStems(lexicon: Lexicon): KindStems {
  let stems = KIND_STEMS.get(lexicon.id);
  if (!stems) {
    stems = stemsOf(lexicon);
    KIND_STEMS.set(lexicon.id, stems);
  }
  return stems;
}

/** Whether a folded word names a kind: as the lexicon has it, by a rule of the language, or not at all. */
export const kindForm = byWord((lexicon, word): 'as-is' | 'rule' | undefined => {
  const kinds = kindStems(lexicon);
  if (kinds.stems.has(word)) return 'as-is';
  for (let cut = word.length - 1; cut >= STEM_MIN; cut--) {
    if (kinds.stems.has(word.slice(0, cut)) && takesEnding(kinds, word.slice(cut))) return 'rule';
  }
  if (!lexicon.compounds) return undefined;
  for (const stem of kinds.stems) {
    if (stem.length < COMPOUND_STEM_MIN) continue;
    const at = word.indexOf(stem, 1);
    if (at < 0) continue;
    const rest = word.slice(at + stem.length);
    if (rest === '' || takesEnding(kinds, rest)) return 'rule';
  }
  return undefined;
});

/** Whether a word, typed with its accents, names a kind in the language. */
export function accentedKindWord(lexicon: Lexicon, rawWord: string): boolean {
  if (rawWord.length < ACCENTED_KIND_MIN || !NON_ASCII.test(rawWord)) return false;
  const kinds = kindStems(lexicon);
  const word = rawWord.toLowerCase();
  if (kinds.accented.has(word)) return true;
  for (let cut = word.length - 1; cut >= STEM_MIN; cut--) {
    if (kinds.accented.has(word.slice(0, cut)) && takesEnding(kinds, foldText(word.slice(cut)))) return true;
  }
  return false;
}

/** What the words for kinds in a text say about its language. `accented`: the text is typed with accents. */
export function kindEvidence(
  lexicon: Lexicon,
  folded: readonly string[],
  raw: readonly string[],
  accented: boolean,
): KindEvidence {
  const kinds = kindStems(lexicon);
  const vocabulary = rawVocab(lexicon);
  const kindWords = new Set<string>();
  const forms = folded.map((word) => kindForm(lexicon, word));
  const isSole = folded.length > 0 && folded.every((word, at) => vocabulary.has(word) || forms[at]);
  let words = 0;
  folded.forEach((word, at) => {
    const form = forms[at];
    if (!form) return;
    kindWords.add(word);
    if (kinds.english.has(word) || englishWord(word)) return;
    const isTelling = word.length >= KIND_WORD_MIN && (form === 'rule' || accented);
    if (isTelling || (isSole && word.length >= SOLE_KIND_MIN && wholeKindWord(kinds, word))) words++;
  });
  for (const rawWord of raw) {
    const word = foldText(rawWord);
    if (!englishWord(word) || kinds.english.has(word) || !accentedKindWord(lexicon, rawWord)) continue;
    kindWords.add(word);
    words++;
  }
  return { words, kindWords: words > 0 ? kindWords : new Set() };
}

/** "Rechnung", and not the "Liste" of "Liste der Gäste". */
function wholeKindWord({ whole }: KindStems, word: string): boolean {
  return whole.has(word);
}

/** Whether a word is one of some others with an ending that the language glues to it: "ehliyeti". */
export function carriesEnding(lexicon: Lexicon, word: string, others: ReadonlySet<string>): boolean {
  if (lexicon.boundary !== 'suffix') return false;
  const kinds = kindStems(lexicon);
  for (let cut = word.length - 1; cut >= 2; cut--) {
    if (others.has(word.slice(0, cut)) && takesEnding(kinds, foldText(word.slice(cut)))) return true;
  }
  return false;
}

function takesEnding({ endings, any }: KindStems, rest: string): boolean {
  if (rest.length <= any) return true;
  return endings.some(
    (ending) => rest === ending || (rest.startsWith(ending) && endings.includes(rest.slice(ending.length))),
  );
}

function stemsOf(lexicon: Lexicon): KindStems {
  const plain = Object.values(lexicon.kinds).flat().map(plainPhrase);
  const folded = plain.map((phrase) => wordsIn(foldText(phrase)));
  const spelled = plain.flatMap((phrase) => wordsIn(phrase.normalize('NFC').toLowerCase()));
  const endings = lexicon.boundary === 'word' ? lexicon.plural.endings : lexicon.endings;
  return {
    stems: new Set(folded.flat().filter((word) => word.length >= STEM_MIN)),
    whole: new Set(folded.filter((words) => words.length === 1).flat()),
    accented: new Set(spelled.filter((word) => NON_ASCII.test(word) && foldText(word) !== word)),
    english: new Set(lexicon.english.map(foldText)),
    endings: endings.map(foldText),
    any: lexicon.boundary === 'suffix' && lexicon.endings.length === 0 ? lexicon.maxSuffix : 0,
  };
}
