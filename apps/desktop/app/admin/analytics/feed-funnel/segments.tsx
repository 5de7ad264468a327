// What visitors have in common.
import type { ReactNode } from 'react';
import { fmtInt } from '../sheet/numbers.ts';
import { pct } from '../sheet/rates.ts';
import './feed-funnel.css';

const MOST = 5;

export function MiniSeg(props: {
  title: string;
  rows: readonly { key: string; sessions: number }[];
}): ReactNode {
  // Rows are shown in the order given, so the caller has to put the largest first.
  const { title, rows } = props;
  // Summed before the cut to MOST: shares are of all rows, and those shown may add up to less than
  // 100%.
  const total = rows.reduce((sum, { sessions }) => sum + sessions, 0);
  if (total === 0) return null;
  return (
    <div className="ff-segment">
      <h3>{title}</h3>
      <ul>
        {rows.slice(0, MOST).map(({ key, sessions }) => (
          <li key={key}>
            <span>{key}</span>
            <span>
              {fmtInt(sessions)} ({pct(sessions / total)})
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}
