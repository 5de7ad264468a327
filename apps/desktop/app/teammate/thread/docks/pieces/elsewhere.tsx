// The door to places where nobody has shared anything. While the person looks there, the card for it stands in the dock's place.
import { type ReactNode, useMemo, useState } from 'react';
import { sourcesHostFor } from '../../../sources/hosts/choose-host.ts';
import { hasSlot, W3Slot } from '../../extensions/layers.tsx';
import type { DockProps } from './dock-props.ts';

export interface Elsewhere {
  /** Missing where nothing can be looked through for this ask. */
  open?: () => void;
  /** In place of the dock. */
  card: ReactNode;
}

export function useElsewhere({ r, env }: Pick<DockProps, 'r' | 'env'>): Elsewhere {
  const [isOpen, setOpen] = useState(false);
  const { host } = env;
  // One's own devices ask for one's own files: nobody shares those with anybody.
  const isOffered = useMemo(() => hasSlot('elsewhere') && sourcesHostFor(host) !== null, [host]);
  if (!isOffered || r.scope === 'self') return { card: null };
  return {
    open: () => setOpen(true),
    card: isOpen && <W3Slot name="elsewhere" env={env} r={r} onClose={() => setOpen(false)} />,
  };
}

/** Below what the dock offers by itself. */
export function ElsewhereDoor({ onOpen, children }: { onOpen(): void; children: ReactNode }): ReactNode {
  return (
    <p className="tt-nothere">
      <button type="button" className="tt-link" data-testid="teammate-unshared-folder" onClick={onOpen}>
        {children}
      </button>
    </p>
  );
}
