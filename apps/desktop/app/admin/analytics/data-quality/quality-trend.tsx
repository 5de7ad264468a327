// How clean pages arrive, day by day.
import type { ReactNode } from 'react';
import type { QualityPoint } from '#shared/service/admin/analytics/data-quality.ts';
import { MultiSeriesTrend, type TrendSeries } from '../../charts/multi-series-trend.tsx';
import { shortDay } from '../sheet/numbers.ts';
import { AMBER, BLUE, MAGENTA } from './pieces.tsx';
import { inPercent, percentText } from './rates.ts';
import { type MayBeWithheld, SuppressedOrEmpty } from './suppressed-or-empty.tsx';

/**
 * Both panels stand on the same buckets, one for each day. Every list of values is mapped from
 * `series` in the same order, so the same index is the same day throughout; leaving days out of
 * just one list would shift it against the others.
 */
export function QualityTrend({
  series,
  kAnon,
}: MayBeWithheld & { series: readonly QualityPoint[] }): ReactNode {
  if (series.length === 0) return <SuppressedOrEmpty kAnon={kAnon} />;
  // Makes one line from one of the three rates. The values go from fractions to per cent, 0.829 to
  // 82.9, which fits the maximum of 100 below. A day without a rate becomes not-a-number, which
  // leaves a gap; a 0 would draw a fall that never happened.
  const line = (
    key: 'cleanRate' | 'repairSuccessRate' | 'repairRate',
    label: string,
    color: string,
  ): TrendSeries => ({
    key,
    label,
    color,
    values: series.map((point) => inPercent(point[key])),
    format: percentText,
  });
  // The rates have a fixed end at 100, so their height means the same in any range. The volume is
  // given no end of its own.
  return (
    <>
      <MultiSeriesTrend
        buckets={series.map(({ date }) => ({ label: shortDay(date), sub: date }))}
        panels={[
          {
            kind: 'bar',
            height: 84,
            caption: 'generations / day',
            series: [
              {
                key: 'generations',
                label: 'generations/day',
                color: 'var(--ds-ink-3)',
                values: series.map(({ generations }) => generations),
              },
            ],
          },
          {
            kind: 'line',
            height: 100,
            caption: 'rates (% of generations)',
            max: 100,
            series: [
              line('cleanRate', 'clean on arrival', BLUE),
              line('repairSuccessRate', 'repair success', MAGENTA),
              line('repairRate', 'repair rate', AMBER),
            ],
          },
        ]}
      />
      <small>
        {series.length} day(s) · two panels, two scales — volume and rates never share a geometry, so a crossing
        can't lie.
      </small>
    </>
  );
}
