// What the rules add to a thread: the rules that were said there.
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import { Row } from '../../thread/rows/row.tsx';
import type { TeammateThread, ThreadExtItem } from '../../thread/view-model/thread.ts';
import { saidStore } from '../said/said-store.ts';
import { PlainCard } from './plain-card.tsx';

const SAID = 'rule-said';

export function threadItems({ key }: TeammateThread): ThreadExtItem[] {
  return saidStore
    .get()
    .filter(({ threadKey, state }) => threadKey === key && state !== 'dropped')
    .map(({ id, at }) => ({ type: SAID, key: `rule:${id}`, at, said: id }));
}

export function ThreadItem({ item, live }: { item: ThreadExtItem; live?: number }): ReactNode {
  const said = useStore(saidStore, (items) => items.find(({ id }) => id === item.said));
  if (item.type !== SAID || !said) return null;
  return (
    <Row k={item.key} side="mine" {...(live !== undefined && { live })}>
      <PlainCard item={said} />
    </Row>
  );
}
