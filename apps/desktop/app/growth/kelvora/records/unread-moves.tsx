// Where a person is to agree to a move, and what it is about couldn't be read.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { counted } from '../words/counted.ts';

export interface UnreadMovesProps {
  /** So many beliefs. */
  count: number;
  onAgain(): void;
}

export function UnreadMoves({ count, onAgain }: UnreadMovesProps): ReactNode {
  return (
    <EmptyNote role="alert" action={<Button onClick={onAgain}>Try again</Button>}>
      {counted(count, 'belief')} could not be read, so what moved is still missing.
    </EmptyNote>
  );
}
