// The curve that the weekly cohorts come to when they are put together: of weeks that are over alone, each cohort with its weight.
import type { ReactNode } from 'react';
import type { RetentionCohorts } from '#shared/service/admin/analytics/retention.ts';
import { Card } from '../sheet/figures.tsx';
import { plural, roundHalfUp } from '../sheet/numbers.ts';
import { RateRows } from './rate.tsx';

const WEEK_MS = 7 * 86_400_000;
const MOST_WEEKS = 8;

/** How many weeks are over since the cohort's week began, that one among them. Weeks begin on Mondays, UTC. */
export function weeksObservable(cohortWeek: string, now = Date.now()): number {
  // A date without a time parses as midnight UTC. From 2 March to noon on 25 March is 23.5 days,
  // so 3 weeks; a cohort that lies ahead gives a negative number, raised to 0.
  return Math.max(0, Math.floor((now - Date.parse(cohortWeek)) / WEEK_MS));
}

/**
 * retained is rounded to whole people, while pct comes from the unrounded sum, so dividing
 * retained by users may not give pct exactly.
 */
export interface WeightedPoint {
  w: number;
  users: number;
  retained: number;
  cohorts: number;
  pct: number;
}

export function weightedCurve({ rows, weeksTracked }: RetentionCohorts, now = Date.now()): WeightedPoint[] {
  return Array.from({ length: Math.min(weeksTracked, MOST_WEEKS) }, (_, w) => {
    const point = { w, users: 0, retained: 0, cohorts: 0 };
    for (const { cohortWeek, cohortSize, retainedPctByWeek } of rows) {
      const pct = retainedPctByWeek[w] ?? null;
      // w counts from 0, so week w is over only once w + 1 weeks are. A skipped cohort adds
      // neither people nor returns, so it doesn't pull the share down.
      if (pct === null || w >= weeksObservable(cohortWeek, now)) continue;
      point.users += cohortSize;
      // The rows hold rates, not counts, so people are worked back from them: 12.5% of 10 is 1.25,
      // kept as a fraction until the sum is done.
      point.retained += (pct / 100) * cohortSize;
      point.cohorts++;
    }
    // With no cohort to count, pct is 0 / 0 and so NaN; the filter on users drops that week.
    return { ...point, retained: roundHalfUp(point.retained), pct: (point.retained / point.users) * 100 };
  }).filter(({ users }) => users > 0);
}

export function WeightedCurve({ of, now }: { of: RetentionCohorts; now?: number }): ReactNode {
  const points = weightedCurve(of, now);
  if (points.length === 0) return null;
  return (
    <Card
      title="The curve read off the triangle"
      subtitle="Complete weeks only, every mature cohort averaged and weighted by size — the shape of the decay, with the sample behind each point. The in-progress weeks shown outlined above are excluded here, since averaging a half-finished week into a finished one is what makes a curve lie."
    >
      <RateRows
        rows={points.map(({ w, pct, retained, users, cohorts }) => ({
          key: `${w}`,
          label: `W${w}`,
          rate: pct,
          retained,
          n: users,
          isFirst: w === 0,
          note: `averaged over ${plural(cohorts, 'cohort', 'cohorts')}`,
        }))}
      />
    </Card>
  );
}
