// Two figures of many things against each other: a dot for each.
import type { ReactNode } from 'react';
import './charts.css';
import { fmtExact, topOf, trackPct } from './numbers.ts';
import { CHART_C } from './palette.ts';
import { type Reading, Readout } from './readout.tsx';
import { usePlace } from './use-place.ts';

export interface ScatterPlotProps {
  points: readonly { x: number; y: number; label: string }[];
  xLabel: string;
  yLabel: string;
  color?: string;
  /** In pixels. */
  height?: number;
  formatX?(value: number): string;
  formatY?(value: number): string;
}

export function ScatterPlot(props: ScatterPlotProps): ReactNode {
  const { xLabel, yLabel, color = CHART_C.teal, height = 220, formatX = fmtExact, formatY = fmtExact } = props;
  // The keyboard goes through them from left to right.
  const points = [...props.points].sort((a, b) => a.x - b.x);
  // Both scales start at 0 and end at 1 or at the largest figure, so `nearest` can divide by them.
  // A negative figure is drawn at the edge, where trackPct holds it.
  const [right, top] = [topOf(points.map(({ x }) => x)), topOf(points.map(({ y }) => y))];
  const reading = (index: number): Reading => {
    // The index counts in the sorted copy, as it does in `nearest` and in the drawn dots; in
    // `props.points` it could mean another point.
    const { x, y, label } = points[index]!;
    return {
      title: label,
      values: [
        { name: xLabel, text: formatX(x) },
        { name: yLabel, text: formatY(y) },
      ],
    };
  };
  // Without this, usePlace would cut the width into equal strips, but dots can lie anywhere.
  // Distances are in shares of the width and height, not in pixels.
  const nearest = (across: number, down: number): number => {
    // The pointer is measured from the top and y from the bottom, so y is turned round: with tops
    // of 10 and 80, the point (5, 20) lies 0.5 across and 0.75 down.
    const away = points.map(({ x, y }) => Math.hypot(x / right - across, 1 - y / top - down));
    // Of several dots equally near, the first wins, which is the one furthest left or, at the same
    // x, the one given first.
    return away.indexOf(Math.min(...away));
  };
  const label = `${yLabel} by ${xLabel}`;
  const { place, placeProps } = usePlace({ count: points.length, label, reading, nearest });
  if (points.length === 0) return <p className="sac-empty">—</p>;
  return (
    <div className="sac-trend">
      <span className="sac-top">
        {yLabel}, up to {formatY(top)}
      </span>
      <div className="sac-dots" style={{ height }} {...placeProps}>
        {points.map(({ x, y }, index) => (
          <i
            key={index}
            data-at={index === place || undefined}
            style={{ left: `${trackPct(x, right)}%`, bottom: `${trackPct(y, top)}%`, background: color }}
          >
            {index === place && <Readout {...reading(index)} />}
          </i>
        ))}
      </div>
      <div className="sac-ends">
        <span>{formatX(0)}</span>
        <span>
          {xLabel}, up to {formatX(right)}
        </span>
      </div>
    </div>
  );
}
