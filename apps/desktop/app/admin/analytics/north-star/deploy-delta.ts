// How the accounts of one release do beside those of the release before it. Nothing is compared that too few people stand for.
import type { Deploy } from '#shared/service/admin/analytics/north-star.ts';
import type { Delta } from '../sheet/delta-line.tsx';
import { fixed, fmtInt, roundHalfUp, shortDay } from '../sheet/numbers.ts';
import { kOfN, pct } from '../sheet/rates.ts';

const DAY_MS = 86_400_000;
/** The fewest accounts by which a rate is compared. */
export const MIN_BASE = 30;
/** How many accounts of both releases together must have done it before it is compared. */
export const MIN_HITS = 5;
/**
 * From this many accounts on a share of returns is given; below it only the bare counts are.
 */
export const MIN_RETURN_BASE = 20;

export function returnOf(record: Pick<Deploy, 'back3' | 'back3Base'> | null | undefined): {
  text: string;
  pct: string | null;
} {
  // A missing record and a base of zero get the same answer, so the division further down is never
  // by zero.
  if (!record?.back3Base) return { text: 'none measured yet', pct: null };
  const { back3, back3Base } = record;
  if (back3Base < MIN_RETURN_BASE)
    return { text: `${kOfN(back3, back3Base)} came back — too few to rate`, pct: null };
  const share = pct(back3 / back3Base);
  return { text: `${share} came back on 3+ later days`, pct: share };
}

/** A change tells by how many percentage points. */
export type DeployDelta = Delta & { points?: number };

type Compared = Pick<Deploy, 'steps' | 'signups' | 'firstAt'>;

/**
 * Goes through the reasons against a comparison in a fixed order and returns the first that holds.
 * The order matters: both bases have reached `MIN_BASE` before the rates are worked out, so
 * neither divides by zero.
 */
export function deployDelta(
  step: string,
  minAgeDays: number,
  current: Compared | null | undefined,
  previous: Compared | null | undefined,
  now = Date.now(),
): DeployDelta {
  const none = (reason: string): DeployDelta => ({ kind: 'none', reason });
  if (!current) return none('no deploy recorded yet');
  const own = current.steps[step];
  if (!own?.eligible) {
    if (!current.signups) return none('no sign-ups on this deploy yet');
    // When the oldest account of this release reaches the age that the step needs: a start on 5
    // March and seven days give 12 March.
    const opens = Date.parse(current.firstAt) + minAgeDays * DAY_MS;
    return opens > now
      ? none(`window open — first accounts are measured from ${shortDay(new Date(opens).toISOString())}`)
      : none('no account old enough yet');
  }
  if (!previous) return none('no previous deploy to compare');
  if (own.eligible < MIN_BASE) return none(`too few measured yet (${fmtInt(own.eligible)} accounts)`);
  // A step that the previous release lacks counts as nobody measured and ends at the next check.
  const last = previous.steps[step] ?? { eligible: 0, reached: 0 };
  if (last.eligible < MIN_BASE)
    return none(`too few measured on the previous deploy (${fmtInt(last.eligible)})`);
  // The sum counts, not each side: 0 after 6 is compared, 2 after 2 is not.
  if (own.reached + last.reached < MIN_HITS)
    return none(
      `too rare to compare: ${kOfN(own.reached, own.eligible)} vs ${kOfN(last.reached, last.eligible)}`,
    );
  const [rate, before] = [own.reached / own.eligible, last.reached / last.eligible];
  // Percentage points, not percent: 50.3% after 50% is about 0.3.
  const points = (rate - before) * 100;
  const size = Math.abs(points);
  // Below 0.05 one decimal would read 0.0, so no direction is claimed.
  const direction = size < 0.05 ? 'flat' : points > 0 ? 'up' : 'down';
  const sign = { flat: '±', up: '+', down: '−' }[direction];
  const text = direction === 'flat' ? '0' : size < 10 ? fixed(size, 1) : String(roundHalfUp(size));
  return {
    kind: 'change',
    points,
    label: `${sign}${text} pts`,
    direction,
    now: pct(rate),
    before: pct(before),
  };
}
