// The service reads a company, and the person waits.
import type { ReactNode } from 'react';
import { useNow } from '../../../core/kit/use-now.ts';
import './first-run.css';

export interface WaitingProps {
  stages: readonly string[];
  /** Which of them is under way. Those before it are done. */
  at: number;
  /** In milliseconds. */
  since: number;
  /** The browser has lost the answer, and the record is watched for it. */
  slow: boolean;
  /** A way out for those who have waited long in vain. */
  escape?: ReactNode;
}

const ESCAPE_S = 90;

export function Waiting({ stages, at, since, slow, escape: wayOut }: WaitingProps): ReactNode {
  const now = useNow();
  const seconds = Math.max(0, Math.round((now - since) / 1000));
  return (
    <div className="kl-light-waiting">
      <ol>
        {stages.map((stage, i) => (
          <li key={stage} data-done={i < at || undefined} aria-current={i === at ? 'step' : undefined}>
            {stage}
          </li>
        ))}
      </ol>
      <p>
        <time>{clockOf(seconds)}</time>
        {' elapsed. '}
        {slow
          ? 'This browser lost the answer; the server did not. Watching the record for it.'
          : 'It reads, then hands it straight back to you to correct.'}
      </p>
      {slow && seconds > ESCAPE_S && wayOut}
    </div>
  );
}

function clockOf(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
