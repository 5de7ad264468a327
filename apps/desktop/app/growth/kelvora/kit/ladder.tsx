// How far up a belief has come, and how much an observation weighs.
import type { ReactNode } from 'react';
import { type Observation, SIGNAL_ORDER, type Signal, STRENGTHS } from '#shared/service/growth/kelvora.ts';
import { pipsOf } from '../model/board-items.ts';
import { labelOf, rungOf } from '../model/labels.ts';
import './marks.css';

/** One bar over six stops. */
export function Ladder({ signal, sm }: { signal?: Signal | null; sm?: boolean }): ReactNode {
  // A missing signal stands on rung 1, not 0, so the bar is never empty. Label and width both use
  // this number and can't disagree.
  const rung = rungOf(signal);
  return (
    <span
      className={`kl-light-ladder${sm ? ' kl-light-sm' : ''}`}
      role="img"
      aria-label={`Signal ${labelOf(signal ?? 'UNKNOWN')}, ${rung} of ${SIGNAL_ORDER.length}`}
    >
      <i style={{ width: rung * (sm ? 11 : 18) }} />
    </span>
  );
}

export function Strength({ e }: { e: Pick<Observation, 'strength'> }): ReactNode {
  // The number of pips drawn comes from STRENGTHS, the number lit from here: with 2, the pips at
  // index 0 and 1 are on and the others stay unlit.
  const lit = pipsOf(e.strength);
  return (
    <span className="kl-light-strength" role="img" aria-label={`Strength ${labelOf(e.strength)}`}>
      {STRENGTHS.map((strength, i) => (
        <i key={strength} className={i < lit ? 'kl-light-on' : undefined} />
      ))}
    </span>
  );
}
