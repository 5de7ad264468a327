// Whether a menu of the page is open: what floats over the page makes room for it.
import { useEffect, useState } from 'react';
import { sendWindowEvent } from '../../core/window-events.ts';

export const FRAME_MENU_EVENT = 'lx:frame-menu';

let isOpen = false;

export function announceFrameMenu(isNowOpen: boolean): void {
  if (isOpen === isNowOpen) return;
  isOpen = isNowOpen;
  sendWindowEvent(FRAME_MENU_EVENT, isOpen);
}

export function useFrameMenuOpen(): boolean {
  const [isShown, setShown] = useState(isOpen);
  useEffect(() => {
    setShown(isOpen);
    const hear = (event: Event) => setShown(Boolean((event as CustomEvent<unknown>).detail));
    window.addEventListener(FRAME_MENU_EVENT, hear);
    return () => window.removeEventListener(FRAME_MENU_EVENT, hear);
  }, []);
  return isShown;
}
