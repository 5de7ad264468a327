import { type ReactNode, useState } from 'react';
import { ThreadRow } from '../../teammate/thread/rows/thread-row.tsx';
import { sentAsk, sentTarget, target } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { itemsOf } from '../../teammate/thread/view-model/items.ts';
import { KitRow } from '../kit-row.tsx';

/** Each with what it shows. */
const ASKS = {
  'An ask on its way': sentAsk('way', 'the floor plan of the studio'),
  'A file that came': sentAsk('came', 'the signed lease', { status: 'DONE', targets: [sentTarget('came')] }),
  'Nothing came': sentAsk('none', 'the tax return', {
    status: 'DECLINED',
    targets: [target('none', { status: 'declined' })],
  }),
};

export function RowPieces(): ReactNode {
  return Object.entries(ASKS).map(([name, ask]) => <AskedRows key={name} name={name} ask={ask} />);
}

function AskedRows({ name, ask }: { name: string; ask: ReturnType<typeof sentAsk> }): ReactNode {
  const [host] = useState(() => scriptedHost({ sent: [ask] }));
  return (
    <KitRow name={name}>
      <ScriptedThread host={host}>
        {(env) =>
          itemsOf(env.th, { now: Date.now() }).map((item) => <ThreadRow key={item.key} item={item} env={env} />)
        }
      </ScriptedThread>
    </KitRow>
  );
}
