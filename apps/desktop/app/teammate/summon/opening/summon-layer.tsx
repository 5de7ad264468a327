// The panel as the teammate's screen has it: with the keys and addresses that open it, and its door.
import { type ReactNode, useEffect } from 'react';
import { useStore } from '../../../core/store.ts';
import { OPEN_EVENT, sendWindowEvent, TEAMMATE_INVITE_EVENT } from '../../../core/window-events.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { mayInvite } from '../../onboarding/invites/may-invite.ts';
import { sayWithoutAsking } from '../../rules/said/say-without-asking.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { useNarrow } from '../../thread/screen/use-narrow.ts';
import { SummonEntry } from '../panel/entries.tsx';
import { HomePage, homePage } from './home-page.tsx';
import { InWindowSummon } from './in-window-summon.tsx';
import { useInWindowSummon } from './use-in-window-summon.ts';

export interface SummonLayerProps {
  host: TeammateHost;
  /** Absent where nobody else is known. */
  tm?: TeammateModel;
  /** Something takes the whole screen: Back calls `onBack`. */
  over?(onBack: () => void): () => void;
}

export function SummonLayer({ host, tm, over }: SummonLayerProps): ReactNode {
  const { open, setOpen, seed } = useInWindowSummon();
  const isPage = useStore(homePage);
  const narrow = useNarrow();
  // On a computer, a found file may be open by then, with a step of its own.
  const isOver = (open || isPage) && narrow && !host.mine;
  useEffect(
    () =>
      isOver
        ? over?.(() => {
            setOpen(false);
            homePage.set(false);
          })
        : undefined,
    [isOver, over, setOpen],
  );
  const onInvite = tm && mayInvite(tm.state) ? () => sendWindowEvent(TEAMMATE_INVITE_EVENT) : undefined;
  return (
    <>
      <HomePage host={host} onInvite={onInvite} />
      <InWindowSummon
        host={host}
        open={open}
        seed={seed}
        onClose={() => setOpen(false)}
        onOpenAsk={openAskInThread}
        onWithoutAsking={sayWithoutAsking}
        onInvite={onInvite}
      />
    </>
  );
}

export function SummonDoor(): ReactNode {
  return <SummonEntry onOpen={() => sendWindowEvent(OPEN_EVENT)} />;
}
