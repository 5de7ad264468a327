// Parts of a whole side by side in one bar, and below it what each of them is.
import type { ReactNode } from 'react';
import { fmtInt } from './numbers.ts';
import { pct } from './rates.ts';
import './sheet.css';

export interface SharePart {
  key: string;
  label: string;
  value: number;
  color: string;
}

export interface ShareBarProps {
  /** What they are parts of, for screen readers. */
  label: string;
  /** Those without a value are left out. */
  parts: readonly SharePart[];
  empty?: string;
}

export function ShareBar({ label, parts, empty = 'Nothing in this range.' }: ShareBarProps): ReactNode {
  const shown = parts.filter(({ value }) => value > 0);
  const total = shown.reduce((sum, { value }) => sum + value, 0);
  if (total === 0) return <p className="sh-empty">{empty}</p>;
  return (
    <div className="sh-share">
      <div aria-hidden="true">
        {shown.map(({ key, value, color }) => (
          <i key={key} style={{ flexGrow: value, background: color }} />
        ))}
      </div>
      <ul aria-label={label}>
        {shown.map((part) => (
          <li key={part.key}>
            <i aria-hidden="true" style={{ background: part.color }} />
            {part.label} <b>{fmtInt(part.value)}</b> {pct(part.value / total)}
          </li>
        ))}
      </ul>
    </div>
  );
}
