import { type ReactNode, useState } from 'react';
import { TeammateThreadScreen } from '../../teammate/thread/screen/teammate-thread-screen.tsx';
import { candidate, opened, receivedAsk, sentAsk, sentTarget } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { KitRow } from '../kit-row.tsx';

export function ScreenPieces(): ReactNode {
  const [host] = useState(() => {
    const ask = receivedAsk('plan', 'the floor plan of the studio');
    return scriptedHost({
      sent: [
        sentAsk('lease', 'the signed lease from 2024', { status: 'DONE', targets: [sentTarget('lease')] }),
      ],
      received: [ask],
      offers: {
        'plan-target': opened(ask, [candidate('a', 'Floor plan.pdf'), candidate('b', 'Floor plan, old.pdf')]),
      },
    });
  });
  return (
    <KitRow name="The screen, with a request that waits">
      <div className="kit-screen">
        <TeammateThreadScreen host={host} onClose={() => {}} />
      </div>
    </KitRow>
  );
}
