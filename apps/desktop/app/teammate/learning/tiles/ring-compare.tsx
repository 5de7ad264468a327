// A share beside what it would be otherwise.
import type { ReactNode } from 'react';
import { delayOf, useEased } from './eased.ts';
import { Ring } from './ring.tsx';
import './tiles.css';

interface RingCompareProps {
  /** In percent. */
  now: number;
  before: number | null;
  /** Its place among the tiles, from 0. */
  place: number;
  label: string;
  line?: string;
}

/** The counts beside it come first. */
const LATER_MS = 120;
const RISE_MS = 1100;

export function RingCompare({ now, before, place, label, line }: RingCompareProps): ReactNode {
  const progress = useEased(delayOf(place) + LATER_MS, RISE_MS);
  return (
    <div className="tl-tile" data-testid="tl-sl-ring">
      <Ring value={now} progress={progress} before={before}>
        <span>{label}</span>
        {line && <small>{line}</small>}
      </Ring>
    </div>
  );
}
