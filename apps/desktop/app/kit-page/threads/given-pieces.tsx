import { type ReactNode, useState } from 'react';
import { ThreadRow } from '../../teammate/thread/rows/thread-row.tsx';
import { ago, receivedAsk } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { itemsOf } from '../../teammate/thread/view-model/items.ts';
import { KitRow } from '../kit-row.tsx';

const decidedAt = ago(1);
const ASKS = [
  receivedAsk('sent', 'the signed lease', { target: { status: 'SENT', decidedAt } }),
  receivedAsk('rule', 'the invoice of May', { target: { status: 'SENT', auto: true, decidedAt } }),
  receivedAsk('not', 'the tax return', { target: { status: 'DECLINED', decidedAt } }),
];

export function GivenPieces(): ReactNode {
  const [host] = useState(() => scriptedHost({ received: ASKS }));
  return (
    <KitRow name="What was asked of one, and went or didn’t">
      <ScriptedThread
        host={host}
        env={{ sentNote: (id) => (id === 'sent-target' ? { title: 'Lease.pdf' } : null) }}
      >
        {(env) =>
          itemsOf(env.th, { now: Date.now() }).map((item) => <ThreadRow key={item.key} item={item} env={env} />)
        }
      </ScriptedThread>
    </KitRow>
  );
}
