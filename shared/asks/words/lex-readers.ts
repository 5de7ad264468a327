// The readers that stand directly on a lexicon's phrases. All take folded text and answer its offsets.

import { lexRun, NO_SPACE_CH, type PhraseHit } from './compile.ts';
import { type Gate, gateOf, passes } from './gates.ts';
import type { KindSlot, Lexicon } from './lexicon.ts';

export interface KindHit {
  slot: KindSlot;
  at: number;
  end: number;
  /** The phrase, as the lexicon writes it. */
  key: string;
}

export interface MonthHit {
  m: number;
  start: number;
  end: number;
  /** The name, as the lexicon writes it; nothing for a month that was said by its number. */
  name?: string;
}

export interface QuarterHit {
  q: number;
  start: number;
  end: number;
}

/** Whether two stretches share a place. */
export function overlap(a: { start: number; end: number }, b: { start: number; end: number }): boolean {
  return a.start < b.end && b.start < a.end;
}

/** The fields of a lexicon that are compiled, with their phrases. */
export function lexFields(lexicon: Lexicon): [field: string, phrases: string[]][] {
  const slots = (name: string, lists: Record<string, string[]>): [string, string[]][] =>
    Object.entries(lists).map(([slot, phrases]) => [`${name}.${slot}`, phrases]);
  const { value } = lexicon;
  return [
    ...slots('kind', lexicon.kinds as Record<string, string[]>),
    ...lexicon.months.map((phrases, month): [string, string[]] => [`month.${month + 1}`, phrases]),
    ['monthNumber', lexicon.monthNumber],
    ['quarter', lexicon.quarter],
    ...slots('rel', lexicon.rel),
    ...slots('status', lexicon.status),
    ['version', lexicon.version],
    ['latest', lexicon.latest],
    ['filler', lexicon.filler],
    ['frame', lexicon.frame],
    ['value.ask', value.ask],
    ['value.askAmount', value.askAmount],
    ['value.askDate', value.askDate],
    ['value.amount', value.amount],
    ['value.date', value.date],
    ['value.number', value.number],
    ['value.other', value.other],
    ['particles', lexicon.particles],
    ['honorific.before', lexicon.honorific.before],
    ['honorific.after', lexicon.honorific.after],
  ];
}

interface FieldState {
  gate: Gate | undefined;
  folded: string;
  hits: readonly PhraseHit[];
}

// Several readers look for the same phrases in the same ask, so each field remembers the last text it was asked about.
const FIELDS = new Map<Lexicon, Map<string, FieldState>>();

/** All phrases of a field in a folded text. A field's name stands for its phrases: never use one name for two lists. */
export function lexFind(
  lexicon: Lexicon,
  field: string,
  phrases: readonly string[],
  folded: string,
): readonly PhraseHit[] {
  if (phrases.length === 0 || folded === '') return [];
  let fields = FIELDS.get(lexicon);
  if (!fields) FIELDS.set(lexicon, (fields = new Map()));
  let state = fields.get(field);
  if (!state) fields.set(field, (state = { gate: gateOf(lexicon, field, phrases), folded: '', hits: [] }));
  if (state.folded !== folded) {
    const { gate } = state;
    state.hits = gate && !passes(gate, folded) ? [] : lexRun(lexicon, field, phrases, folded);
    state.folded = folded;
  }
  return state.hits;
}

export function lexRel(lexicon: Lexicon, slot: string, folded: string): readonly PhraseHit[] {
  return lexFind(lexicon, `rel.${slot}`, lexicon.rel[slot] ?? [], folded);
}

export function lexQuarters(lexicon: Lexicon, folded: string): QuarterHit[] {
  return lexFind(lexicon, 'quarter', lexicon.quarter, folded)
    .filter(({ n }) => n !== undefined && n >= 1 && n <= 4)
    .map(({ n, start, end }) => ({ q: n!, start, end }));
}

export function lexNotKinds(lexicon: Lexicon, folded: string): readonly PhraseHit[] {
  return lexFind(lexicon, 'notKinds', lexicon.notKinds, folded);
}

export function lexKinds(lexicon: Lexicon, folded: string): KindHit[] {
  return lexKindsFresh(lexicon, folded);
}

/** The kinds of file that a text names, without words that are a part of something else. */
export function lexKindsFresh(lexicon: Lexicon, folded: string): KindHit[] {
  const others = lexNotKinds(lexicon, folded);
  return (Object.entries(lexicon.kinds) as [KindSlot, string[]][])
    .flatMap(([slot, phrases]) =>
      lexFind(lexicon, `kind.${slot}`, phrases, folded)
        .filter((hit) => !others.some((other) => overlap(hit, other)))
        .map((hit): KindHit => ({ slot, at: hit.start, end: hit.end, key: hit.key })),
    )
    .sort((a, b) => a.at - b.at);
}

export function lexMonths(lexicon: Lexicon, folded: string): MonthHit[] {
  const named = lexicon.months.flatMap((phrases, month) =>
    lexFind(lexicon, `month.${month + 1}`, phrases, folded).map(({ start, end, key }) => ({
      m: month + 1,
      start,
      end,
      name: key,
    })),
  );
  const numbered = lexFind(lexicon, 'monthNumber', lexicon.monthNumber, folded)
    .filter(({ n }) => n !== undefined && n >= 1 && n <= 12)
    .map(({ n, start, end }) => ({ m: n!, start, end }));
  return [...named, ...numbered].sort((a, b) => a.start - b.start);
}

const WORD_AFTER = /^[\s.,]*([\p{L}\p{M}]{2,})/u;
const UNSPACED_NAME_BEFORE = /([\p{Script=Han}\p{Script=Katakana}ー]{2,4})$/u;
const ENDS_UNSPACED = new RegExp(`${NO_SPACE_CH}$`, 'u');
const WORD_BEFORE = /(?<![\p{L}\p{M}])([\p{L}\p{M}]{2,})\s*$/u;

/** Names that stand beside an honorific, folded, each once. */
export function lexHonorificNames(lexicon: Lexicon, folded: string): string[] {
  const names = new Set<string>();
  for (const { end } of lexFind(lexicon, 'honorific.before', lexicon.honorific.before, folded)) {
    const name = WORD_AFTER.exec(folded.slice(end))?.[1];
    if (name) names.add(name);
  }
  for (const { start } of lexFind(lexicon, 'honorific.after', lexicon.honorific.after, folded)) {
    const before = folded.slice(Math.max(0, start - 40), start);
    const name = (ENDS_UNSPACED.test(before) ? UNSPACED_NAME_BEFORE : WORD_BEFORE).exec(before)?.[1];
    if (name) names.add(name);
  }
  return [...names];
}
