// A bar in its track, with a second one inside it: "ready" of all.
import type { ReactNode } from 'react';
import './charts.css';
import { trackPct } from './numbers.ts';
import { CHART_C } from './palette.ts';

export interface TrackBarProps {
  value: number;
  max: number;
  /** A part of the value. */
  secondary?: number | undefined;
  color?: string | undefined;
  /** In pixels. */
  height?: number;
  dim?: boolean;
}

export function TrackBar(props: TrackBarProps): ReactNode {
  const { value, max, secondary, color = CHART_C.teal, height = 9, dim = false } = props;
  const full = dim ? 0.5 : 1;
  const bar = (of: number, opacity: number) => (
    <i style={{ width: `${trackPct(of, max)}%`, background: color, opacity }} />
  );
  return (
    <span className="sac-track" style={{ height, background: CHART_C.hair }}>
      {value > 0 && bar(value, secondary === undefined ? full : 0.38)}
      {secondary !== undefined && secondary > 0 && bar(secondary, full)}
    </span>
  );
}
