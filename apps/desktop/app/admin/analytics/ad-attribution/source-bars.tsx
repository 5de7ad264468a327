// One figure of each source, as bars in the colour of the source.
import type { ReactNode } from 'react';
import type { AdSource } from '#shared/service/admin/analytics/ad-attribution.ts';
import { roundHalfUp } from '../sheet/numbers.ts';
import { Track } from '../sheet/track.tsx';
import '../sheet/sheet.css';
import './ad-attribution.css';

/**
 * Typed over AdSource, so a source added to that type doesn't compile until it has a colour here.
 */
export const HUE: Readonly<Record<AdSource, string>> = {
  google: 'light-dark(#a87412, #e7b765)',
  meta: 'light-dark(#1f5aa8, #8fbdf0)',
  'meta-organic': 'var(--ds-ink-2)',
  microsoft: 'var(--ds-accent)',
  tiktok: 'light-dark(#a02c5a, #f09abb)',
  other: 'light-dark(#6b3fa0, #c3a1ec)',
  unattributed: 'light-dark(#a9aca8, #6d726f)',
};

export interface BarProps {
  label: string;
  /** Null where there is none. */
  value: number | null;
  max: number;
  /**
   * Drawn as given beside the track; nothing ties it to `value`.
   */
  right: ReactNode;
  color: string;
}

export function Bar({ label, value, max, right, color }: BarProps): ReactNode {
  return (
    <li>
      <span title={label}>{label}</span>
      <Track filled={filledOf(value, max)} color={color} />
      <span>{right}</span>
    </li>
  );
}

/** In whole per cents. What was counted is seen, also a 0. */
export function filledOf(value: number | null, max: number): number {
  // With a max of 400, a 1 is 0.25 per cent, rounds to 0 and is lifted to 1. Null, or a max of 0,
  // leaves the track empty, so there is no division by 0.
  return value !== null && max > 0 ? Math.max(1, roundHalfUp((value / max) * 100)) : 0;
}

export const Bars = ({ rows }: { rows: readonly (Omit<BarProps, 'max'> & { key: string })[] }): ReactNode => {
  // The largest value is the full length. The 0 keeps this finite without rows, as Math.max of
  // nothing is -Infinity. A null weighs 0 here, but still reaches Bar as null and so gets no
  // sliver.
  const max = Math.max(0, ...rows.map(({ value }) => value ?? 0));
  return (
    <ul className="sh-bars aa-bars">
      {rows.map(({ key, ...row }) => (
        <Bar key={key} {...row} max={max} />
      ))}
    </ul>
  );
};
