// The bar of a row, filled by so many per cent.
import type { ReactNode } from 'react';
import '../../charts/charts.css';
import { CHART_C } from '../../charts/palette.ts';

export interface TrackProps {
  /** From 0 to 100. */
  filled: number;
  color?: string;
  opacity?: number;
  /** In pixels. */
  height?: number;
}

export function Track({ filled, color = CHART_C.ink, opacity = 1, height = 8 }: TrackProps): ReactNode {
  return (
    <span className="sac-track" style={{ height, background: CHART_C.hair }}>
      <i style={{ width: `${filled}%`, background: color, opacity }} />
    </span>
  );
}

/** How much of a bar `value` fills. What is there is seen: it fills at least `least` per cent. */
export function filledOf(value: number, top: number, least = 0): number {
  return value > 0 && top > 0 ? Math.min(100, Math.max(least, (value / top) * 100)) : 0;
}
