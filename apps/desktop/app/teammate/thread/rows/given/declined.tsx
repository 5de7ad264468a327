// The person has sent nothing for an ask.
import type { ReactNode } from 'react';
import type { OwnerItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';

/** Why the computer hadn't sent it by itself, as its texts name it. */
const HELD: Readonly<Record<string, string>> = {
  legacy: 'legacy',
  'admin-off': 'adminOff',
  unread: 'unread',
  sensitive: 'sensitive',
  'close-call': 'closeCall',
  unsure: 'unsure',
  reading: 'reading',
};

export function DeclinedOut({ item: { key, r }, env, live }: RowProps<OwnerItem>): ReactNode {
  const { t, tm } = env;
  const { id } = r.target;
  const slot = tm.state.offers[id];
  // "first-contact" says something of the asker's device, and nothing of this answer.
  const held = slot?.state === 'opened' ? slot.offer.held : undefined;
  const why = held && Object.hasOwn(HELD, held) ? HELD[held]! : null;
  return (
    <QuietMine
      live={live}
      k={key}
      title={t('teammate.thread.youDidntSend')}
      sub={why && t(`teammate.held.${why}${r.scope === 'self' ? 'Self' : ''}`)}
      testId="teammate-declined"
      target={id}
    />
  );
}

/** It was taken back, or its time is over. */
export function AskOver({ item: { key, r }, env, live }: RowProps<OwnerItem>): ReactNode {
  return (
    <Row k={key} side="theirs" live={live} testId="teammate-over" data={{ 'data-target': r.target.id }}>
      <span className="tt-no-sender" />
      <p className="tt-quiet">{env.t('teammate.thread.over')}</p>
    </Row>
  );
}

export interface QuietMineProps {
  live?: number;
  k: string;
  title: string;
  sub?: string | null;
  testId: string;
  target: string;
}

export function QuietMine({ live, k, title, sub, testId, target }: QuietMineProps): ReactNode {
  return (
    <Row
      k={k}
      side="mine"
      live={live}
      testId={testId}
      data={{ 'data-state': 'declined', 'data-target': target }}
    >
      <div className="tw-quiet">
        <p>{title}</p>
        {sub && <p>{sub}</p>}
      </div>
    </Row>
  );
}
