// A share as a ring, with its figure in the middle.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { tileNumber } from './tile-number.ts';

const RADIUS = 18;
const MIDDLE = 22;
const ROUND = 2 * Math.PI * RADIUS;

interface RingProps {
  /** In percent, as it stands at the end. */
  value: number;
  /** How far it has come up, from 0 to 1. */
  progress: number;
  /** What it was: a still arc behind the ring, and a dot at its end. */
  before?: number | null;
  children: ReactNode;
}

export function Ring({ value, progress, before = null, children }: RingProps): ReactNode {
  const { locale } = useTranslation();
  const arc = (share: number, part: string): ReactNode => (
    <circle
      data-part={part}
      cx={MIDDLE}
      cy={MIDDLE}
      r={RADIUS}
      strokeDasharray={ROUND}
      strokeDashoffset={ROUND * (1 - share)}
    />
  );
  const end = ((before ?? 0) / 100) * 2 * Math.PI;
  return (
    <div className="tl-ring">
      <svg viewBox="0 0 44 44" aria-hidden="true">
        {arc(1, 'track')}
        {before !== null && arc(before / 100, 'before')}
        {progress > 0 && arc((value / 100) * progress, 'now')}
        {before !== null && (
          <circle
            data-part="dot"
            cx={MIDDLE + RADIUS * Math.cos(end)}
            cy={MIDDLE + RADIUS * Math.sin(end)}
            r={3.4}
          />
        )}
      </svg>
      <div className="tl-ring-words">
        <strong>{tileNumber(Math.round(value * progress), locale)}%</strong>
        {children}
      </div>
    </div>
  );
}
