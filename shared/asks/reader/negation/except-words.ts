// The words by which each language leaves something out, as patterns over the text as typed.

import { foldText } from '#shared/text/fold.ts';
import { EXCEPT_WORDS } from '../../words/lexicons.ts';

export interface ExceptPattern {
  /** The language. */
  id: string;
  /** Markers before what is left out, and after it. */
  before: RegExp | null;
  after: RegExp | null;
  /** Between several things that are left out. */
  join: RegExp;
  /** One of its markers is a short word that often means "no" and nothing more. */
  gated: boolean;
  /** Written without spaces. */
  loose: boolean;
}

export interface NegMarkers {
  /** Folded. */
  words: ReadonlySet<string>;
  /** Markers of languages without spaces, as typed. */
  runs: readonly string[];
}

export const NEG_LATIN =
  /^(?:no|non|não|nao|not|ne|nie|niet|nicht|pas|kein|keine|keinen|geen|sin|sem|bez|tidak|bukan|inte|ikke|ei)$/iu;
export const NEG_SPACELESS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Hangul}]/u;

const LOOSE = new Set(['ja', 'zh', 'zh-tw', 'yue', 'ko']);
const NEVER = /(?!)/gu;
/** "Entwurf 2, nicht Entwurf 3": here a plain "not" leaves something out; in "nicht älter als 2010" and "nicht über 50 Euro" it doesn't. */
const NOT_NUMBERED =
  '(?<=, ?)(?:nicht|niet|non|não|pas|inte|ikke|nie|ne|nem|nu|ei|не)(?=\\s(?:\\p{L}+\\s){0,2}\\d{1,2}(?:$|[,;.!?]))';
/** "Fotos, keine Screenshots"; elsewhere somebody has no photos. */
const NONE_OF = "(?<=, ?|(?:aber|und|maar|en|mais|et) )(?:keine?n?|geen|pas (?:de|des|d[’'](?=\\p{L})))";

let patterns: readonly ExceptPattern[] | undefined;
let markers: NegMarkers | undefined;

export function exceptRes(): readonly ExceptPattern[] {
  patterns ??= Object.entries(EXCEPT_WORDS)
    .filter(([id]) => id !== 'en')
    .map(([id, row]) => {
      const loose = LOOSE.has(id);
      const before = wordsOf(row.before);
      return {
        id,
        before: patternOf(before, loose, loose ? [] : [NOT_NUMBERED, NONE_OF]),
        after: patternOf(wordsOf(row.after), loose),
        join: patternOf(wordsOf(row.join), loose) ?? NEVER,
        gated: before.some((word) => NEG_LATIN.test(word)),
        loose,
      };
    });
  return patterns;
}

/** The markers of one word, in all languages. */
export function negMarkers(): NegMarkers {
  if (!markers) {
    const single = Object.values(EXCEPT_WORDS)
      .flatMap(({ before, after }) => [...before.split('|'), ...after.split('|')])
      .map((word) => word.trim().normalize('NFC'))
      .filter((word) => word !== '' && !/\s/.test(word));
    markers = {
      words: new Set(single.filter((word) => !NEG_SPACELESS.test(word)).map(foldText)),
      runs: [...new Set(single.filter((word) => NEG_SPACELESS.test(word)))],
    };
  }
  return markers;
}

function wordsOf(list: string): string[] {
  return list
    .split('|')
    .map((word) => word.trim().normalize('NFC').toLowerCase())
    .filter(Boolean)
    .toSorted((a, b) => b.length - a.length);
}

function patternOf(words: readonly string[], loose: boolean, more: readonly string[] = []): RegExp | null {
  if (words.length === 0) return null;
  const pieces = words.map((word) => word.replace(/[.*+?^${}()|[\]\\/]/g, '\\$&').replace(/\s+/g, '\\s+'));
  const source = `(?:${[...pieces, ...more].join('|')})`;
  return new RegExp(loose ? source : `(?<![\\p{L}\\p{N}\\p{M}])${source}(?![\\p{L}\\p{N}\\p{M}])`, 'giu');
}
