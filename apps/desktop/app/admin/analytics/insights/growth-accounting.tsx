// Whom each week has won and lost. What was lost has a scale of its own: it is no fourth gain.
import type { ReactNode } from 'react';
import type { InsightAnswers } from '#shared/service/admin/analytics/insights.ts';
import { MultiSeriesTrend } from '../../charts/multi-series-trend.tsx';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { shortDay } from '../sheet/numbers.ts';

/**
 * The keys are also the names of the fields read from each week, so they can't be renamed here
 * alone. The colours are taken by position, so the shared list has to hold at least four.
 */
const GA_COLORS = {
  new: SERIES_COLORS[2]!,
  retained: SERIES_COLORS[0]!,
  resurrected: SERIES_COLORS[3]!,
  churned: SERIES_COLORS[1]!,
};
type Kind = keyof typeof GA_COLORS;

export function GrowthAccounting({ growthAccounting }: InsightAnswers['retention']): ReactNode {
  const { weeks } = growthAccounting;
  // One kind serves as key, label and field at once. The values follow the order of the weeks, as
  // the buckets below do, so that a position means the same week in both.
  const series = (kind: Kind) => ({
    key: kind,
    label: kind,
    color: GA_COLORS[kind],
    values: weeks.map((week) => week[kind]),
  });
  return (
    <MultiSeriesTrend
      buckets={weeks.map(({ weekStart }) => ({ label: shortDay(weekStart) }))}
      panels={[
        {
          kind: 'stacked',
          height: 104,
          caption: 'Gains',
          series: [series('new'), series('retained'), series('resurrected')],
        },
        { kind: 'bar', height: 64, caption: 'Churned', series: [series('churned')] },
      ]}
      emptyHint="Not enough weekly history"
    />
  );
}
