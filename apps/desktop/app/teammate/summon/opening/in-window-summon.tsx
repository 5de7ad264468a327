// The panel over the teammate's screen, and what opens it there.
import { type ReactNode, useEffect, useState } from 'react';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { SummonPanel } from '../panel/summon-panel.tsx';

export function useSummonShortcut(onOpen: () => void): void {
  useEffect(() => {
    const press = (event: KeyboardEvent): void => {
      const { key, altKey, shiftKey, metaKey, ctrlKey } = event;
      const isHeld = isAppleSystem(navigator) ? metaKey : ctrlKey;
      if (!isHeld || altKey || shiftKey || key.toLowerCase() !== 'k') return;
      event.preventDefault();
      onOpen();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [onOpen]);
}

export function InWindowSummon({ host }: { host: TeammateHost }): ReactNode {
  const [open, setOpen] = useState(false);
  const [session, setSession] = useState(0);
  useSummonShortcut(() => setOpen(true));
  const close = () => {
    setOpen(false);
    setSession((last) => last + 1);
  };
  return <SummonPanel key={session} host={host} open={open} onClose={close} />;
}
