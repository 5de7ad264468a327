// How often one thing has happened, or that nobody can tell.
import type { ReactNode } from 'react';
import { fmt } from '../../charts/numbers.ts';
import { Tile } from '../sheet/figures.tsx';
import './responses-ladder.css';

export interface EventTileProps {
  label: string;
  value: number;
  sub: string;
  /** Null when it has never been told. */
  since?: string | null | undefined;
  accent?: string;
}

export function EventTile({ label, value, sub, since, accent }: EventTileProps): ReactNode {
  const isMeasured = since !== null;
  const known = isMeasured ? sub : 'this signal has never fired';
  return (
    <Tile
      label={label}
      value={isMeasured ? fmt(value) : <em className="rl-unmeasured">not measured yet</em>}
      sub={since ? `${known} · since ${since.slice(0, 10)}` : known}
      accent={isMeasured ? accent : 'var(--ds-ink-3)'}
    />
  );
}
