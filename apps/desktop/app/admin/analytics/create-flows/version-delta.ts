// What the newest version has done to a measure. Nothing is compared that too few runs stand for.
import type { FlowMeasure, VersionPair } from '#shared/service/admin/analytics/create-flows.ts';
import { fmtMs } from '../generations/gen-figures.ts';
import type { Delta } from '../sheet/delta-line.tsx';
import { fixed, fmtInt, roundHalfUp } from '../sheet/numbers.ts';
import { pct } from '../sheet/rates.ts';

export type VersionDelta = Delta & {
  /** In per cent, not rounded. */
  pct?: number;
};

/**
 * The fewest runs that each of the two versions needs before they are compared. Exactly this many
 * is enough: 30 ended runs pass, 29 don't.
 */
export const MIN_SAMPLE: Record<FlowMeasure, number> = { finish: 30, runsPerHour: 10, medianMs: 30 };
/** What a measure is made of. */
const UNIT: Record<FlowMeasure, string> = {
  finish: 'ended runs',
  runsPerHour: 'runs',
  medianMs: 'finished runs',
};
export const MEASURE_TEXT: Record<FlowMeasure, (rate: number) => string> = {
  finish: pct,
  // The rate is per hour and is told per day: 0.5 an hour is 12 a day.
  runsPerHour: (rate) => `${fixed(rate * 24, 1)} a day`,
  medianMs: fmtMs,
};

/**
 * Goes from the coarsest obstacle to the finest and stops at the first, so the reason given is the
 * one that has to be gone first. A missing version comes before too few runs, and those before a
 * missing rate. Past these checks both rates are numbers, which the arithmetic below relies on.
 */
export function versionDelta(kind: FlowMeasure, { current, previous }: VersionPair): VersionDelta {
  const none = (reason: string): VersionDelta => ({ kind: 'none', reason });
  const tooFew = (n: number, which: string): VersionDelta =>
    none(`too few ${which} (${fmtInt(n)} ${UNIT[kind]})`);
  if (!current) return none('no runs on this version yet');
  if (!previous) return none('no previous version to compare');
  const [now, before] = [current.measures[kind], previous.measures[kind]];
  if (now.n < MIN_SAMPLE[kind]) return tooFew(now.n, 'yet on this version');
  if (before.n < MIN_SAMPLE[kind]) return tooFew(before.n, 'on the previous version');
  if (now.rate === null || before.rate === null) return none('this version has run under an hour');
  const text = MEASURE_TEXT[kind];
  // A rise from 0 has no percentage, as it would divide by 0, so it is told in words. If both are
  // 0, the next line takes the change as 0.
  if (before.rate === 0 && now.rate > 0) return none(`up from none (${text(now.rate)} now)`);
  // Relative to the previous version, not in points: from 0.5 to 0.75 is +50, not +25.
  const change = before.rate === 0 ? 0 : ((now.rate - before.rate) / before.rate) * 100;
  // Judged by the unrounded change with the same limit of 1 as the label, so "flat" and "±0%" go
  // together: 0.9 is flat, −1.2 is down.
  const direction = Math.abs(change) < 1 ? 'flat' : change > 0 ? 'up' : 'down';
  return {
    kind: 'change',
    pct: change,
    label: labelOf(change),
    direction,
    now: text(now.rate),
    before: text(before.rate),
  };
}

/** A half goes up, also below 0: 2.5 is "+3%", −2.5 is "−2%". */
function labelOf(change: number): string {
  if (Math.abs(change) < 1) return '±0%';
  // The sign is written by hand to get a real minus, so the digits come without theirs. From 1
  // upwards in size the rounding can't reach 0, and no signed zero appears.
  return `${change > 0 ? '+' : '−'}${Math.abs(roundHalfUp(change))}%`;
}
