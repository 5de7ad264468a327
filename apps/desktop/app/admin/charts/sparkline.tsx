// A small line over the latest samples. A missing one leaves a gap.
import type { ReactNode } from 'react';
import './charts.css';
import { linePath } from './line-path.ts';
import { fmtExact, topOf } from './numbers.ts';
import { CHART_C } from './palette.ts';
import { type Reading, Readout } from './readout.tsx';
import { usePlace } from './use-place.ts';

export interface SparklineProps {
  points: readonly (number | null | undefined)[];
  /** One for each point. */
  labels: readonly string[];
  color?: string;
  /** In pixels; as wide as its place without it. */
  w?: number;
  h?: number;
  valueLabel?: string;
  format?(value: number): string;
}

/** Keeps the line whole at its top and foot. */
const ROOM = 2;

export function Sparkline(props: SparklineProps): ReactNode {
  const { points, labels, color = CHART_C.teal, w, h = 26, valueLabel = '', format = fmtExact } = props;
  const reading = (index: number): Reading => {
    const value = points[index];
    const text = typeof value === 'number' ? `${format(value)} ${valueLabel}`.trim() : 'No sample';
    return { title: labels[index] ?? '', values: [{ text }] };
  };
  const { place, placeProps } = usePlace({ count: points.length, label: valueLabel || 'Trend', reading });
  const top = topOf(points.map((value) => value ?? 0));
  return (
    <div className="sac-spark" style={{ width: w ?? '100%', height: h }} {...placeProps}>
      <svg
        aria-hidden="true"
        viewBox={`0 ${-ROOM} ${Math.max(1, points.length)} ${h}`}
        preserveAspectRatio="none"
      >
        <path d={linePath(points, top, h - 2 * ROOM)} stroke={color} />
      </svg>
      {place !== null && (
        <span className="sac-column" style={column(place, points.length)}>
          <Readout {...reading(place)} />
        </span>
      )}
    </div>
  );
}

/** Where one of `count` places lies across a chart. */
export const column = (place: number, count: number) => ({
  left: `${(place / count) * 100}%`,
  width: `${100 / count}%`,
});
