// Times that are counted back from today: "3 weeks ago", "older than 2 years", "the last 10 days".

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import type { TimeUnit } from '../../words/lexicon.ts';
import { UNIT_DAYS, UNIT_MS, VI_UNITS } from '../english-times.ts';
import { DAY, type DatedWindow, OPEN_FROM, OPEN_TO } from '../windows.ts';
import { says, wordAt } from './placement.ts';
import { EN_NUM, NUM_WORDS } from './time-words.ts';

/** A count of units; the unit by its length in days. */
export interface CountAnswer {
  k: number;
  u: number;
  len: number;
}

/** "Few" for a few or several, "about" for a couple. */
export type Vagueness = 'few' | 'about';

/** "3 weeks", "a couple of months". */
export function countUnit(context: TimeContext, from: number): CountAnswer | undefined {
  const word = wordAt(context, from) ?? '';
  let at = from + 1;
  let k: number | undefined;
  if (/^\d{1,3}$/.test(word)) k = Number(word);
  else if (EN_NUM.test(word)) {
    k = NUM_WORDS.get(word);
    if (word === 'half' && wordAt(context, at) === 'a') at += 1;
    const next = wordAt(context, at);
    if (k !== undefined && (next === 'couple' || next === 'few')) {
      k = NUM_WORDS.get(next);
      at += 1;
    }
    if (wordAt(context, at) === 'of') at += 1;
  }
  if (k && says(context, at, 'and a half')) {
    k += 0.5;
    at += 3;
  }
  const unit = wordAt(context, at) ?? '';
  const u = VI_UNITS.has(unit) ? undefined : UNIT_MS.get(unit);
  if (!k || !u) return undefined;
  // Half a year is one half-year.
  return { k: k < 1 ? 1 : k, u: k < 1 ? k * u : u, len: at + 1 - from };
}

/** The days that "`count` units ago" may mean, seen from today's midnight. */
export function countWindow(today: number, count: number, unit: number, vague?: Vagueness): DatedWindow {
  const back = (days: number): number => today - Math.round(days) * DAY;
  const margin = Math.max(1, Math.round(unit / 2));
  if (vague === 'few') {
    return { kind: 'relative', from: back((unit === 1 ? 7 : 6) * unit), to: back(2 * unit), margin };
  }
  const halfWidth = Math.max(1, Math.round(vague ? unit : unit / 2)) * DAY;
  const centre = back(count * unit);
  return { kind: 'relative', from: centre - halfWidth, to: centre + halfWidth, margin };
}

/** The last days until today. */
export function lastDays(today: number, days: number): DatedWindow {
  const from = today - Math.round(days) * DAY;
  return { kind: 'relative', from, to: today + DAY, margin: Math.max(1, Math.round(days / 10)) };
}

const AGO = new Set(['ago', 'back', 'earlier']);

/** "3 weeks ago", "a few days back"; hours are today's, or yesterday's. */
export function countedBack(context: TimeContext, from: number): TimeAnswer | undefined {
  const count = countUnit(context, from);
  if (!count || !AGO.has(wordAt(context, from + count.len) ?? '')) return undefined;
  const said = context.t.slice(from, from + count.len).map(({ f }) => f);
  const vague = said.some((word) => word === 'few' || word === 'several')
    ? 'few'
    : said.includes('couple')
      ? 'about'
      : undefined;
  const { ms } = context.today;
  const w = count.u < 1 ? lastDays(ms, Math.ceil(count.k * count.u)) : countWindow(ms, count.k, count.u, vague);
  // "A week ago today"
  const isToday = wordAt(context, from + count.len + 1) === 'today';
  return { len: count.len + (isToday ? 2 : 1), w };
}

const LASTS = new Set(['last', 'past', 'previous']);
const ONES = new Set(['day', 'week', 'month', 'year']);

/** "The last 3 weeks", "past few months". The past week ends today, where last week is over. */
export function lastCounted(context: TimeContext, from: number): TimeAnswer | undefined {
  const start = wordAt(context, from) === 'the' ? from + 1 : from;
  const lead = wordAt(context, start) ?? '';
  if (!LASTS.has(lead)) return undefined;
  const unit = wordAt(context, start + 1) ?? '';
  if (lead === 'past' && ONES.has(unit)) {
    return { len: start + 2 - from, w: lastDays(context.today.ms, UNIT_MS.get(unit)!) };
  }
  const count = countUnit(context, start + 1);
  if (!count) return undefined;
  return { len: start + 1 + count.len - from, w: lastDays(context.today.ms, Math.ceil(count.k * count.u)) };
}

const BOUNDS: readonly { said: string; bound: 'before' | 'after'; needsAge?: true }[] = [
  { said: 'not older than', bound: 'after' },
  { said: 'no older than', bound: 'after' },
  { said: 'older than', bound: 'before' },
  { said: 'earlier than', bound: 'before' },
  { said: 'newer than', bound: 'after' },
  { said: 'younger than', bound: 'after' },
  { said: 'more than', bound: 'before', needsAge: true },
  { said: 'at least', bound: 'before', needsAge: true },
  { said: 'over', bound: 'before', needsAge: true },
  { said: 'above', bound: 'before', needsAge: true },
  { said: 'less than', bound: 'after', needsAge: true },
  { said: 'under', bound: 'after', needsAge: true },
  { said: 'within', bound: 'after' },
];
const AGES = new Set(['old', 'ago', 'back']);

/** "Older than 2 years", "less than 3 weeks old", "within 3 days". */
export function ageBound(context: TimeContext, from: number): TimeAnswer | undefined {
  const bound = BOUNDS.find(({ said }) => says(context, from, said));
  if (!bound) return undefined;
  let at = from + bound.said.split(' ').length;
  const count = countUnit(context, at);
  if (!count) return undefined;
  at += count.len;
  const hasAge = AGES.has(wordAt(context, at) ?? '');
  // "Within 5 minutes" is how long something takes.
  if ((bound.needsAge || count.u < 1) && !hasAge) return undefined;
  return { len: at + (hasAge ? 1 : 0) - from, w: ageWindow(context, bound.bound, count.k * count.u) };
}

/** All that is older, or newer, than some days. */
export function ageWindow({ today }: TimeContext, bound: 'before' | 'after', days: number): DatedWindow {
  const cut = today.ms - Math.round(days) * DAY;
  return bound === 'before'
    ? { kind: 'range', from: OPEN_FROM, to: cut, margin: 3, bound }
    : { kind: 'range', from: cut, to: OPEN_TO, margin: 1, bound };
}

/** Phrases of other languages that count back; without a number, they mean a few. */
export function phraseCount(
  today: number,
  isWithin: boolean,
  n: number | undefined,
  unit: TimeUnit,
): DatedWindow {
  const days = UNIT_DAYS[unit];
  if (isWithin || days < 1) return lastDays(today, Math.ceil((n ?? 4) * days));
  return countWindow(today, n ?? 4, days, n === undefined ? 'few' : undefined);
}
