// Readers that work in every language with a lexicon: kinds, periods, the newest, and what is said around an ask. They
// take the text as typed and answer its offsets, and answer nothing where no languages are given.

import { foldText } from '#shared/text/fold.ts';
import type { PeriodMention } from '../records/request-reading.ts';
import { foldWithMap, sourceRange } from '../text/fold-map.ts';
import type { PhraseHit } from '../words/compile.ts';
import {
  type KindHit,
  lexFind,
  lexKinds,
  lexMonths,
  lexNotKinds,
  lexQuarters,
  lexRel,
  type MonthHit,
  overlap,
} from '../words/lex-readers.ts';
import type { Lexicon } from '../words/lexicon.ts';
import { EN, LEXICONS, lexes, VI } from '../words/lexicons.ts';
import { isTypedSo } from '../words/typed-so.ts';
import { englishWord } from '../words/vocabulary.ts';
import { namesFormat, PARSER_KIND, type ParserKind } from './kind-tables.ts';
import { particleBreaks } from './particles.ts';

export type Span = [start: number, end: number];

export interface GenericKindHit {
  /** The kind's name in a request reading. */
  slot: ParserKind;
  at: number;
  end: number;
  /** The words name a file format. */
  firm: boolean;
}

export interface PictureKindHit {
  kind: 'photo' | 'screenshot' | 'video';
  start: number;
  end: number;
}

export interface GenericPeriods {
  months: number[];
  quarters: number[];
  mentions: PeriodMention[];
}

export type StripField = 'filler' | 'frame' | 'frameEdge' | 'relYear' | 'latest' | 'kinds';

let notKindLexicons: Lexicon[] | undefined;

/** Where a text holds a word for a kind that means something else there, in any language. */
export function notKindSpans(text: string): Span[] {
  notKindLexicons ??= [...new Set([EN, VI, ...Object.values(LEXICONS)])].filter(
    ({ notKinds }) => notKinds.length > 0,
  );
  const { folded, map } = foldWithMap(text);
  return notKindLexicons.flatMap((lexicon) =>
    lexNotKinds(lexicon, folded).map(({ start, end }) => sourceRange(map, text.length, start, end)),
  );
}

/** The kinds that a text names in some languages; of overlapping words the longest counts. */
export function genericKindHits(text: string, locales: readonly string[]): GenericKindHit[] {
  if (text === '' || locales.length === 0) return [];
  const { folded, map } = foldWithMap(text);
  const hits = lexes(locales).flatMap((lexicon) =>
    lexKinds(lexicon, folded).filter((hit) => {
      const [start, end] = sourceRange(map, text.length, hit.at, hit.end);
      return isTypedSo(lexicon, hit.key, text.slice(start, end));
    }),
  );
  return longestKindHits(hits).map(({ slot, at, end }) => {
    const span = sourceRange(map, text.length, at, end);
    return { slot: PARSER_KIND[slot], at: span[0], end: span[1], firm: namesFormat(text.slice(...span)) };
  });
}

/** The same, with screenshots among the pictures and recordings as what can be heard. */
export function genericKinds(
  text: string,
  locales: readonly string[],
): { kind: ParserKind; start: number; end: number }[] {
  const asked: Partial<Record<ParserKind, ParserKind>> = { screenshot: 'image', recording: 'audio' };
  return genericKindHits(text, locales).map(({ slot, at, end }) => ({
    kind: asked[slot] ?? slot,
    start: at,
    end,
  }));
}

const PICTURE_SLOTS = ['photo', 'screenshot', 'video'] as const;

/** The kinds of picture in a folded text, without those inside a longer one. */
export function genericPictureKinds(folded: string, locales: readonly string[]): PictureKindHit[] {
  const hits = lexes(locales)
    .flatMap((lexicon) => lexKinds(lexicon, folded))
    .flatMap(({ slot, at, end }): PictureKindHit[] => {
      const kind = PICTURE_SLOTS.find((picture) => picture === slot);
      return kind ? [{ kind, start: at, end }] : [];
    })
    .sort((a, b) => a.start - b.start || b.end - a.end);
  return hits.filter(
    (hit) =>
      !hits.some(
        (other) =>
          other.start <= hit.start && other.end >= hit.end && other.end - other.start > hit.end - hit.start,
      ),
  );
}

/** The years that "last year" and "this year" mean. */
export function genericYears(text: string, now: Date, locales: readonly string[]): number[] {
  const folded = foldText(text);
  return lexes(locales).flatMap((lexicon) => [
    ...(lexRel(lexicon, 'lastYear', folded).length > 0 ? [now.getFullYear() - 1] : []),
    ...(lexRel(lexicon, 'thisYear', folded).length > 0 ? [now.getFullYear()] : []),
  ]);
}

export function genericPeriods(text: string, now: Date, locales: readonly string[]): GenericPeriods {
  const { folded, map } = foldWithMap(text);
  const months = new Set<number>();
  const quarters = new Set<number>();
  const mentions: PeriodMention[] = [];
  const mention = (kind: PeriodMention['kind'], value: number, hit: { start: number; end: number }): void => {
    const [start, end] = sourceRange(map, text.length, hit.start, hit.end);
    mentions.push({ start, end, kind, value });
  };
  const month = now.getMonth() + 1;
  const quarter = Math.ceil(month / 3);
  for (const lexicon of lexes(locales)) {
    const names = (slot: string): boolean => lexRel(lexicon, slot, folded).length > 0;
    for (const hit of lexMonths(lexicon, folded)) {
      if (!monthCounts(lexicon, text, folded, map, hit)) continue;
      months.add(hit.m);
      mention('month', hit.m, hit);
    }
    for (const hit of lexQuarters(lexicon, folded)) {
      quarters.add(hit.q);
      mention('quarter', hit.q, hit);
    }
    if (names('lastMonth')) months.add(month === 1 ? 12 : month - 1);
    if (names('thisMonth')) months.add(month);
    if (names('lastQuarter')) quarters.add(quarter === 1 ? 4 : quarter - 1);
    if (names('thisQuarter')) quarters.add(quarter);
  }
  return { months: [...months], quarters: [...quarters], mentions };
}

const NUMBER_BEFORE = /\p{Nd}{1,4}[\s.,/-]*(?:\p{L}{1,3}[\s.]+)?$/u;
const NUMBER_AFTER = /^[\s.,/-]*(?:\p{L}{1,3}\s+)?\p{Nd}{1,4}(?!\p{Nd})/u;
const BETWEEN_MONTHS = /^[\s,/\-–—]*(?:\p{L}{1,5}\s+)?$/u;
const WORD_AFTER = /^\s*([\p{L}\p{M}'’]+)/u;

/** Whether a word that names a month means one here: "may" often doesn't. */
export function monthCounts(
  lexicon: Lexicon,
  text: string,
  folded: string,
  map: readonly number[],
  hit: MonthHit,
): boolean {
  const base = nameMonthWord(lexicon, hit);
  if (base === undefined) return true;
  const before = folded.slice(Math.max(0, hit.start - 40), hit.start);
  const after = folded.slice(hit.end, hit.end + 40);
  if (NUMBER_BEFORE.test(before) || NUMBER_AFTER.test(after)) return true;
  const isBesideMonth = lexMonths(lexicon, folded).some(
    (other) =>
      nameMonthWord(lexicon, other) === undefined &&
      ((other.start >= hit.end && BETWEEN_MONTHS.test(folded.slice(hit.end, other.start))) ||
        (other.end <= hit.start && BETWEEN_MONTHS.test(folded.slice(other.end, hit.start)))),
  );
  if (isBesideMonth) return true;
  if (lexicon.monthsLowercase) {
    const at = map[hit.start]!;
    if (!/^\p{Ll}/u.test(text.slice(at)) && /\p{L}/u.test(text.slice(0, at))) return false;
  }
  const cue = lexicon.monthCue;
  if (!cue) return false;
  const rest = folded.slice(hit.start + base.length, hit.end).replace(/^['’ʼ]/, '');
  if (rest !== '' && cue.endings.some((ending) => foldText(ending) === rest)) return true;
  const lead = before.trim();
  const isLed = cue.before.map(foldText).some((word) => {
    if (/['’]$/.test(word)) return before.endsWith(word) || before.endsWith(word.replace(/'$/, '’'));
    return lead === word || lead.endsWith(` ${word}`) || lead.endsWith(`\u00a0${word}`);
  });
  if (isLed) return true;
  const next = WORD_AFTER.exec(after)?.[1];
  return next !== undefined && cue.after.some((word) => foldText(word) === next);
}

/** The hits that ask for the newest file: "latest" does, "latest March" and "last year" don't. */
export function latestFinds(lexicon: Lexicon, folded: string): PhraseHit[] {
  const times = Object.keys(lexicon.rel).flatMap((slot) => lexRel(lexicon, slot, folded));
  const months = lexMonths(lexicon, folded);
  return lexFind(lexicon, 'latest', lexicon.latest, folded).filter(
    (hit) =>
      !times.some((time) => overlap(hit, time)) &&
      !months.some((month) => {
        const [first, second] = month.start < hit.start ? [month, hit] : [hit, month];
        return folded.slice(first.end, second.start).trim() === '';
      }),
  );
}

/** The text without some kinds of words; as it was when there are none. */
export function genericStrip(
  typed: string,
  locales: readonly string[],
  fields: readonly StripField[] = ['filler', 'relYear', 'latest'],
): string {
  const text = typed.normalize('NFC');
  const spans = strippedSpans(text, locales, fields);
  if (spans.length === 0) return typed;
  let out = '';
  let cursor = 0;
  for (const [start, end] of spans) {
    if (end <= cursor) continue;
    out += `${text.slice(cursor, Math.max(cursor, start))} `;
    cursor = end;
  }
  return (out + text.slice(cursor)).replace(/\s+/g, ' ').trim();
}

/** Where some kinds of words stand in a composed text, from left to right. */
export function strippedSpans(text: string, locales: readonly string[], fields: readonly StripField[]): Span[] {
  if (text === '' || locales.length === 0) return [];
  const { folded, map } = foldWithMap(text);
  return lexes(locales)
    .flatMap((lexicon) =>
      strippedHits(lexicon, folded, fields).flatMap(({ start, end, key }) => {
        const span = sourceRange(map, text.length, start, end);
        return isTypedSo(lexicon, key, text.slice(...span)) ? [span] : [];
      }),
    )
    .sort((a, b) => a[0] - b[0]);
}

/** Whether nothing but fillers stands before a hit, or after it. */
export function atEdge(
  folded: string,
  hit: { start: number; end: number },
  fillers: readonly { start: number; end: number }[],
): boolean {
  const says = (from: number, to: number): boolean => {
    let rest = folded.slice(from, to);
    for (const { start, end } of fillers) {
      if (start < from || end > to) continue;
      rest = rest.slice(0, start - from) + ' '.repeat(end - start) + rest.slice(end - from);
    }
    return /[\p{L}\p{N}]/u.test(rest);
  };
  return !says(0, hit.start) || !says(hit.end, folded.length);
}

function strippedHits(lexicon: Lexicon, folded: string, fields: readonly StripField[]): PhraseHit[] {
  const find = (field: 'filler' | 'frame') => lexFind(lexicon, field, lexicon[field], folded);
  const wanted: Record<StripField, () => readonly PhraseHit[]> = {
    filler: () => find('filler'),
    frame: () => find('frame'),
    frameEdge: () => find('frame').filter((hit) => atEdge(folded, hit, find('filler'))),
    relYear: () => [...lexRel(lexicon, 'lastYear', folded), ...lexRel(lexicon, 'thisYear', folded)],
    latest: () => latestFinds(lexicon, folded),
    kinds: () => lexKinds(lexicon, folded).map(({ at, end, key }) => ({ start: at, end, key })),
  };
  return [...fields.flatMap((field) => wanted[field]()), ...particleBreaks(lexicon, folded)];
}

/** Of overlapping hits the longest; of equally long ones the first. */
function longestKindHits(hits: readonly KindHit[]): KindHit[] {
  const kept: KindHit[] = [];
  for (const hit of hits.toSorted((a, b) => b.end - b.at - (a.end - a.at) || a.at - b.at)) {
    if (!kept.some((other) => hit.at < other.end && other.at < hit.end)) kept.push(hit);
  }
  return kept.sort((a, b) => a.at - b.at);
}

const EN_NAMES = new Set(['may', 'march', 'april', 'june', 'august', 'jan', 'mar']);

/** The folded name of a month that is also an ordinary word, or somebody's name; nothing when it can only be a month. */
function nameMonthWord(lexicon: Lexicon, { name }: MonthHit): string | undefined {
  if (name === undefined) return undefined;
  const word = foldText(name);
  if (lexicon.id === 'en') return EN_NAMES.has(word) ? word : undefined;
  const isShort = /^[\p{Script=Latin}\p{M}]{1,3}$/u.test(word);
  return isShort || (englishWord(word) && !/\s/.test(word)) ? word : undefined;
}
