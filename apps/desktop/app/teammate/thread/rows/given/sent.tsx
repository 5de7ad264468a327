// The row of what went, or is about to go, in answer to an ask.
import type { ReactNode } from 'react';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { relativeTime } from '#shared/teammate/words/relative-time.ts';
import { receiverName } from '../../docks/choose/receiver.ts';
import { LaterLine } from '../../sending/later-line.tsx';
import { TransferLine } from '../../transfers/transfer-lines.tsx';
import type { OwnerItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';
import { SentCard } from './sent-card.tsx';

/**
 * Draws one answer in one of three states: sent, waiting for its time, or sending. The status and
 * schedule pick the state, which decides the words, the card's look and whether LaterLine stands
 * below. A running transfer takes the place of the size and time line until the status is SENT.
 */
export function Sent({ item: { key, r }, env, live }: RowProps<OwnerItem>): ReactNode {
  const { t, locale } = env;
  const { id, status, decidedAt, transfer, scheduled } = r.target;
  const note = env.sentNote(id);
  const rec = env.sentRecord(id);
  const { title, number } = note ?? {};
  const hasGone = status === 'SENT';
  // A schedule counts only until the file has gone; a SENT target that still carries one is shown
  // as sent.
  const isLater = !hasGone && scheduled !== undefined;
  const name = receiverName(r, env);
  // Empty for a missing or zero size, for a record with more set, and for a value; the filter
  // below then drops it along with its dot.
  const size = rec?.sizeBytes && !rec.more && !number ? formatBytes(rec.sizeBytes, locale) : '';
  const told = hasGone
    ? t('teammate.thread.sentWhen', {
        // This locale is the function's own parameter and hides the outer one, so the time follows
        // whichever locale it is called with.
        when: (locale: string) => relativeTime(decidedAt ?? '', Date.now(), locale),
      })
    : t(isLater ? 'teammate.thread.waitsForTime' : 'teammate.thread.isSending');
  return (
    <Row k={key} side="mine" live={live} testId="teammate-sent">
      <div className="tw-gave">
        <SentCard
          env={env}
          rec={rec}
          number={number}
          known={Boolean(title ?? number)}
          title={
            number
              ? t('teammate.thread.youSentValue', { value: number })
              : (title ?? t('teammate.thread.rail.sent'))
          }
          targetId={id}
          state={hasGone ? 'sent' : isLater ? 'later' : 'sending'}
          wait={!hasGone}
        >
          {transfer && !hasGone ? (
            <TransferLine env={env} transfer={transfer} />
          ) : (
            [size, told].filter(Boolean).join(' · ')
          )}
        </SentCard>
        {isLater && <LaterLine {...env} ask={r} name={name} />}
      </div>
    </Row>
  );
}
