import { type ReactNode, useState } from 'react';
import { ThreadRail } from '../../teammate/thread/rail/thread-rail.tsx';
import { receivedAsk } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { threadsOf } from '../../teammate/thread/view-model/threads.ts';
import { KitRow } from '../kit-row.tsx';

export function RailPieces(): ReactNode {
  const [host] = useState(() => scriptedHost({ received: [receivedAsk('plan', 'the floor plan')] }));
  return (
    <KitRow name="Whom one can ask">
      <ScriptedThread host={host}>
        {({ tm }) => (
          <ThreadRail
            threads={threadsOf(tm.state, { now: Date.now(), connections: [] })}
            current="person:ben"
            tm={tm}
            sentName={() => undefined}
            onOpen={() => {}}
            onOpenYou={() => {}}
          />
        )}
      </ScriptedThread>
    </KitRow>
  );
}
