// Whether there is room for the conversations beside the open one.
import { useSyncExternalStore } from 'react';

const WIDE = '(min-width: 861px)';

/** Where it can't be asked, there is. */
export function useWideChat(): boolean {
  return useSyncExternalStore(subscribe, isWide, () => true);
}

function isWide(): boolean {
  return query()?.matches ?? true;
}

function subscribe(hear: () => void): () => void {
  const width = query();
  width?.addEventListener('change', hear);
  return () => width?.removeEventListener('change', hear);
}

function query(): MediaQueryList | null {
  return typeof window === 'undefined' || !window.matchMedia ? null : window.matchMedia(WIDE);
}
