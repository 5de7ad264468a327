// Several figures over the same spans of time, in panels one above the other. Looking at a span reads it in all of them.
import type { ReactNode } from 'react';
import './charts.css';
import { linePath } from './line-path.ts';
import { fmtExact, topOf } from './numbers.ts';
import { type Reading, Readout } from './readout.tsx';
import { column } from './sparkline.tsx';
import { usePlace } from './use-place.ts';

export interface TrendSeries {
  key: string;
  label: string;
  color: string;
  /** One for each bucket. */
  values: readonly number[];
  format?(value: number): string;
  /** For a line of another kind than its neighbours. */
  dashed?: boolean;
}

/**
 * The caption is also the panel's React key and a part of the chart's spoken label, so two panels
 * of one chart must not share it.
 */
export interface TrendPanel {
  kind: 'bar' | 'line' | 'stacked';
  /** In pixels. */
  height: number;
  caption: string;
  /** The top of the scale; without it, that fits the values. */
  max?: number;
  series: readonly TrendSeries[];
}

export interface MultiSeriesTrendProps {
  buckets: readonly { label: string; sub?: string }[];
  panels: readonly TrendPanel[];
  emptyHint?: string;
}

/**
 * The place is kept once for the whole chart: its handlers lie on the element around all panels,
 * so pointing into one of them opens a single readout with the values of every series.
 */
export function MultiSeriesTrend({ buckets, panels, emptyHint = '—' }: MultiSeriesTrendProps): ReactNode {
  const reading = (index: number): Reading => ({
    title: buckets[index]!.label,
    sub: buckets[index]!.sub,
    values: panels.flatMap(({ series }) =>
      series.map(({ label, color, values, format = fmtExact }) => {
        // A bucket for which a series has no value reads as 0, just as scaleTop counts it.
        return { name: label, color, text: format(values[index] ?? 0) };
      }),
    ),
  });
  const label = panels.map(({ caption }) => caption).join(', ');
  // Has to stand before the return for no buckets, since hooks must run in the same order on each
  // render. With a count of 0 the hook doesn't call `reading`, which would fail on a missing
  // bucket.
  const { place, placeProps } = usePlace({ count: buckets.length, label, reading });
  if (buckets.length === 0) return emptyHint && <p className="sac-empty">{emptyHint}</p>;
  return (
    <div className="sac-trend">
      <div className="sac-panels" {...placeProps}>
        {panels.map((panel) => (
          <Panel key={panel.caption} panel={panel} count={buckets.length} />
        ))}
        {place !== null && (
          <span className="sac-column" data-line="true" style={column(place, buckets.length)}>
            <Readout {...reading(place)} />
          </span>
        )}
      </div>
      <div className="sac-ends">
        <span>{buckets[0]!.label}</span>
        {buckets.length > 1 && <span>{buckets.at(-1)!.label}</span>}
      </div>
    </div>
  );
}

/**
 * The drawing is one unit wide for each bucket and as many units high as it has pixels. It may be
 * stretched sideways, so x can be counted in buckets.
 */
function Panel({ panel, count }: { panel: TrendPanel; count: number }): ReactNode {
  const { kind, height, caption, series } = panel;
  const top = scaleTop(panel, count);
  // The first series that has a format lends it to the figure for the whole scale, so the series
  // of a panel should share a unit.
  const format = series.find((one) => one.format)?.format ?? fmtExact;
  return (
    <figure>
      <figcaption>
        {caption} <span>max {format(top)}</span>
        {series.length > 1 &&
          series.map(({ key, label, color }) => (
            <span key={key}>
              <i style={{ background: color }} />
              {label}
            </span>
          ))}
      </figcaption>
      <svg aria-hidden="true" viewBox={`0 0 ${count} ${height}`} preserveAspectRatio="none" style={{ height }}>
        {kind === 'line'
          ? series.map(({ key, color, values, dashed }) => (
              <path
                key={key}
                d={linePath(values, top, height)}
                stroke={color}
                strokeDasharray={dashed ? '4 4' : undefined}
              />
            ))
          : stackedBars(series, top, height)}
      </svg>
    </figure>
  );
}

/** The largest value of a line, or of a whole pile. */
export function scaleTop({ kind, max, series }: TrendPanel, count: number): number {
  if (kind !== 'stacked')
    return topOf(
      series.flatMap(({ values }) => values),
      max,
    );
  // Negative values count as nothing, as they do in stackedBars; otherwise the measured pile would
  // be lower than the drawn one.
  const piles = Array.from({ length: count }, (_, index) =>
    series.reduce((sum, { values }) => sum + Math.max(0, values[index] ?? 0), 0),
  );
  // A given `max` wins even over a higher pile. Without one, piles that are all 0 give a top of 1,
  // so nothing is divided by 0.
  return topOf(piles, max);
}

function stackedBars(series: readonly TrendSeries[], top: number, height: number): ReactNode {
  // How high each bucket is filled so far. The series are gone through in their order, so the
  // first lies at the bottom and each later one starts where the one before it ended.
  const piled: number[] = [];
  return series.map(({ key, color, values }) => (
    <g key={key} fill={color}>
      {values.map((value, index) => {
        // What comes out as NaN becomes 0, or it would spread through `piled` to everything above
        // it.
        const size = (Math.max(0, value) / top) * height || 0;
        const from = piled[index] ?? 0;
        piled[index] = from + size;
        // SVG counts y from the top down. With a top of 7 and a height of 70, a 4 is 40 high at y
        // 30, and a 3 on it is 30 high at y 0.
        return <rect key={index} x={index + 0.12} width={0.76} y={height - from - size} height={size} />;
      })}
    </g>
  ));
}
