// Who comes back in their second week, by the week in which they began.
import type { TeammateWeek2 } from '#shared/service/admin/analytics/teammate-week2.ts';
import { fixed, fmtInt, roundHalfUp, shortDay } from '../../sheet/numbers.ts';
import { kOfN, pct } from '../../sheet/rates.ts';
import type { Change } from '../usage/spans.ts';

/**
 * The change is in percentage points, not relative per cent: 0.4 after 0.42 is "−2 pts" and
 * `down`. The texts have no full stop, as lede adds one.
 */
export function latestChange({ headline: { latest, previous } }: Pick<TeammateWeek2, 'headline'>): Change {
  // A week can be present with a null rate, so both are checked. A rate of 0 passes and is
  // compared.
  if (!latest || latest.rate === null) return { text: 'No finished week yet', dir: 'flat' };
  if (!previous || previous.rate === null)
    return { text: `The first finished week: ${kOfN(latest.returned, latest.of)}`, dir: 'flat' };
  // Rounded before the test for zero, so that 0.404 after 0.4, a gain of 0.4 points, reads as
  // "Same as" and not as "+0 pts".
  const points = roundHalfUp((latest.rate - previous.rate) * 100);
  const week = `the week of ${shortDay(previous.week)}`;
  if (points === 0) return { text: `Same as ${week}`, dir: 'flat' };
  // The sign is kept apart from Math.abs, so that a fall shows a true minus and not the hyphen of
  // a negative number.
  const sign = points > 0 ? '+' : '−';
  return {
    text: `${sign}${Math.abs(points)} pts on ${week} (${pct(previous.rate)})`,
    dir: points > 0 ? 'up' : 'down',
  };
}

export interface Week2Step {
  key: string;
  label: string;
  note: string;
  people: number;
  share: string | null;
  /** In per cent of the track. */
  width: number;
  drop: string | null;
  outside: string | null;
  isBiggest: boolean;
}

/**
 * The width is measured against the first step, but the drop against the step's own `base`. Where
 * `base` is less than the people of the step before, leftOut words the difference: 1000 people and
 * then a base of 980 leave 20 outside.
 */
export function stepRows({ funnel }: Pick<TeammateWeek2, 'funnel'>): Week2Step[] {
  const first = funnel.steps[0]?.people ?? 0;
  // Anybody at all gives at least 1.5, so that 10 of 1000 doesn't shrink to a bar of 1; a step
  // with nobody stays at 0.
  return funnel.steps.map(({ key, label, note, people, base, rateOfPrev, dropped }, index) => ({
    key,
    label,
    note,
    people,
    share: index === 0 ? null : `${pct(rateOfPrev)} of the step before`,
    width: first === 0 ? 0 : Math.max(people > 0 ? 1.5 : 0, roundHalfUp((people / first) * 100, 1)),
    drop: index > 0 && dropped > 0 ? `${fmtInt(dropped)} stopped here (of ${fmtInt(base)})` : null,
    outside: index === 0 ? null : leftOut(key, funnel.steps[index - 1]!.people - base),
    isBiggest: key === funnel.biggestDrop,
  }));
}

/**
 * Only two keys have words for this. For another step the number isn't shown, even when it is
 * above zero.
 */
function leftOut(key: string, left: number): string | null {
  if (left <= 0) return null;
  if (key === 'allowed')
    return `${fmtInt(left)} sent no counts — counts switched off, an older app, or reports off — so they are left out from here`;
  return key === 'week2' ? `${fmtInt(left)} still inside their second week — not counted either way yet` : null;
}

export interface CohortRow {
  key: string;
  state: 'empty' | 'waiting' | 'partial' | 'done';
  label: string;
  signedIn: number;
  installs: number;
  rate: string;
  /** In per cent of the track. */
  width: number;
  detail: string;
  days: string;
}

/** The newest first. */
export function cohortRows({ cohorts }: Pick<TeammateWeek2, 'cohorts'>): CohortRow[] {
  // `toReversed` makes a copy, so the answer's own array keeps its order.
  return cohorts.toReversed().map((cohort) => {
    const { week, signedIn, of, returned, rate, complete, pending, unmeasured, installs } = cohort;
    // The order of the tests counts: a week without sign-ins is `empty` even when complete, and
    // one with `of` at 0 is `waiting` whatever `complete` says.
    const state = signedIn === 0 ? 'empty' : of === 0 ? 'waiting' : complete ? 'done' : 'partial';
    // A part that doesn't apply is false and is filtered out before the join, so no separator is
    // left over.
    const detail = [
      returned + of > 0 && kOfN(returned, of),
      pending > 0 && `${fmtInt(pending)} still in week 2`,
      unmeasured > 0 && `${fmtInt(unmeasured)} sent no counts`,
    ];
    const { searchDaysW1: first, searchDaysW2: second } = cohort;
    // The bar keeps a decimal that the text may round away: 0.125 gives a width of 12.5 beside
    // "13%". If only one week lacks its days, that side alone gets a dash.
    return {
      key: week,
      state,
      label: `Week of ${shortDay(week)}`,
      signedIn,
      installs,
      rate: state === 'empty' ? '—' : state === 'waiting' ? 'waiting' : pct(rate),
      width: rate === null ? 0 : roundHalfUp(rate * 100, 1),
      detail: state === 'empty' ? 'Nobody signed in' : detail.filter(Boolean).join(' · '),
      days: first === null && second === null ? '—' : `${daysPerWeek(first)} → ${daysPerWeek(second)}`,
    };
  });
}

/** "1.6 days" */
const daysPerWeek = (days: number | null): string =>
  days === null ? '—' : `${fixed(days, 1)} ${fixed(days, 1) === '1.0' ? 'day' : 'days'}`;
