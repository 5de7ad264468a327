// What moved: one belief after the other, with the argument for it. Nothing moves before the person has agreed.
import type { ReactNode } from 'react';
import type { BeliefMove } from '../../model/belief-moves.ts';
import { Argument } from '../../records/argument.tsx';
import { UnreadMoves } from '../../records/unread-moves.tsx';
import { Primary, StepWords } from '../pieces.tsx';
import { Rungs } from '../rungs.tsx';

export interface MovedProps {
  moves: readonly BeliefMove[];
  /** So many beliefs couldn't be read. */
  unread: number;
  busy: boolean;
  onConfirm(move: BeliefMove): void;
  onAgain(): void;
}

export function Moved({ moves, unread, busy, onConfirm, onAgain }: MovedProps): ReactNode {
  const open = moves.filter(({ confirmedAt }) => !confirmedAt);
  const [move] = open;
  // The moves are read belief by belief, a moment after the record.
  if (!move)
    return (
      <section className="kl-light-step" aria-busy={unread === 0}>
        {unread > 0 && <UnreadMoves count={unread} onAgain={onAgain} />}
      </section>
    );
  const isUp = move.suggestedConfidence >= move.confidenceBefore;
  return (
    <section className="kl-light-step" key={move.id}>
      <StepWords
        eyebrow={open.length > 1 ? `WHAT MOVED · ${open.length} LEFT` : 'WHAT MOVED'}
        title={move.statement}
      >
        {move.statusBefore === move.suggestedStatus
          ? `It stays where it is. You can be ${isUp ? 'surer' : 'less sure'} of it.`
          : 'Move it on the ladder, if the argument convinces you.'}
      </StepWords>
      <Rungs from={move.statusBefore} to={move.suggestedStatus} />
      <div className="kl-light-argument">
        <Argument text={move.rationale} />
      </div>
      <Primary disabled={busy} onClick={() => onConfirm(move)}>
        Confirm the move
      </Primary>
    </section>
  );
}
