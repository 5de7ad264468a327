import type { ReactNode } from 'react';

/** Below the buttons of a card: why nothing came of a press. */
export function AnswerFailed({ failure }: { failure: string | null }): ReactNode {
  return (
    failure && (
      <p className="ru-failed" role="alert">
        {failure}
      </p>
    )
  );
}
