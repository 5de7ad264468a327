// A guest who has made something is offered to keep it when they reach for the window's edge, or come back to it on a
// touch screen. Offered once in a tab.
import { useEffect, useEffectEvent, useRef } from 'react';
import { type GuestSignal, shouldOffer } from '../../../core/account/guest-save.ts';

export interface LeaveOffer {
  /** There is something to keep. */
  armed: boolean;
  /** Something else has the person's attention. */
  busy(): boolean;
  offer(): void;
}

const OFFERED_KEY = 'lx_offered_on_leaving';

export function useLeaveOffer({ armed, busy, offer }: LeaveOffer): void {
  const armedAt = useRef(0);
  const hear = useEffectEvent((signal: GuestSignal, awayMs?: number) => {
    const device = matchMedia('(pointer: coarse)').matches ? 'touch' : 'pointer';
    const armedForMs = Date.now() - armedAt.current;
    if (!shouldOffer(signal, { armed, busy: busy(), device, offered: wasOffered(), armedForMs, awayMs }))
      return;
    noteOffered();
    offer();
  });
  useEffect(() => {
    if (!armed) return;
    armedAt.current = Date.now();
    let leftAt: number | null = null;
    const stop = new AbortController();
    const { signal } = stop;
    // Tabs, the address and the cross that closes the window lie above it.
    const leave = ({ clientY }: MouseEvent): void => {
      if (clientY <= 0) hear('intent');
    };
    const change = (): void => {
      if (document.hidden) leftAt = Date.now();
      else if (leftAt !== null) hear('return', Date.now() - leftAt);
    };
    document.documentElement.addEventListener('mouseleave', leave, { signal });
    document.addEventListener('visibilitychange', change, { signal });
    return () => stop.abort();
  }, [armed]);
}

function wasOffered(): boolean {
  try {
    return sessionStorage.getItem(OFFERED_KEY) !== null;
  } catch {
    // Without a memory, nobody is asked again and again.
    return true;
  }
}

function noteOffered(): void {
  try {
    sessionStorage.setItem(OFFERED_KEY, '1');
  } catch {
    // As above.
  }
}
