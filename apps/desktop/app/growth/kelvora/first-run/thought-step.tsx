// A step for which the service thinks: the button, then what it is at.
import type { ReactNode } from 'react';
import { type Run, stagesOf } from '../board/reasoning.ts';
import { Thinking } from '../kit/thinking.tsx';
import { Primary, StepWords, type StepWordsProps } from './pieces.tsx';

export interface ThoughtStepProps extends StepWordsProps {
  run: Run | null;
  onThink(): void;
  /** What the button says. */
  action: string;
  beside?: ReactNode;
}

export function ThoughtStep({ run, onThink, action, beside, ...words }: ThoughtStepProps): ReactNode {
  const stages = stagesOf(run);
  return (
    <section className="kl-light-step">
      <StepWords {...words} />
      {stages ? (
        <Thinking stages={stages} />
      ) : (
        <p className="kl-light-ways">
          <Primary onClick={onThink}>{action}</Primary>
          {beside}
        </p>
      )}
      <RunNote run={run} />
    </section>
  );
}

/** What went wrong with it, or is about to be found again. */
export function RunNote({ run }: { run: Run | null }): ReactNode {
  if (run?.hasFailed) return <p role="alert">Kelvora did not finish. Nothing was written down. Try again.</p>;
  if (!run?.slow) return null;
  return (
    <p className="kl-light-note" role="status">
      This browser lost the answer; the server did not. Watching the record for it.
    </p>
  );
}
