// The panel as the teammate's screen has it: with the keys and addresses that open it, and its door.
import type { ReactNode } from 'react';
import { OPEN_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { SummonEntry } from '../panel/entries.tsx';
import { HomePage } from './home-page.tsx';
import { InWindowSummon } from './in-window-summon.tsx';
import { useInWindowSummon } from './use-in-window-summon.ts';

export function SummonLayer({ host }: { host: TeammateHost }): ReactNode {
  const { open, setOpen, seed } = useInWindowSummon();
  return (
    <>
      <HomePage host={host} />
      <InWindowSummon
        host={host}
        open={open}
        seed={seed}
        onClose={() => setOpen(false)}
        onOpenAsk={openAskInThread}
      />
    </>
  );
}

export function SummonDoor(): ReactNode {
  return <SummonEntry onOpen={() => sendWindowEvent(OPEN_EVENT)} />;
}
