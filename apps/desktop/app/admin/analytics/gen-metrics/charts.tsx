// How generations spread: over time, by what they are, and by how large their pages have become.
import type { ReactNode } from 'react';
import type { GenMetrics, MetricsRow } from '#shared/service/admin/analytics/gen-metrics.ts';
import { MultiSeriesTrend } from '../../charts/multi-series-trend.tsx';
import { fmtExact } from '../../charts/numbers.ts';
import { ScatterPlot } from '../../charts/scatter-plot.tsx';
import { TrackRows } from '../../charts/track-rows.tsx';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { fixed } from '../sheet/numbers.ts';
import { bucketLabel } from './bucket-label.ts';
import { fmtMs } from './durations.ts';

const EMPTY = 'No data in window.';
/**
 * The cast vouches for at least three colours. The compiler doesn't check it, and with fewer the
 * later names would be undefined.
 */
const [COUNTED, P50, P95] = SERIES_COLORS as [string, string, string];
const MOST_ROWS = 20;

export interface DistProps {
  rows: readonly MetricsRow[];
  color?: string;
  testId?: string;
  valueLabel?: string;
  /** What `sub` of a row counts. */
  secondaryLabel?: string;
}

/**
 * A row with `sub` shows both numbers, such as "2/33" for 2 ready of 33. The conditional spreads
 * leave keys out altogether where there is no `sub` or no total, instead of passing undefined.
 */
export function Dist(props: DistProps): ReactNode {
  const { rows, color = COUNTED, testId, valueLabel = 'generations', secondaryLabel = 'ready' } = props;
  // Taken over all rows handed in, whatever the limit of the chart. A total of 0 drops the "of
  // total" detail, as 0/0 has no share.
  const total = rows.reduce((sum, { count }) => sum + count, 0);
  return (
    <div data-testid={testId}>
      <TrackRows
        rows={rows.map(({ label, count, sub }) => ({
          label,
          value: count,
          ...(sub !== undefined && { secondary: sub, secondaryLabel, valueText: `${sub}/${count}` }),
          ...(total > 0 && { details: [{ label: 'of total', value: shareOf(count, total) }] }),
        }))}
        color={color}
        valueLabel={valueLabel}
        limit={MOST_ROWS}
        labelWidth={170}
        format={fmtExact}
        emptyHint={EMPTY}
      />
    </div>
  );
}

/**
 * Below 10 a share keeps one decimal: 3 of 40 is "7.5%", 4 of 40 is "10%". The total must be above
 * 0, which the caller checks.
 */
function shareOf(count: number, total: number): string {
  const share = (count / total) * 100;
  return `${fixed(share, share < 10 ? 1 : 0)}%`;
}

export function TimeSeries({ series, hours }: Pick<GenMetrics, 'series' | 'hours'>): ReactNode {
  if (series.length === 0) return <p className="sh-empty">{EMPTY}</p>;
  // Picks the labels and the caption only; the buckets stay as they came. 24 hours still count as
  // hourly, 25 as daily.
  const hourly = hours <= 24;
  // At least 1, so that the scale has a height when no p95 was measured. The caption then reads
  // "max p95 1 ms".
  const most = Math.max(1, ...series.map(({ totalP95 }) => totalP95));
  // Where nothing was finished there is nothing to measure: the line has a gap.
  const times = (key: 'totalP50' | 'totalP95'): number[] =>
    series.map(({ [key]: ms }) => (ms > 0 ? ms : Number.NaN));
  // Labels, bars and both lines are mapped from the same `series`, so one index is one bucket in
  // all of them. Filtering one alone would shift its values against the others; that is why gaps
  // are NaN and not left out.
  return (
    <>
      <MultiSeriesTrend
        buckets={series.map(({ bucket }) => bucketLabel(bucket, hourly))}
        panels={[
          {
            kind: 'bar',
            height: 56,
            caption: 'Generations started',
            series: [
              { key: 'count', label: 'generations', color: COUNTED, values: series.map(({ count }) => count) },
            ],
          },
          {
            kind: 'line',
            height: 112,
            caption: 'Total e2e latency',
            max: most,
            series: [
              {
                key: 'p50',
                label: 'p50',
                color: P50,
                values: times('totalP50'),
                format: fmtMs,
              },
              {
                key: 'p95',
                label: 'p95',
                color: P95,
                values: times('totalP95'),
                format: fmtMs,
              },
            ],
          },
        ]}
      />
      <small>
        {series.length} {hourly ? 'hourly' : 'daily'} buckets · max p95 {fmtMs(most)}
      </small>
    </>
  );
}

/**
 * Each point is one generation, at its page's length and its time in all, labelled with its call
 * id.
 */
export function Scatter({ points }: { points: GenMetrics['scatter'] }): ReactNode {
  if (points.length === 0) return <p className="sh-empty">{EMPTY}</p>;
  return (
    <ScatterPlot
      points={points.map(({ chars, totalMs, callId }) => ({ x: chars, y: totalMs, label: callId }))}
      xLabel="page chars"
      yLabel="total time"
      formatX={fmtExact}
      formatY={fmtMs}
      color={P50}
      height={200}
    />
  );
}
