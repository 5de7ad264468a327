// How far a belief moves on the ladder.
import type { ReactNode } from 'react';
import { SIGNAL_ORDER, type Signal } from '#shared/service/growth/kelvora.ts';
import { labelOf, rungOf } from '../model/labels.ts';
import './first-run.css';

/**
 * Rungs count from 1, the index of the map from 0, hence the i + 1. From Weak (2) to Moderate (4),
 * rungs 1 to 4 are filled, 4 is lit and 2 is marked as the former one.
 */
export function Rungs({ from, to }: { from?: Signal; to: Signal }): ReactNode {
  const now = rungOf(to);
  // Null if there was no signal before or it stands on the same rung, so one rung is never both.
  const was = from && rungOf(from) !== now ? rungOf(from) : null;
  const name = `${from ? `${labelOf(from)} to ` : ''}${labelOf(to)}, rung ${now} of ${SIGNAL_ORDER.length}`;
  const labelAt = (rung: number): string | null => {
    if (rung === was) return labelOf(from);
    if (rung === now) return labelOf(to);
    return rung === SIGNAL_ORDER.length ? 'Kelvora' : null;
  };
  return (
    <div className="kl-light-rungs" role="img" aria-label={name}>
      {SIGNAL_ORDER.map((signal, i) => (
        <span
          key={signal}
          data-filled={i < now || undefined}
          data-lit={i + 1 === now || undefined}
          data-was={i + 1 === was || undefined}
        >
          <i />
          <small>{labelAt(i + 1)}</small>
        </span>
      ))}
    </div>
  );
}
