// "Around May", "2019 or so", "~3 weeks ago": such words make a time wider, and belong to it.

import type { TimeContext, TimeKind, TimeReading } from '../records/time-reading.ts';
import { wordAt } from './readers/placement.ts';
import {
  LEAD_WORDS,
  ROUGH_AFTER,
  ROUGH_AFTER_PHRASES,
  ROUGH_BEFORE,
  ROUGH_PHRASES,
  ROUGH_WEAK,
  VI_ROUGH,
} from './readers/time-words.ts';
import { localeMonth, localeVocab } from './vocabulary.ts';

/** The words before a time that make it approximate. */
export interface RoughMarker {
  /** Its first token; -1 when there is none. */
  at: number;
  /** They may say something else as well. */
  weak: boolean;
}

const NONE: RoughMarker = { at: -1, weak: false };
const STEPS_BACK = 3;

/** How many days around it an approximate time takes along. */
export const AROUND_MARGIN: Partial<Record<TimeKind, number>> = {
  day: 4,
  week: 7,
  month: 20,
  quarter: 45,
  season: 45,
  year: 200,
  holiday: 10,
};

/** Whether an approximate phrase counts in this ask: those of other languages do only before their own months. */
export function aroundHere({ t, langs }: TimeContext, phrase: string, marked: number): boolean {
  const own = localeVocab().aroundLangs.get(phrase);
  if (!own || ROUGH_PHRASES.has(phrase) || ROUGH_BEFORE.has(phrase)) return true;
  if (langs().some((lang) => own.has(lang))) return true;
  return [...localeMonth(t[marked]?.f ?? '')].some((lang) => own.has(lang));
}

export function roughBefore(context: TimeContext, at: number): RoughMarker {
  const rough = context.t[at]?.rough;
  if (rough) return { at, weak: rough === 'weak' };
  const { anyOn } = localeVocab();
  for (let end = at; end > 0 && at - end < STEPS_BACK; end--) {
    const marker = markerEndingAt(context, end, at);
    if (marker) {
      const further = roughBefore(context, marker.at);
      return further.at < 0 ? marker : { at: further.at, weak: further.weak && marker.weak };
    }
    const word = wordAt(context, end - 1)!;
    if (!LEAD_WORDS.has(word) && !anyOn.has(word)) break;
  }
  return NONE;
}

function markerEndingAt(context: TimeContext, end: number, marked: number): RoughMarker | undefined {
  const { t } = context;
  const { around, aroundWeak, aroundLen } = localeVocab();
  for (let length = Math.min(aroundLen, end); length > 0; length--) {
    const phrase = joined(context, end - length, end);
    // "Gần" is near, and "gần đây" is recently.
    if (phrase === 'gan' && t[end]?.f === 'day') continue;
    if (around.has(phrase) && aroundHere(context, phrase, marked)) {
      return { at: end - length, weak: aroundWeak.has(phrase) };
    }
  }
  const { f, raw } = t[end - 1]!;
  return ROUGH_BEFORE.has(f) || VI_ROUGH.has(raw.toLowerCase())
    ? { at: end - 1, weak: ROUGH_WEAK.has(f) }
    : undefined;
}

/** How many tokens after a time make it approximate, or -1. */
export function roughAfter(context: TimeContext, at: number, kind: TimeKind, isWeakAllowed = false): number {
  const { t } = context;
  const word = wordAt(context, at);
  if (word === undefined) return -1;
  if (word === 'time') {
    return at === t.length - 1 && ['month', 'season', 'quarter', 'year'].includes(kind) ? 1 : -1;
  }
  const { around, aroundWeak, aroundLen } = localeVocab();
  for (let length = Math.min(aroundLen, t.length - at); length > 0; length--) {
    const phrase = joined(context, at, at + length);
    if (ROUGH_AFTER_PHRASES.has(phrase)) return length;
    const counts = around.has(phrase) && !ROUGH_PHRASES.has(phrase) && aroundHere(context, phrase, at - 1);
    if (counts && (isWeakAllowed || !aroundWeak.has(phrase))) return length;
  }
  return ROUGH_AFTER.has(word) ? 1 : -1;
}

/** A reading with the approximate words beside it; as it was where there are none. */
export function roughened(context: TimeContext, reading: TimeReading): TimeReading {
  const [start, end] = reading.span;
  const after = roughAfter(context, end, reading.kind, !reading.soft);
  let before = -1;
  let isFlagged = false;
  for (let at = start; at < end; at++) {
    if (context.t[at]!.rough) isFlagged = true;
    if (before < 0) before = roughBefore(context, at).at;
  }
  if (after < 0 && (reading.soft || (before < 0 && !isFlagged))) return reading;
  const { soft: _, ...rest } = reading;
  return {
    ...rest,
    span: [before < 0 ? start : Math.min(before, start), end + Math.max(after, 0)],
    margin: AROUND_MARGIN[reading.kind] ?? reading.margin,
    approx: true,
  };
}

function joined({ t }: TimeContext, from: number, to: number): string {
  return t
    .slice(from, to)
    .map(({ f }) => f)
    .join(' ');
}
