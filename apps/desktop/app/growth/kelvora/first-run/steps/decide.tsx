// The last step: what the person does differently from now on.
import type { ReactNode } from 'react';
import type { BeliefMove } from '../../model/belief-moves.ts';
import { counted } from '../../words/counted.ts';
import { Primary, StepWords } from '../pieces.tsx';

export interface DecideProps {
  beliefs: readonly BeliefMove[];
  busy: boolean;
  onDecide(): void;
}

/**
 * Shows how many beliefs moved and leaves the recording to onDecide. The button takes only the
 * first of several quick presses, and none while busy.
 */
export function Decide({ beliefs, busy, onDecide }: DecideProps): ReactNode {
  // Counts by the person's agreement alone: a move that isn't confirmed is left out, while a
  // confirmed one counts even if its belief stayed on the same rung.
  const moved = beliefs.filter(({ confirmedAt }) => confirmedAt).length;
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="THE LAST STEP" title="What are you doing differently?">
        {counted(moved, 'belief')} moved on the strength of what you observed.
        <em> Evidence that changes nothing you do was not worth gathering.</em>
      </StepWords>
      <Primary disabled={busy} onClick={onDecide}>
        Record the decision
      </Primary>
      <p className="kl-light-note">
        It goes on the record beside the question and the evidence, so in three months you can read back why you
        did this.
      </p>
    </section>
  );
}
