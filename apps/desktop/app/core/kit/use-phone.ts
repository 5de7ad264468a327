// Whether the window is as narrow as a phone's: menus rise as sheets there, and bars show less.
import { useSyncExternalStore } from 'react';

export const PHONE = '(max-width: 560px)';

/** At this moment; false where it can't be asked. */
export function isPhone(): boolean {
  return query()?.matches ?? false;
}

/** Follows the window while the screen lives. */
export function usePhone(): boolean {
  return useSyncExternalStore(subscribe, isPhone, () => false);
}

function subscribe(hear: () => void): () => void {
  const width = query();
  width?.addEventListener('change', hear);
  return () => width?.removeEventListener('change', hear);
}

function query(): MediaQueryList | null {
  return typeof window === 'undefined' || !window.matchMedia ? null : window.matchMedia(PHONE);
}
