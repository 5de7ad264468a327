// Who signed up in the same week, and how many of them were there in each week since.
import type { ReactNode } from 'react';
import type { RetentionCohorts } from '#shared/service/admin/analytics/retention.ts';
import { HeatmapTable } from '../sheet/heatmap-grid.tsx';
import { plural, shortDay } from '../sheet/numbers.ts';
import { ScrollBox } from './scroll-box.tsx';
import { weeksObservable } from './weighted-curve.tsx';

/**
 * HeatmapTable outlines the last cells that have a value, as many as running says, so running must
 * leave out nulls. With two weeks over and the cells 100, 10, 90, null it is 1 and W2 is outlined;
 * counting the null too would also outline W1. weightedCurve leaves weeks out by the same
 * weeksObservable.
 */
export function CohortTriangle({ rows, weeksTracked }: RetentionCohorts): ReactNode {
  // This takes HeatmapTable and not HeatmapGrid, which would put a scroll container of its own
  // inside ScrollBox.
  return (
    <ScrollBox hint="Later weeks are to the right →">
      {(isScrolled) => (
        <div className="rt-triangle" data-scrolled={isScrolled || undefined}>
          <HeatmapTable
            rowHeader="Week of"
            columns={Array.from({ length: weeksTracked }, (_, w) => `W${w}`)}
            rows={rows.map(({ cohortWeek, cohortSize, retainedPctByWeek }) => ({
              key: cohortWeek,
              label: shortDay(cohortWeek),
              sub: plural(cohortSize, 'person', 'people'),
              cells: retainedPctByWeek,
              running: retainedPctByWeek.filter((pct, w) => pct !== null && w >= weeksObservable(cohortWeek))
                .length,
            }))}
          />
        </div>
      )}
    </ScrollBox>
  );
}
