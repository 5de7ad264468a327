// How a figure has gone from one span of time to the next: a bar for each, the newest last.
import type { ReactNode } from 'react';
import './charts.css';
import { fmtExact, topOf, trackPct } from './numbers.ts';
import { CHART_C } from './palette.ts';
import { type Reading, Readout } from './readout.tsx';
import { usePlace } from './use-place.ts';

export interface TrendPoint {
  label: string;
  /** A longer label, for whoever looks closely. */
  sub?: string;
  value: number;
}

export interface BarTrendProps {
  points: readonly TrendPoint[];
  color?: string;
  /** In pixels. */
  height?: number;
  /**
   * Follows each value in the readout and also names the chart; without it the name is "Trend".
   */
  valueLabel?: string;
  emptyHint?: string;
  axisLabels?: 'ends' | 'none';
  /** The newest stay. */
  maxBars?: number;
  format?(value: number): string;
}

export function BarTrend(props: BarTrendProps): ReactNode {
  const { points, color = CHART_C.teal, height = 120, valueLabel = '', emptyHint = '—' } = props;
  const { axisLabels = 'ends', maxBars = points.length, format = fmtExact } = props;
  // The floor of 0 matters when there are fewer points than `maxBars`: with 4 points and 6 bars, a
  // start of −2 would keep only the last two.
  const shown = points.slice(Math.max(0, points.length - maxBars));
  // Used for the place that usePlace handles and for the visible Readout, so both give the same
  // text. The index counts within `shown`, not `points`.
  const reading = (index: number): Reading => {
    const { label, sub, value } = shown[index]!;
    return { title: label, sub, values: [{ text: `${format(value)} ${valueLabel}`.trim() }] };
  };
  // Called before the return for an empty list, since React needs the same hooks on each render.
  const { place, placeProps } = usePlace({ count: shown.length, label: valueLabel || 'Trend', reading });
  if (shown.length === 0) return emptyHint && <p className="sac-empty">{emptyHint}</p>;
  // Taken from the shown bars alone, so a high value that was cut off doesn't flatten the rest.
  const top = topOf(shown.map(({ value }) => value));
  const hasAxis = axisLabels !== 'none';
  return (
    <div className="sac-trend">
      {hasAxis && <span className="sac-top">{format(top)}</span>}
      <div className="sac-bars" style={{ height }} {...placeProps}>
        {shown.map(({ value }, index) => (
          <span key={index} data-at={index === place || undefined}>
            <i style={{ height: `${trackPct(value, top)}%`, background: color }} />
            {index === place && <Readout {...reading(index)} />}
          </span>
        ))}
      </div>
      {hasAxis && (
        <div className="sac-ends">
          <span>{shown[0]!.label}</span>
          {shown.length > 1 && <span>{shown.at(-1)!.label}</span>}
        </div>
      )}
    </div>
  );
}
