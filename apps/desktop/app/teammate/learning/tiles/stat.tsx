// A tile with one figure: a count, or a share as a ring.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { StatRow } from '../search-view.ts';
import { useProgress } from './eased.ts';
import { Ring } from './ring.tsx';
import { tileNumber } from './tile-number.ts';
import './tiles.css';

interface StatProps {
  row: StatRow;
  /** Its place among the tiles, from 0. */
  place: number;
  label: string;
  line?: string;
  /** Takes a whole line of tiles. */
  spans?: boolean;
}

export function Stat({ row, place, label, line, spans }: StatProps): ReactNode {
  const { locale } = useTranslation();
  const { key, value, percent = false, wrong } = row;
  const progress = useProgress(place, percent);
  return (
    <div
      className="tl-tile"
      data-testid={`tl-stat-${key}`}
      data-wrong={wrong || undefined}
      data-spans={spans || undefined}
    >
      {percent ? (
        <Ring value={value} progress={progress}>
          <span>{label}</span>
        </Ring>
      ) : (
        <>
          <strong>{tileNumber(Math.round(value * progress), locale)}</strong>
          <span>{label}</span>
          {line && <small>{line}</small>}
        </>
      )}
    </div>
  );
}
