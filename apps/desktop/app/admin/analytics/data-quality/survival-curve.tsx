// How much of what was made is left, some time later. The longer spans don't crowd out the short ones: they stand side by side.
import type { ReactNode } from 'react';
import type { EditSurvival } from '#shared/service/admin/analytics/data-quality.ts';
import { fixed } from '../sheet/numbers.ts';
import { VIOLET } from './pieces.tsx';
import { useFillWidth } from './use-fill-width.ts';

/**
 * Height and margins in pixels. The margins above and below leave room for the percentages and the
 * spans, the one at the side for text centred on the outermost points.
 */
const HEIGHT = 132;
const TOP = 22;
const BOTTOM = 22;
const SIDE = 24;

type Point = EditSurvival['survivalByWindow'][number];

export function SurvivalCurve({ points }: { points: readonly Point[] }): ReactNode {
  const [container, width] = useFillWidth();
  const spans = Math.max(1, points.length - 1);
  // Points are spaced by their index, not by their hours: at a width of 640, three stand at 24,
  // 320 and 616. A single one goes to the middle. Between the margins 88 pixels are left, so a
  // ratio of 1 is at 22, 0.5 at 66, and 0 at 110, right on the base line.
  const places = points.map(({ ratio, afterHours }, index) => ({
    x: points.length === 1 ? width / 2 : SIDE + ((width - 2 * SIDE) * index) / spans,
    y: TOP + (HEIGHT - TOP - BOTTOM) * (1 - ratio),
    text: `${fixed(ratio * 100, 1)}%`,
    span: spanText(afterHours),
  }));
  const label = places.map(({ text, span }) => `${text} after ${span}`).join(', ');
  return (
    <div ref={container} className="dq-curve">
      <svg role="img" aria-label={label} width={width} height={HEIGHT}>
        <line x1={0} x2={width} y1={HEIGHT - BOTTOM} y2={HEIGHT - BOTTOM} />
        <polyline points={places.map(({ x, y }) => `${x},${y}`).join(' ')} stroke={VIOLET} />
        {places.map(({ x, y, text, span }) => (
          <g key={span}>
            <circle cx={x} cy={y} r={4} fill={VIOLET} />
            <text x={x} y={y - 10}>
              {text}
            </text>
            <text x={x} y={HEIGHT - 6}>
              {span}
            </text>
          </g>
        ))}
      </svg>
    </div>
  );
}

/**
 * Whole days from 24 hours on: 24 is "1d", 168 is "7d". The text is also the key of a point, so
 * the windows need to differ in it.
 */
const spanText = (hours: number): string => (hours < 24 ? `${hours}h` : `${Math.round(hours / 24)}d`);
