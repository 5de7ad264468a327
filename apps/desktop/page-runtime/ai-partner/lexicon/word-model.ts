/**
 * Counts of words, pairs and triples: those of the page that is being written, on top of those of its language. A word is
 * kept in lower case, and beside it the form in which it is written.
 */
import { firstWhere } from '#shared/values/first-where.ts';
import { isUnspaced, lowerOf, sentences } from './tokens.ts';

/** What follows a word or a pair, and how often. */
export type Row = Map<string, number>;

export interface WordModel {
  uni: Map<string, number>;
  bi: Map<string, Row>;
  /** By two words with a space between. */
  tri: Map<string, Row>;
  /** All that was ever added to `uni`. */
  mass: number;
  display: Map<string, string>;
  /** The words in order, until one is added. */
  sorted?: string[];
  /** What is known of the language. */
  base?: WordModel;
}

/** The file of a language. The flat form of pairs and triples (`bi`, `tri`) is read before the other. */
export interface LexiconFile {
  vocab?: Counted[];
  /** By the earlier word, the next ones and their counts in turn. */
  bi?: Record<string, (string | number)[]>;
  tri?: Record<string, (string | number)[]>;
  bigrams?: unknown[][];
  trigrams?: unknown[][];
}

export type Counted = [word: string, count: number];

export const BASE_WEIGHT = 1;
export const DOC_WEIGHT = 3;

export function emptyModel(): WordModel {
  return { uni: new Map(), bi: new Map(), tri: new Map(), mass: 0, display: new Map() };
}

export function addText(model: WordModel, text: string, weight = 1): void {
  for (const written of sentences(text)) {
    const words = written.map(lowerOf);
    for (const [at, word] of words.entries()) {
      addWord(model, word, written[at]!, weight);
      const [before, last] = [words[at - 2], words[at - 1]];
      if (last !== undefined) add(model.bi, last, word, weight);
      if (before !== undefined) add(model.tri, `${before} ${last}`, word, weight);
    }
  }
  delete model.sorted;
}

export function addWords(model: WordModel, words: readonly Counted[], weight = 1): void {
  for (const [given, count] of words) {
    const shown = String(given ?? '').normalize('NFC');
    const word = lowerOf(shown);
    if (!/^[\p{L}\p{N}]/u.test(word) || isUnspaced(word)) continue;
    const amount = Math.max(0, numberOf(count)) * weight;
    model.uni.set(word, (model.uni.get(word) ?? 0) + amount);
    model.mass += amount;
    if (!model.display.has(word)) model.display.set(word, shown);
  }
  delete model.sorted;
}

export function addPhrases(
  model: WordModel,
  { bigrams = [], trigrams = [] }: Pick<LexiconFile, 'bigrams' | 'trigrams'>,
  weight = 1,
): void {
  for (const [word, next, count] of bigrams)
    if (typeof word === 'string' && typeof next === 'string')
      add(model.bi, word.normalize('NFC'), next.normalize('NFC'), numberOf(count) * weight);
  for (const [first, second, next, count] of trigrams) {
    if (typeof first !== 'string' || typeof second !== 'string' || typeof next !== 'string') continue;
    const pair = `${first.normalize('NFC')} ${second.normalize('NFC')}`;
    add(model.tri, pair, next.normalize('NFC'), numberOf(count) * weight);
  }
}

/** Puts a language below the model, or more of the same. */
export function addLexicon(model: WordModel, lexicon: LexiconFile | null, weight = BASE_WEIGHT): void {
  if (!lexicon) return;
  model.base ??= emptyModel();
  const { base } = model;
  if (Array.isArray(lexicon.vocab)) addWords(base, lexicon.vocab, weight);
  if (lexicon.bi || lexicon.tri) {
    addFlat(base.bi, lexicon.bi, weight);
    addFlat(base.tri, lexicon.tri, weight);
  } else addPhrases(base, lexicon, weight);
}

/** The words that begin so, in order. */
export function prefixRange(model: WordModel, prefix: string): string[] {
  model.sorted ??= [...model.uni.keys()].sort();
  const { sorted } = model;
  const from = firstWhere(sorted, (word) => word >= prefix);
  let end = from;
  while (end < sorted.length && sorted[end]!.startsWith(prefix)) end++;
  return sorted.slice(from, end);
}

function addWord(model: WordModel, word: string, written: string, weight: number): void {
  model.uni.set(word, (model.uni.get(word) ?? 0) + weight);
  model.mass += weight;
  // A capital may be that of a sentence's beginning.
  if (written === word || !model.display.has(word)) model.display.set(word, written);
}

function add(rows: Map<string, Row>, key: string, next: string, amount: number): void {
  let row = rows.get(key);
  if (!row) rows.set(key, (row = new Map()));
  row.set(next, (row.get(next) ?? 0) + amount);
}

function addFlat(rows: Map<string, Row>, flat: LexiconFile['bi'] = {}, weight: number): void {
  for (const [key, list] of Object.entries(flat))
    for (let at = 0; at + 1 < list.length; at += 2)
      add(rows, key.normalize('NFC'), String(list[at]).normalize('NFC'), numberOf(list[at + 1]) * weight);
}

function numberOf(count: unknown): number {
  return typeof count === 'number' && Number.isFinite(count) ? count : 0;
}
