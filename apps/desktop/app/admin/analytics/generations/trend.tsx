// What was made from day to day, and what it cost.
import type { ReactNode } from 'react';
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { MultiSeriesTrend, type TrendPanel } from '../../charts/multi-series-trend.tsx';
import { CHART_C } from '../../charts/palette.ts';
import { Card } from '../sheet/figures.tsx';
import { fmtUsd, shortDay } from '../sheet/numbers.ts';
import { moneyScale } from './gen-figures.ts';
import { trendSeries } from './trend-series.ts';

/**
 * Both panels and the buckets are read from `d.daily` in the same order, with one entry a day.
 * Filtering or sorting one of them alone would put bars under the wrong day.
 */
export function Trend({ d }: { d: GenerationStats }): ReactNode {
  const costs = d.daily.map(({ costUsd }) => costUsd);
  // The stacked panel leaves AI edits out through trendSeries. The cost panel gets its top from
  // moneyScale, worked out from the same costs that it draws.
  const panels: TrendPanel[] = [
    { kind: 'stacked', height: 160, caption: 'Generations', series: trendSeries(d) },
    {
      kind: 'bar',
      height: 80,
      caption: 'Cost',
      max: moneyScale(costs),
      series: [{ key: 'cost', label: 'Cost', color: CHART_C.muted, values: costs, format: fmtUsd }],
    },
  ];
  return (
    <Card
      title="Generations a day, by what was made"
      subtitle="Each bar is the generations started that UTC day, stacked by kind; below it, what they cost. AI edits of existing work are not in it."
      wide
      index={1}
    >
      <MultiSeriesTrend
        buckets={d.daily.map(({ day }) => ({ label: shortDay(day), sub: day }))}
        panels={panels}
      />
    </Card>
  );
}
