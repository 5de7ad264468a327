// The panel over the teammate's screen.
import { type ReactNode, useState } from 'react';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { homeFiles } from './home-files.ts';
import { type ClosedHow, useSummonMemory } from './summon-memory.ts';
import type { SummonSeed } from './use-in-window-summon.ts';

export interface InWindowSummonProps {
  host: TeammateHost;
  open: boolean;
  onClose(): void;
  onSomeoneElse?(): void;
  onWithoutAsking?(said?: string): void;
  onInvite?: (() => void) | undefined;
  /** Opens an ask in its thread. */
  onOpenAsk?(askId: string, ownerId: string): void;
  seed?: SummonSeed | null;
}

/**
 * `open` is the caller's wish; `mounted` from the memory decides whether the panel is there. A
 * closed panel can thus stay mounted, marked `away`, with its text. A new `session` changes the
 * key and so starts an empty panel.
 */
export function InWindowSummon(props: InWindowSummonProps): ReactNode {
  const { host, open, onClose, onSomeoneElse, onWithoutAsking, onInvite, onOpenAsk, seed = null } = props;
  const [files] = useState(homeFiles);
  const { session, mounted, away, noteClose, ...memory } = useSummonMemory(open);
  const close = (how?: ClosedHow): void => {
    // Must come before onClose: the memory reads the reason in the render where `open` turns
    // false, and then clears it.
    noteClose(how);
    onClose();
  };
  /** Whatever leads away closes the panel first. */
  const leaving = <Given extends unknown[]>(go: ((...given: Given) => void) | undefined) =>
    go &&
    ((...given: Given) => {
      // No reason is given, so this doesn't count as Escape and the text may be kept. A handler
      // that is absent stays undefined rather than becoming a function that only closes.
      close();
      go(...given);
    });
  return (
    <SummonPanel
      key={session}
      {...memory}
      host={host}
      open={mounted}
      away={away}
      seed={seed}
      share={files?.share}
      onClose={close}
      onOpenAsk={leaving(onOpenAsk)}
      onSomeoneElse={leaving(onSomeoneElse)}
      onWithoutAsking={leaving(onWithoutAsking)}
      onInvite={leaving(onInvite)}
    />
  );
}
