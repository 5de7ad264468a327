// Many words for times are other words, too: "may", "march", "sun", "5/3". Where they stand in the ask tells.

import { foldText } from '#shared/text/fold.ts';
import { DOC_FAMILIES } from '../../families/all-families.ts';
import type { TimeContext } from '../../records/time-reading.ts';
import { phrasesOf } from '../../words/lexicon.ts';
import { LEXICONS } from '../../words/lexicons.ts';
import { phraseAt, type TimePhraseHit } from '../phrase-at.ts';
import {
  CLOSERS,
  MONTH_CUE,
  NAME_BEFORE,
  NAME_SLOT,
  NOT_AFTER_MONTH,
  NOT_BEFORE_MONTH,
  ROUGH_AFTER,
  SEEN_PAIRS,
} from './time-words.ts';

/** The folded form of a token; nothing outside the ask. */
export function wordAt({ t }: TimeContext, at: number): string | undefined {
  return t[at]?.f;
}

/** The same, where it can be an English word: "máy" is no "May". */
export function plainAt({ t }: TimeContext, at: number): string | undefined {
  const token = t[at];
  return token && /^[\0-\x7f’]*$/.test(token.raw) ? token.f : undefined;
}

// Several readers ask for the phrase at the same token.
const PHRASES = new WeakMap<TimeContext, Map<number, TimePhraseHit | undefined>>();

/** The time phrase that begins at a token, in any language. */
export function phraseOf(context: TimeContext, at: number): TimePhraseHit | undefined {
  let known = PHRASES.get(context);
  if (!known) {
    known = new Map();
    PHRASES.set(context, known);
  }
  if (!known.has(at)) known.set(at, phraseAt(context.t, at, context.langs));
  return known.get(at);
}

/** Whether the words of a phrase stand there one after another. */
export function says(context: TimeContext, at: number, phrase: string): boolean {
  const first = wordAt(context, at);
  if (first === undefined || !phrase.startsWith(first)) return false;
  return phrase.split(' ').every((word, step) => wordAt(context, at + step) === word);
}

/** Whether nothing but closing words is left: "please", "or so". */
export function endsAsk({ t }: TimeContext, from: number): boolean {
  return t.slice(from).every(({ f }, step) => {
    const [previous, next] = [t[from + step - 1]?.f, t[from + step + 1]?.f];
    return (
      ROUGH_AFTER.has(f) ||
      CLOSERS.has(f) ||
      (f === 'or' && (next === 'so' || next === 'thereabouts')) ||
      (f === 'so' && previous === 'or')
    );
  });
}

/** Whether a phrase of `length` tokens is the whole ask. */
export function isAlone(context: TimeContext, at: number, length = 1): boolean {
  return at === 0 && endsAsk(context, length);
}

export function capitalAt({ t }: TimeContext, at: number): boolean {
  return /^\p{Lu}/u.test(t[at]?.raw ?? '');
}

const MORE_THINGS =
  'trip trips vacation party meeting report reports numbers files file stuff things sales results budget schedule rent salary payroll taxes mortgage utilities';
let things: ReadonlySet<string> | undefined;

/** Whether a folded word names something that people ask for: "photos", "invoice". */
export function isThing(word: string | undefined): boolean {
  things ??= allThings();
  return word !== undefined && things.has(word);
}

function allThings(): Set<string> {
  const words = new Set(MORE_THINGS.split(' '));
  const add = (names: readonly string[]): void => {
    for (const name of names) words.add(foldText(name.split(' ').at(-1)!));
  };
  for (const { kinds, kindTokens } of Object.values(LEXICONS)) {
    for (const names of [...Object.values(kinds), ...Object.values(kindTokens)]) add(names);
  }
  for (const name of Object.values(LEXICONS.en!.kinds).flat())
    words.add(`${foldText(name.split(' ').at(-1)!)}s`);
  for (const { aliases, plurals } of DOC_FAMILIES) {
    for (const lang of ['en', 'vi']) add([...(aliases[lang] ?? []), ...(plurals[lang] ?? [])]);
  }
  for (const phrase of phrasesOf('may|march|of|in|for|me|to|on')) words.delete(phrase);
  return words;
}

/** Whether a date that nothing announces stands where a date is meant: "photos 5/3", "5/3 meeting". */
export function roughDates(context: TimeContext, start: number, last: number): boolean {
  const next = wordAt(context, last + 1);
  const isFollowed =
    endsAsk(context, last + 1) ||
    isThing(next) ||
    (next !== undefined && (NOT_AFTER_MONTH.has(next) || next === 'again'));
  if (!isFollowed) return false;
  if (start === 0) return isThing(next);
  const before = wordAt(context, start - 1)!;
  return (
    isThing(before) || SEEN_PAIRS.has(`${wordAt(context, start - 2) ?? ''} ${before}`) || MONTH_CUE.has(before)
  );
}

/** Whether a bare word for a month, at the start or the end of an ask, is one. */
export function monthAtEdge(context: TimeContext, at: number): 'firm' | 'soft' | undefined {
  const { t } = context;
  if (at > 0 && endsAsk(context, at + 1)) {
    const before = t[at - 1]!;
    const isName = NOT_BEFORE_MONTH.has(before.f) || NAME_SLOT.has(before.f) || NAME_BEFORE.has(before.f);
    if (isName || /['’]s$/i.test(before.raw)) return undefined;
    if (isThing(before.f)) return 'firm';
    return capitalAt(context, at - 1) && capitalAt(context, at) ? undefined : 'soft';
  }
  const isFirst = at === 0 || (at === 1 && ['the', 'my', 'our'].includes(t[0]!.f));
  const next = wordAt(context, at + 1);
  if (!isFirst || next === undefined || NOT_AFTER_MONTH.has(next)) return undefined;
  if (isThing(next)) return 'firm';
  let last = t.length - 1;
  while (last > at + 1 && endsAsk(context, last)) last--;
  return last > at + 1 && isThing(t[last]!.f) ? 'soft' : undefined;
}
