// The words by which papers are known, and where a text has them. A text is cut into words once, and each word is
// looked up: a long document costs no more for a long list of terms.

import { fold } from '#shared/text/fold.ts';
import { alternation } from '#shared/text/phrase-patterns.ts';
import { allMatches } from '../../text/all-matches.ts';

/** A folded text and its words. */
export interface TextWords {
  text: string;
  words: string[];
  starts: number[];
}

export interface TermHit {
  at: number;
  /** As the text has it; "~" stands in front where only the skeletons agree. */
  term: string;
  title: boolean;
}

/** Terms in words, by their first; those of scripts without spaces are found anywhere. */
export interface TermList {
  byFirst: ReadonlyMap<string, readonly (readonly string[])[]>;
  unspaced: RegExp | null;
}

/** What stands at the head of one kind of paper, and the labels of its fields. */
export interface Vocabulary {
  titles: TermList;
  fields: TermList;
  titleSkeletons: TermList;
  fieldSkeletons: TermList;
}

/** Longer texts were typed, not read off a picture. */
export const SKELETON_MAX_TEXT = 20_000;

const WORD = /[\p{L}\p{M}\p{N}]+/gu;
const SPACED = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{N}\p{P}\p{S}\p{M}\s]+$/u;
const HAS_UNSPACED = /[\u0590-\u1cff\u2e80-\ud7ff\uf900-\ufeff]/;

/** Lists have "|" between the terms. */
export function compile(titles: string, fields: string): Vocabulary {
  return {
    titles: termList(titles),
    fields: termList(fields),
    titleSkeletons: termList(titles, skeleton),
    fieldSkeletons: termList(fields, skeleton),
  };
}

export function termList(terms: string, form: (text: string) => string = (text) => text): TermList {
  const all = [...new Set(terms.split('|').map((term) => fold(term.normalize('NFC')).trim()))].filter(Boolean);
  const byFirst = new Map<string, string[][]>();
  for (const term of all.filter((term) => SPACED.test(term))) {
    const words = form(term).match(WORD) ?? [];
    if (words.length > 0) byFirst.set(words[0]!, [...(byFirst.get(words[0]!) ?? []), words]);
  }
  for (const same of byFirst.values()) same.sort((a, b) => b.length - a.length);
  return { byFirst, unspaced: alternation(all.filter((term) => !SPACED.test(term))) };
}

export function textWords(folded: string): TextWords {
  const words: string[] = [];
  const starts: number[] = [];
  let start = -1;
  for (let at = 0; at <= folded.length; at++) {
    const isWord = at < folded.length && isWordUnit(folded.charCodeAt(at));
    if (isWord && start < 0) start = at;
    if (isWord || start < 0) continue;
    words.push(folded.slice(start, at));
    starts.push(start);
    start = -1;
  }
  return { text: folded, words, starts };
}

/** For each unit 1 where words have it, 2 where they don't, and 0 until somebody asks. */
const UNITS = new Uint8Array(0x10000);

/** Letters, their marks and digits; also the halves of the rare letters that take two units. */
function isWordUnit(unit: number): boolean {
  if (UNITS[unit] === 0) UNITS[unit] = /[\p{L}\p{M}\p{N}\p{Cs}]/u.test(String.fromCharCode(unit)) ? 1 : 2;
  return UNITS[unit] === 1;
}

/** Where the terms stand, in order for each script; a longer term hides those inside it. */
export function* termsIn(list: TermList, read: TextWords): Generator<[start: number, end: number]> {
  const { text, words, starts } = read;
  for (let at = 0; at < words.length; at++) {
    const term = list.byFirst.get(words[at]!)?.find((some) => standsAt(some, read, at));
    if (!term) continue;
    const last = at + term.length - 1;
    yield [starts[at]!, starts[last]! + words[last]!.length];
    at = last;
  }
  if (!list.unspaced || !HAS_UNSPACED.test(text)) return;
  for (const { 0: term, index } of allMatches(list.unspaced, text)) yield [index, index + term.length];
}

export function hasTerm(list: TermList, read: TextWords): boolean {
  return !termsIn(list, read).next().done;
}

/** Whether the text has two different terms of the list. */
export function hasTwo(list: TermList, read: TextWords): boolean {
  let first: string | undefined;
  for (const place of termsIn(list, read)) {
    const term = read.text.slice(...place).replace(/\s+/g, ' ');
    if (first !== undefined && term !== first) return true;
    first = term;
  }
  return false;
}

/** The terms that a folded text has, in the order of the text. */
export function hitsOf(vocabulary: Vocabulary, folded: string | TextWords): TermHit[] {
  const read = typeof folded === 'string' ? textWords(folded) : folded;
  const hits: TermHit[] = [];
  const add = (list: TermList, words: TextWords, title: boolean, mark = ''): void => {
    for (const [start, end] of termsIn(list, words)) {
      hits.push({ at: start, term: mark + words.text.slice(start, end), title });
    }
  };
  add(vocabulary.titles, read, true);
  add(vocabulary.fields, read, false);
  if (read.text.length <= SKELETON_MAX_TEXT) {
    const exact = new Set(hits.map(({ at }) => at));
    const blurred = skeletonWords(read);
    add(vocabulary.titleSkeletons, blurred, true, '~');
    add(vocabulary.fieldSkeletons, blurred, false, '~');
    return hits.filter(({ at, term }) => !term.startsWith('~') || !exact.has(at)).sort((a, b) => a.at - b.at);
  }
  return hits.sort((a, b) => a.at - b.at);
}

/** Letters and digits that are mistaken for each other when a picture is read. */
const LOOKS_LIKE: Readonly<Record<string, string>> = {
  0: 'o',
  1: 'l',
  i: 'l',
  ı: 'l',
  5: 's',
  8: 'b',
  2: 'z',
  6: 'g',
  9: 'g',
  q: 'g',
};

/** The text with characters that look alike made one; each keeps its place. */
export function skeleton(folded: string): string {
  return folded.replace(/[0125689iıq]/g, (character) => LOOKS_LIKE[character]!);
}

/** One text is held against many vocabularies. */
const blurs = new WeakMap<TextWords, TextWords>();

export function skeletonWords(read: TextWords): TextWords {
  let blurred = blurs.get(read);
  if (!blurred) {
    const { words, starts } = read;
    const text = skeleton(read.text);
    blurred = {
      text,
      starts,
      words: words.map((word, at) => text.slice(starts[at], starts[at]! + word.length)),
    };
    blurs.set(read, blurred);
  }
  return blurred;
}

/** Between the words of a term stands little, and no mark that ends a label or a cell. */
function standsAt(term: readonly string[], { text, words, starts }: TextWords, at: number): boolean {
  for (let next = 1; next < term.length; next++) {
    if (words[at + next] !== term[next]) return false;
    const end = starts[at + next - 1]! + words[at + next - 1]!.length;
    const gap = text.slice(end, starts[at + next]);
    if (gap.length > 4 || /[:：;|]/.test(gap)) return false;
  }
  return true;
}
