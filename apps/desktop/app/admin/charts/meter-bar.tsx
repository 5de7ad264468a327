// How far something has got on its way to a target.
import type { ReactNode } from 'react';
import './charts.css';
import { fmtExact, trackPct } from './numbers.ts';
import { TrackBar } from './track-bar.tsx';

export interface MeterBarProps {
  label: string;
  value: number;
  max: number;
  target?: number;
  targetLabel?: string;
  /** Follows the value. */
  valueNote?: string;
  /** In pixels. */
  height?: number;
  color?: string;
  format?(value: number): string;
}

/**
 * The target's label is padded from the side that leaves it more room: with the mark at 75% it
 * ends there, with 25% of padding on the right; at 50% or less it starts at the mark.
 */
export function MeterBar(props: MeterBarProps): ReactNode {
  const { label, value, max, target, targetLabel, valueNote = '', height = 9, color } = props;
  // Trimmed because an empty note would leave a space at the end. Screen readers get this same
  // text as the meter's value.
  const text = `${(props.format ?? fmtExact)(value)} ${valueNote}`.trim();
  // Compared with undefined so that a target of 0 still gets its mark. One above `max` is held at
  // 100%.
  const at = target === undefined ? null : trackPct(target, max);
  return (
    <div className="sac-meter">
      <span>{label}</span>
      <b>{text}</b>
      <div
        role="meter"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={Math.max(0, max)}
        aria-valuenow={Math.max(0, Math.min(value, max)) || 0}
        aria-valuetext={text}
      >
        <TrackBar value={value} max={max} height={height} color={color} />
        {at !== null && <i style={{ left: `${at}%` }} />}
      </div>
      {at !== null && targetLabel && (
        <small
          style={at > 50 ? { paddingRight: `${100 - at}%`, textAlign: 'right' } : { paddingLeft: `${at}%` }}
        >
          {targetLabel}
        </small>
      )}
    </div>
  );
}
