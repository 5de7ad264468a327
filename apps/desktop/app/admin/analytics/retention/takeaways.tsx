// What the curves come down to, in a sentence each.
import type { ReactNode } from 'react';
import type { RetentionCurves } from '#shared/service/admin/analytics/retention.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { isSolid, pct1, readRate } from './confidence.ts';
import { SoWhat } from './section.tsx';

type Points = RetentionCurves['overall'];

/**
 * In per cent, compared with the rate before it is rounded: 9.9 gives the warning, exactly 10 the
 * neutral sentence.
 */
const CLIFF_BELOW = 10;

/**
 * Stays silent unless both days are in the answer and day one has a rate on a base that isSolid
 * accepts, since the share of a handful of people can't carry such a verdict.
 */
export function DayOne({ overall }: { overall: Points }): ReactNode {
  const [first, next] = [0, 1].map((day) => overall.find((point) => point.day === day));
  if (!first || !next || next.retentionPct === null || !isSolid(next.eligible)) return null;
  const [dayOne, eligible] = [pct1(next.retentionPct), fmtInt(next.eligible)];
  if (next.retentionPct >= CLIFF_BELOW)
    return (
      <SoWhat>
        {dayOne} of the {eligible} measurable signups returned on day one, and the curve flattens from there.
      </SoWhat>
    );
  return (
    <SoWhat tone="bad">
      The cliff is on <b>day one</b>: {pct1(first.retentionPct ?? 0)} do something on signup day and only{' '}
      <b>{dayOne}</b> come back the next ({fmtInt(next.retained)} of {eligible}). Nothing further down the curve
      matters until the first return is fixed.
    </SoWhat>
  );
}

/** The answer to the sheet's question. */
export function whoComesBack(overall: Points): string {
  // A day's reading as text, or null when the day is missing, has no base or can't be measured. A
  // small base reads as a count, so the sentence may say "2 of 16" in place of a percentage.
  const said = (day: number): string | null => {
    const point = overall.find((one) => one.day === day);
    const reading = point && readRate(point.retentionPct, point.eligible, point.retained);
    return reading && reading.kind !== 'none' && reading.kind !== 'unmeasurable' ? reading.value : null;
  };
  const [next, later] = [said(1), said(30)];
  if (next === null) return 'Nobody who signed up has had a day yet to come back.';
  const soon = `Of those who sign up, ${next} are there again on the next day`;
  // A range can have a reading for day one and none for day thirty; the sentence then ends after
  // its first part.
  return later === null ? `${soon}.` : `${soon}, and ${later} on the thirtieth.`;
}
