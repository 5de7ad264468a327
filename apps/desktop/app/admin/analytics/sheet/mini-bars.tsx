// A short list of counts, each with its share of them all.
import type { ReactNode } from 'react';
import { fmtInt } from './numbers.ts';
import { pct } from './rates.ts';
import './sheet.css';
import { filledOf, Track } from './track.tsx';

export interface BarRow {
  key: string;
  label: string;
  n: number;
  /** Follows the share. */
  extra?: string;
}

export interface MiniBarsProps {
  rows: readonly BarRow[];
  color?: string;
  empty?: string;
}

export function MiniBars({ rows, color, empty = 'Nothing in this range.' }: MiniBarsProps): ReactNode {
  // Bars are measured against the largest count, shares against the total: with 30 and 10 both
  // bars compare to 30, while the shares are 0.75 and 0.25. Starting at 1 keeps the base above 0.
  const most = rows.reduce((top, { n }) => Math.max(top, n), 1);
  const total = rows.reduce((sum, { n }) => sum + n, 0);
  // Covers an empty list as well as rows that are all 0; returning here keeps n / total from being
  // 0 / 0.
  if (total === 0) return <p className="sh-empty">{empty}</p>;
  return (
    <ul className="sh-bars">
      {rows.map(({ key, label, n, extra }) => (
        <li key={key}>
          <span title={label}>{label}</span>
          <Track filled={filledOf(n, most, 2)} color={color} />
          <span>
            <b>{fmtInt(n)}</b> {pct(n / total)}
            {extra && ` · ${extra}`}
          </span>
        </li>
      ))}
    </ul>
  );
}
