// What there is most of: each with its figure, and a bar for its share.
import type { ReactNode } from 'react';
import { useArrival } from '../movement/arrival.ts';
import { Meter } from './figures.tsx';
import './ranked-list.css';

/**
 * `key` must differ from row to row, as React tells the rows apart by it. `figure` is drawn as
 * given and `share` only sets the bar; neither is worked out from the other.
 */
export interface RankedItem {
  key: string;
  label: string;
  sub?: string;
  figure: ReactNode;
  /** From 0 to 1. */
  share: number;
}

export function RankedList({ items }: { items: readonly RankedItem[] }): ReactNode {
  // The name changes when a list goes from empty to filled, not when filled rows change.
  const list = useArrival<HTMLOListElement>(items.length > 0 ? 'ranked' : null, { baseMs: 60 });
  return (
    <ol className="ds-ranked" ref={list}>
      {items.map(({ key, label, sub, figure, share }) => (
        <li key={key} data-ds-item="" title={[label, sub].filter(Boolean).join(' · ')}>
          <span className="ds-ranked-label" dir="auto">
            {label}
            {sub && <small>{sub}</small>}
          </span>
          <span className="ds-num">{figure}</span>
          <Meter share={share} />
        </li>
      ))}
    </ol>
  );
}
