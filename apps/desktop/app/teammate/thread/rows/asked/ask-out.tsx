// What the person asked for, in their own words.
import type { ReactNode } from 'react';
import type { AskOutItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';

export function AskOut({ item: { key, ask }, env, live }: RowProps<AskOutItem>): ReactNode {
  return (
    <Row k={key} side="mine" live={live}>
      <p className="tt-bubble" dir="auto">
        {ask.text || <i>{env.t('teammate.thread.wordsRemoved')}</i>}
      </p>
    </Row>
  );
}
