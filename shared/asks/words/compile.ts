// Turns the phrases of a lexicon into patterns over folded text: one for each field, made once and kept. Phrases that
// end in the same way share one alternation, the longest first, so that a text is read in one pass.

import { foldText } from '#shared/text/fold.ts';
import { type PluralRule, pluralOf } from '#shared/text/phrase-patterns.ts';
import { allMatches } from '../text/all-matches.ts';
import { asciiDigits } from '../text/fold-map.ts';
import type { Lexicon } from './lexicon.ts';
import { stopFold, stopSet } from './stop-words.ts';

/** A phrase that was found; the offsets are those of the folded text. */
export interface PhraseHit {
  start: number;
  end: number;
  /** The phrase as the lexicon writes it. */
  key: string;
  /** The value of its number slot. */
  n?: number;
}

export interface CompiledField {
  pattern: RegExp;
  /** The phrases, in the order of their capture groups. */
  keys: string[];
}

const NO_SPACE_SCRIPTS = ['Han', 'Hiragana', 'Katakana', 'Thai', 'Lao', 'Khmer', 'Myanmar'];
/** Characters of scripts that are written without spaces. */
export const NO_SPACE_CH = `[${NO_SPACE_SCRIPTS.map((script) => `\\p{Script=${script}}`).join('')}ー々]`;
export const HANGUL_CH = '\\p{Script=Hangul}';
/** A character that goes on a word, in scripts that are written with spaces. */
export const SPACED_WORD = `(?:(?!${NO_SPACE_CH})[\\p{L}\\p{M}\\p{N}])`;

const BEFORE_WORD = `(?<!${SPACED_WORD})`;
const AFTER_WORD = `(?!${SPACED_WORD})`;
const APOSTROPHES = "['’ʼ]";
const SEPARATOR = '[\\s_\\-]';
const COMPOUND_TAIL_MIN = 4;
const NUMBER_SLOT = '{N}';
const DIGITS = '(?<!\\p{Nd})\\p{Nd}{1,2}(?!\\p{Nd})';
const PIECES = /(\[[^\]]*\]|\{N\})/;

const JOINS_FREELY = new RegExp(`^(?:${NO_SPACE_CH}|${HANGUL_CH})$`, 'u');
const NEEDS_NO_SPACE = new RegExp(`^${NO_SPACE_CH}$`, 'u');
const LETTER_OR_MARK = /^[\p{L}\p{M}]$/u;

const COMPILED = new Map<string, CompiledField | null>();

/** The pattern of a field, or nothing when it has no phrases or they make no pattern. */
export function compile(
  lexicon: Lexicon,
  field: string,
  phrases: readonly string[],
): CompiledField | undefined {
  const name = `${lexicon.id} ${field}`;
  let compiled = COMPILED.get(name);
  if (compiled === undefined) {
    compiled = compiledField(lexicon, field, phrases);
    COMPILED.set(name, compiled);
  }
  return compiled ?? undefined;
}

/** All phrases of a field in a folded text, from left to right, none overlapping. */
export function lexRun(
  lexicon: Lexicon,
  field: string,
  phrases: readonly string[],
  folded: string,
): PhraseHit[] {
  if (phrases.length === 0 || folded === '') return [];
  const compiled = compile(lexicon, field, phrases);
  if (!compiled) return [];
  const hits: PhraseHit[] = [];
  for (const match of allMatches(compiled.pattern, folded)) {
    if (match[0] === '') continue;
    const at = compiled.keys.findIndex((_, index) => match.groups![`p${index}`] !== undefined);
    const number = match.groups![`n${at}`];
    const n = number === undefined ? undefined : numValue(lexicon, number);
    hits.push({
      start: match.index,
      end: match.index + match[0].length,
      key: compiled.keys[at]!,
      ...(n !== undefined && { n }),
    });
  }
  return hits;
}

/** The words that may stand in a number slot: "three", and "third" as well. */
export function numberAlts(lexicon: Lexicon): string[] {
  return [...lexicon.numerals, ...lexicon.ordinals].flat();
}

/** What a number is worth, in digits of any script or in a word of the lexicon. */
export function numValue(lexicon: Lexicon, text: string): number | undefined {
  const digits = asciiDigits(text);
  if (/^\d+$/.test(digits)) return Number(digits);
  const word = foldText(text);
  const placeIn = (lists: string[][]): number =>
    lists.findIndex((words) => words.some((other) => foldText(other) === word)) + 1;
  return placeIn(lexicon.numerals) || placeIn(lexicon.ordinals) || undefined;
}

/** The text of a phrase without its number slots, brackets and final "$", for those who need its words. */
export function phrasePieces(phrase: string): string[] {
  return withoutStrict(phrase.normalize('NFC')).split(PIECES).filter(Boolean);
}

/** The alternatives of a bracket group, or nothing for any other piece. */
export function alternativesOf(piece: string): string[] | undefined {
  return piece.startsWith('[') && piece.endsWith(']') ? piece.slice(1, -1).split('|') : undefined;
}

function compiledField(lexicon: Lexicon, field: string, phrases: readonly string[]): CompiledField | null {
  const keys = [...new Set(phrases.filter((phrase) => phrase.trim() !== ''))].sort(
    (a, b) => lengthOf(b) - lengthOf(a),
  );
  if (keys.length === 0) return null;
  const groups = new Map<string, { left: string; right: string; sources: string[] }>();
  keys.forEach((phrase, index) => {
    const [left, right] = bounded(lexicon, field, phrase);
    const name = `${left} ${right}`;
    const group = groups.get(name) ?? { left, right, sources: [] };
    group.sources.push(`(?<p${index}>${phraseSource(lexicon, phrase, index, isKindField(field))})`);
    groups.set(name, group);
  });
  const source = [...groups.values()]
    .map(({ left, right, sources }) => `${left}(?:${sources.join('|')})${right}`)
    .join('|');
  const prefix = lexicon.prefixes.length
    ? `(?:${BEFORE_WORD}(?:${longestFirst(lexicon.prefixes.map((text) => literalSource(text))).join('|')}))?`
    : '';
  try {
    return { pattern: new RegExp(`${prefix}(?:${source})`, 'gu'), keys };
  } catch {
    return null;
  }
}

/** The folded length of the shortest text that is the phrase. */
function lengthOf(phrase: string): number {
  const lengths = phrasePieces(phrase).map((piece) => {
    if (piece === NUMBER_SLOT) return 1;
    return Math.min(...(alternativesOf(piece) ?? [piece]).map((text) => foldText(text).length));
  });
  return lengths.reduce((sum, length) => sum + length, 0);
}

function isKindField(field: string): boolean {
  return field.startsWith('kind.');
}

function phraseSource(lexicon: Lexicon, phrase: string, index: number, optStops: boolean): string {
  const plural = optStops ? pluralOf(lexicon) : undefined;
  const stops = optStops ? stopSet(lexicon) : undefined;
  return phrasePieces(phrase)
    .map((piece, at, pieces) => {
      if (piece === NUMBER_SLOT) {
        // "T{N}" is "T2" and not "Thai", which ends in a Vietnamese two.
        const isGlued = /[\p{Script=Latin}]$/u.test(pieces[at - 1] ?? '');
        return `(?<n${index}>${isGlued ? DIGITS : numberSource(lexicon)})`;
      }
      const alternatives = alternativesOf(piece);
      if (alternatives) return `(?:${longestFirst(alternatives.map((text) => literalSource(text))).join('|')})`;
      const parts = piece.split(/(\s+)/);
      if (!stops || parts.length < 5) return literalSource(piece, plural);
      const words = parts.filter((_, at) => at % 2 === 0);
      return words
        .map((word, at) => {
          const isInner = at > 0 && at < words.length - 1;
          const separators = at < words.length - 1 ? `${SEPARATOR}+` : '';
          if (isInner && stops.has(stopFold(word))) return `(?:${wordSource(foldText(word))}${SEPARATOR}+)?`;
          return wordSource(foldText(word), plural) + separators;
        })
        .join('');
    })
    .join('');
}

function numberSource(lexicon: Lexicon): string {
  const words = longestFirst(numberAlts(lexicon).map((word) => literalSource(word)));
  return [DIGITS, ...words].join('|');
}

/** A piece of a phrase that stands for itself. */
function literalSource(piece: string, plural?: PluralRule): string {
  const parts = foldText(piece).split(/(\s+)/);
  return parts
    .map((part, at) => {
      if (at % 2 === 0) return wordSource(part, plural);
      const before = [...parts[at - 1]!].at(-1) ?? '';
      const after = [...parts[at + 1]!][0] ?? '';
      return SEPARATOR + (JOINS_FREELY.test(before) || JOINS_FREELY.test(after) ? '*' : '+');
    })
    .join('');
}

function wordSource(word: string, plural?: PluralRule): string {
  if (word === '') return '';
  const source = escaped(word).replaceAll('-', `${SEPARATOR}?`).replace(/['’ʼ]/g, `${APOSTROPHES}?`);
  const takesEnding = plural && LETTER_OR_MARK.test([...word].at(-1)!) && !plural.not.has(word);
  return takesEnding ? source + plural.ending : source;
}

/** What must hold before and after a phrase, so that it isn't a part of another word. */
function bounded(lexicon: Lexicon, field: string, phrase: string): [left: string, right: string] {
  const strict = phrase.trimEnd().endsWith('$');
  const form = foldText(
    phrasePieces(phrase)
      .map((piece) => (piece === NUMBER_SLOT ? '0' : (alternativesOf(piece)?.[0] ?? piece)))
      .join(''),
  ).trim();
  const characters = [...form];
  const last = characters.at(-1) ?? '';
  const isTail =
    lexicon.compounds && isKindField(field) && !/\s/.test(form) && characters.length >= COMPOUND_TAIL_MIN;
  // Korean writes its compounds as one word, too: "가족사진" is a photo of the family.
  const free = isTail || lexicon.prefixes.length > 0 || JOINS_FREELY.test(characters[0] ?? '');
  const left = free ? '' : BEFORE_WORD;
  if (NEEDS_NO_SPACE.test(last)) return [left, ''];
  if (lexicon.boundary !== 'suffix' || strict || !LETTER_OR_MARK.test(last)) return [left, AFTER_WORD];
  const endings = longestFirst(lexicon.endings.map((ending) => escaped(foldText(ending))));
  const ending = endings.length ? `(?:${endings.join('|')}){0,2}` : `[\\p{L}\\p{M}]{0,${lexicon.maxSuffix}}`;
  return [left, ending + AFTER_WORD];
}

function withoutStrict(phrase: string): string {
  return phrase.trimEnd().replace(/\$$/, '');
}

function longestFirst(texts: readonly string[]): string[] {
  return texts.toSorted((a, b) => b.length - a.length);
}

function escaped(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\/]/g, '\\$&');
}
