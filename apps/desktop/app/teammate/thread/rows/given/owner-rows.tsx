// What somebody asked of the person, and what became of it.
import type { ReactNode } from 'react';
import type { OwnerItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';

/**
 * Three simple rows for an ask and its outcome: the words on the other side, then what was sent or
 * a quiet line that nothing was, on the person's own side. Each reads its item and env alone and
 * keeps no state.
 */
export function AskIn({ item: { key, r }, env, live }: RowProps<OwnerItem>): ReactNode {
  return (
    <Row k={key} side="theirs" live={live}>
      <p className="tt-bubble" dir="auto">
        {r.text || <i>{env.t('teammate.thread.wordsRemoved')}</i>}
      </p>
    </Row>
  );
}

export function Sent({ item: { key, r }, env, live }: RowProps<OwnerItem>): ReactNode {
  // Without a note both are undefined, and the card falls back from title to number to the general
  // word for something sent.
  const { title, number } = env.sentNote(r.target.id) ?? {};
  return (
    <Row k={key} side="mine" live={live} testId="teammate-sent">
      <div className="tt-card">
        <span>
          <strong>
            <bdi>{title ?? number ?? env.t('teammate.thread.rail.sent')}</bdi>
          </strong>
        </span>
      </div>
    </Row>
  );
}

export function Declined({ item: { key }, env, live }: RowProps<OwnerItem>): ReactNode {
  return (
    <Row k={key} side="mine" live={live}>
      <p className="tt-quiet">{env.t('teammate.thread.youDidntSend')}</p>
    </Row>
  );
}
