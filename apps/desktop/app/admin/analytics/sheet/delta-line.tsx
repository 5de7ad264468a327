// How a figure has changed since the version before, or why nobody can tell yet.
import type { ReactNode } from 'react';
import './sheet.css';

export type Delta =
  | { kind: 'none'; reason: string }
  | {
      kind: 'change';
      /** "+2.4 pts" */
      label: string;
      direction: 'up' | 'down' | 'flat';
      now: string;
      before: string;
    };

const ARROWS = { up: '▲ ', down: '▼ ', flat: '' };

export function DeltaLine({ delta }: { delta: Delta }): ReactNode {
  if (delta.kind === 'none') return <small className="sh-delta">vs previous: {delta.reason}</small>;
  const { label, direction, now, before } = delta;
  return (
    <small className="sh-delta">
      <b data-direction={direction}>
        {ARROWS[direction]}
        {label}
      </b>{' '}
      {now}, was {before}
    </small>
  );
}
