// A small line that shows how a figure has moved.

import type { ReactNode } from 'react';

const WIDTH = 100;
const HEIGHT = 28;
/**
 * Kept free above and below, so that the stroke isn't cut off at the highest and lowest value.
 */
const ROOM = 3;

/** A series has a shape when it has two values that differ. */
export function sparkHasShape(series: readonly number[]): boolean {
  return series.some((value) => Number.isFinite(value) && value !== series[0]);
}

export function Sparkline({ series, label }: { series: readonly number[]; label?: string }): ReactNode {
  const values = series.filter(Number.isFinite);
  const [low, high] = [Math.min(...values), Math.max(...values)];
  // The values 10, 20, 15 become "0.0,25.0", "50.0,3.0" and "100.0,14.0": y grows downwards, so
  // the highest value gets the smallest y. Equal values divide by 1 instead of 0 and lie flat at
  // 25; a single value divides by 1 too and stands at x 0.
  const points = values.map((value, place) => {
    const x = (place / Math.max(1, values.length - 1)) * WIDTH;
    const y = HEIGHT - ROOM - ((value - low) / (high - low || 1)) * (HEIGHT - 2 * ROOM);
    return `${x.toFixed(1)},${y.toFixed(1)}`;
  });
  const meaning = label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true };
  return (
    <svg viewBox={`0 0 ${WIDTH} ${HEIGHT}`} width="100%" height="100%" preserveAspectRatio="none" {...meaning}>
      <polyline
        points={points.join(' ')}
        fill="none"
        stroke="currentColor"
        strokeWidth={1.75}
        strokeLinejoin="round"
        vectorEffect="non-scaling-stroke"
      />
    </svg>
  );
}
