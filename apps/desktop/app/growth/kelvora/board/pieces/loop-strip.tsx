// The five stops that a company goes round and round.
import type { ReactNode } from 'react';
import type { Overview } from '#shared/service/growth/kelvora.ts';
import { isAt, type Look, STOPS, type Stop } from '../look.ts';

export interface LoopStripProps {
  /** Undefined while the record is unavailable. */
  overview: Overview | undefined;
  /** Null in the other views. */
  look: Look | null;
  onStop(stop: Stop): void;
}

export function LoopStrip({ overview, look, onStop }: LoopStripProps): ReactNode {
  // Undefined without an overview or without a next action. No stop is then marked as next.
  const kind = overview?.nextAction?.kind;
  const isNext = ({ kinds }: Stop): boolean => kind !== undefined && kinds.includes(kind);
  // Two marks that may fall on different stops: `aria-current` is where the board looks,
  // `data-next` is where the next step belongs. With observations grouped by direction,
  // Investigate is current and Observe is not, while a next action of `run_experiment` marks
  // Experiment. `|| undefined` drops the attribute instead of writing "false".
  return (
    <nav className="kl-light-loop" aria-label="Loop">
      {STOPS.map((stop) => (
        <button
          key={stop.id}
          type="button"
          aria-current={look && isAt(stop, look) ? 'step' : undefined}
          data-next={isNext(stop) || undefined}
          onClick={() => onStop(stop)}
        >
          <b>
            {stop.name}
            {isNext(stop) && <span className="ds-hidden-text"> (next)</span>}
          </b>
          <small>{overview ? stop.count(overview) : '—'}</small>
        </button>
      ))}
    </nav>
  );
}
