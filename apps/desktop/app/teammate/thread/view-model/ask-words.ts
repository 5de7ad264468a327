// The words of an ask and of the files that are offered for it, in the one form in which they are compared: folded, in the
// singular, and without the endings that many languages put on a word.
import { DOC_FAMILIES } from '#shared/asks/families/all-families.ts';
import { cutPlural } from '#shared/asks/reader/kinds/plurals.ts';
import type { RequestReading } from '#shared/asks/records/request-reading.ts';
import { allKindWords } from '#shared/asks/request/kind-tables.ts';
import { wordSegmenter } from '#shared/asks/results/cuts.ts';
import { Lru } from '#shared/asks/text/lru.ts';
import { LOCALES } from '#shared/asks/words/lexicons.ts';
import { genericStop, stopFold } from '#shared/asks/words/stop-words.ts';
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { fold } from '#shared/text/fold.ts';

/** Of an ask, what a judgement of files reads. */
export type AskWords = Pick<RequestReading, 'query' | 'lang'> & Partial<Pick<RequestReading, 'kinds'>>;

const WORD = /[\p{L}\p{M}\p{N}]+/gu;
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
const KEPT = 2000;

const texts = new Lru<string, readonly string[]>(KEPT);
const specific = new Lru<string, boolean>(KEPT);

export function stem(word: string): string {
  const singular = cutPlural(fold(word.normalize('NFC')));
  return singular.length > 6 ? singular.replace(/(?:e[nr]?|n)$/, '') : singular;
}

/** A text's words as stems, each once. */
export function wordsOf(text: string): readonly string[] {
  let words = texts.get(text);
  if (!words) {
    words = [...new Set(typedWords(text).map(stem))];
    texts.set(text, words);
  }
  return words;
}

/** The words that name what is wanted, as typed: no stop words, and no words for a kind of file. */
export function namingWords(text: string): string[] {
  return typedWords(text).filter((word) => !isKind(word) && !isStop(word));
}

/** The stems of what names one particular thing: a name inside an English or Vietnamese ask, a number, a code. */
export function entityWords(text: string): string[] {
  const words = namingWords(text);
  const areAllNames = words.every((word) => CAPITAL.test(word));
  return words.filter((word, at) => (at > 0 && !areAllNames && isName(word)) || /\p{N}/u.test(word)).map(stem);
}

/** Only words for a kind of file: "pdf", "photos". */
export function kindWordsOnly(terms: readonly string[]): boolean {
  return terms.length > 0 && terms.every(isKind);
}

/** One that few files have: a name or a code, and no word for a kind of paper. */
export function specificTerm(term: string): boolean {
  let known = specific.get(term);
  if (known === undefined) {
    known = isRare(term);
    specific.set(term, known);
  }
  return known;
}

export function asksPicture({ kinds = [] }: AskWords): boolean {
  return kinds.includes('image') || kinds.includes('screenshot');
}

const CAPITAL = /^\p{Lu}/u;
const YEAR = /^(?:19|20)\d\d$/;
/** So many letters may stand between a stem and the end of its word. */
const ENDING = 3;

/** What is written with a capital in the middle of an ask, and isn't an ordinary word. */
function isName(word: string): boolean {
  return CAPITAL.test(word) && !englishWord(fold(word)) && !namesPaper(word);
}

function isRare(term: string): boolean {
  const word = fold(term);
  if (/\p{N}/u.test(word)) return word.length > 2 && !YEAR.test(word);
  return word.length > 3 && !englishWord(word) && !isKind(word) && !namesPaper(word);
}

let paperNames: string | undefined;

/** A word for a kind of paper in any language, or a part of one. Rows are judged while they are drawn: this is quick. */
function namesPaper(word: string): boolean {
  paperNames ??= plainly(DOC_FAMILIES.flatMap(({ aliases }) => Object.values(aliases).flat()).join(' '));
  const begin = ` ${stem(word)}`;
  for (let at = paperNames.indexOf(begin); at >= 0; at = paperNames.indexOf(begin, at + 1)) {
    const end = at + begin.length;
    if (paperNames.indexOf(' ', end) - end <= ENDING) return true;
  }
  return false;
}

/** Folds a long text in one go. */
function plainly(text: string): string {
  return ` ${text
    .normalize('NFD')
    .replace(/\p{M}+/gu, '')
    .toLowerCase()
    .replaceAll('đ', 'd')} `;
}

function isKind(word: string): boolean {
  return allKindWords().has(word.toLowerCase());
}

/** "The" is one in every ask; "van" is a car in an English one. "May", with a capital, is somebody's name. */
function isStop(word: string): boolean {
  if (CAPITAL.test(word) && word.length > 1) return false;
  const folded = stopFold(word);
  return genericStop(['en']).has(folded) || (!englishWord(folded) && genericStop(LOCALES).has(folded));
}

/** "Anna's" is Anna. Some languages write words without spaces between them. */
function typedWords(text: string): string[] {
  const plain = text.normalize('NFC').replace(/['’]s(?!\p{L})/gu, ' ');
  return (plain.match(WORD) ?? []).flatMap((run) => {
    const segmenter = UNSPACED.test(run) ? wordSegmenter() : null;
    return segmenter ? Array.from(segmenter.segment(run), ({ segment }) => segment) : [run];
  });
}
