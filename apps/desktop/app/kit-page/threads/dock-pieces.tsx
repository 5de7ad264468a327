import { type ReactNode, useState } from 'react';
import type { OfferOpenState } from '#shared/teammate/records/offers.ts';
import { Dock } from '../../teammate/thread/docks/dock.tsx';
import { candidate, opened, receivedAsk } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { dockShape } from '../../teammate/thread/view-model/dock.ts';
import { KitRow } from '../kit-row.tsx';

const ASK = receivedAsk('lease', 'the signed lease');
const TARGET = ASK.target.id;

const OFFERS: Record<string, OfferOpenState> = {
  'One file': opened(ASK, [candidate('a', 'Lease 2024.pdf')]),
  'Several files': opened(ASK, [candidate('a', 'Lease 2024.pdf'), candidate('b', 'Lease 2023.pdf')]),
  'For another device': { state: 'other-device' },
};

export function DockPieces(): ReactNode {
  return Object.entries(OFFERS).map(([name, offer]) => <OneDock key={name} name={name} offer={offer} />);
}

function OneDock({ name, offer }: { name: string; offer: OfferOpenState }): ReactNode {
  const [host] = useState(() => scriptedHost({ received: [ASK], offers: { [TARGET]: offer } }));
  return (
    <KitRow name={name}>
      <ScriptedThread host={host}>
        {(env) => {
          const slot = env.tm.state.offers[TARGET];
          const shape = slot && dockShape(slot, { noAgent: false, canAnswerHere: true, ask: ASK });
          return (
            shape &&
            shape !== 'loading' && (
              <Dock shape={shape} r={ASK} env={env} isNew={false} keyBlocked={false} onFold={() => {}} />
            )
          );
        }}
      </ScriptedThread>
    </KitRow>
  );
}
