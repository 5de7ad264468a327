// A ring that closes while the models for this computer are fetched, and holds a tick at the end.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';

interface RingProps {
  /** From 0 to 100. */
  pct: number;
  done?: boolean;
  /** How long it has taken so far. */
  clock?: string;
  clockLabel?: string;
}

const RADIUS = 40;
const AROUND = 2 * Math.PI * RADIUS;

export function Ring({ pct, done = false, clock, clockLabel }: RingProps): ReactNode {
  const filled = Math.min(100, Math.max(0, pct)) / 100;
  const circle = { cx: 44, cy: 44, r: RADIUS, fill: 'none', strokeWidth: 6 };
  return (
    <div className="ps-ring" data-done={done || undefined}>
      <svg width={88} height={88} viewBox="0 0 88 88" aria-hidden="true">
        <circle {...circle} className="ps-ring-track" />
        <circle
          {...circle}
          className="ps-ring-arc"
          strokeLinecap="round"
          strokeDasharray={AROUND}
          strokeDashoffset={AROUND * (1 - (done ? 1 : filled))}
        />
      </svg>
      <div className="ps-ring-words">
        {done ? (
          <Check size={34} strokeWidth={2.4} aria-hidden="true" />
        ) : (
          <>
            <strong>{Math.floor(filled * 100)}%</strong>
            {clock && (
              <span role="timer" aria-live="off" aria-label={clockLabel} title={clockLabel}>
                {clock}
              </span>
            )}
          </>
        )}
      </div>
    </div>
  );
}
