// Search patterns made from lists of words and phrases. Longer entries are tried first, so a phrase that contains a
// shorter one wins at the same place. Every piece of an entry matches itself and nothing else.

import { fold, foldDoc, foldText } from './fold.ts';

/** What this module reads of a language's lexicon. */
export interface PhraseLexicon {
  id: string;
  boundary: 'word' | 'suffix' | 'none';
  plural?: { endings: string[]; not?: string[] };
}

export interface PluralRule {
  /** A pattern piece that matches one of the plural endings, or nothing. */
  ending: string;
  /** Folded words that never take an ending. */
  not: ReadonlySet<string>;
}

const B_START = '(?<![\\p{L}\\p{N}])';
const B_END = '(?![\\p{L}\\p{N}])';
const SEPARATORS = '[\\s\\-_.]';
const NEVER = '(?!)';
const LATINISH = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{N}\p{P}\p{S}\p{M}\s]+$/u;

const PLURALS = new Map<string, PluralRule | null>();

/** The lexicon's plural rule, made once; undefined when it has none. */
export function pluralOf(lexicon: PhraseLexicon): PluralRule | undefined {
  let rule = PLURALS.get(lexicon.id);
  if (rule === undefined) {
    rule = lexicon.boundary === 'word' && lexicon.plural?.endings.length ? pluralRule(lexicon.plural) : null;
    PLURALS.set(lexicon.id, rule);
  }
  return rule ?? undefined;
}

/** Words between word boundaries; each word of an entry may take the plural ending, those in `bare` never do. */
export function wordsRe(
  words: readonly string[],
  flags = 'giu',
  plural?: PluralRule,
  bare: ReadonlySet<string> = new Set(),
): RegExp {
  const inflected = (piece: string): string => {
    const takesEnding = plural && /\p{L}$/u.test(piece) && !plural.not.has(piece.toLowerCase());
    return escaped(piece) + (takesEnding ? plural.ending : '');
  };
  const entries = longestFirst(words).map((word) =>
    bare.has(word) ? escaped(word) : piecesOf(word, /\s+/).map(inflected).join('\\s+'),
  );
  return new RegExp(`${B_START}${oneOf(entries)}${B_END}`, flags);
}

/** Phrases to look for in folded text: "e-mail" also finds "email", "e mail" and "e.mail". */
export function phraseRe(phrases: readonly string[], flags = 'gu'): RegExp {
  const distinct = [...new Set(phrases.map((phrase) => fold(phrase).trim()).filter(Boolean))];
  const entries = longestFirst(distinct)
    .map((phrase) =>
      piecesOf(phrase, new RegExp(`${SEPARATORS}+`))
        .map(escaped)
        .join(`${SEPARATORS}*`),
    )
    .filter(Boolean);
  return new RegExp(`${B_START}${oneOf(entries)}${B_END}`, flags);
}

/** Terms of all scripts: those that are written with spaces match whole words, the others anywhere. */
export function alternation(terms: readonly string[]): RegExp | null {
  const folded = terms.map((term) => foldDoc(term).trim()).filter(Boolean);
  const group = (list: string[]): string =>
    oneOf(longestFirst(list).map((term) => term.split(' ').map(escaped).join('\\s+')));
  const spaced = folded.filter((term) => LATINISH.test(term));
  const unspaced = folded.filter((term) => !LATINISH.test(term));
  const groups = [
    ...(spaced.length > 0 ? [B_START + group(spaced) + B_END] : []),
    ...(unspaced.length > 0 ? [group(unspaced)] : []),
  ];
  return groups.length > 0 ? new RegExp(groups.join('|'), 'gu') : null;
}

function pluralRule(plural: NonNullable<PhraseLexicon['plural']>): PluralRule {
  const endings = longestFirst(plural.endings.map(foldText)).map(escaped);
  return { ending: `(?:${endings.join('|')})?`, not: new Set((plural.not ?? []).map(foldText)) };
}

function longestFirst(texts: readonly string[]): string[] {
  return texts.toSorted((a, b) => b.length - a.length);
}

function piecesOf(text: string, separator: RegExp): string[] {
  return text.split(separator).filter(Boolean);
}

function oneOf(entries: string[]): string {
  return entries.length > 0 ? `(?:${entries.join('|')})` : NEVER;
}

function escaped(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
