// Where a belief stands on the ladder, and behind it why.
import type { ReactNode } from 'react';
import { SIGNAL_ORDER, type Signal } from '#shared/service/growth/kelvora.ts';
import { labelOf, rungOf } from '../../model/labels.ts';
import { Ladder } from '../ladder.tsx';
import '../rows.css';

/**
 * Shows the signal as a word, a small ladder and a count, and below them the note once the row is
 * open. The note decides whether it can open: null or an empty text disables the button, drops
 * aria-expanded and hides the arrow, whatever open says.
 */
export interface SignalRowProps {
  signal?: Signal | null;
  note?: string | null;
  open: boolean;
  onToggle(): void;
}

export function SignalRow({ signal, note, open, onToggle }: SignalRowProps): ReactNode {
  return (
    <div className="kl-light-signal">
      <button type="button" disabled={!note} aria-expanded={note ? open : undefined} onClick={onToggle}>
        <b>{labelOf(signal ?? 'UNKNOWN')}</b>
        <span aria-hidden="true">
          <Ladder signal={signal} sm />
        </span>
        <span>
          {rungOf(signal)} of {SIGNAL_ORDER.length}
        </span>
        {note && <i aria-hidden="true">▾</i>}
      </button>
      {note && open && <p>{note}</p>}
    </div>
  );
}
