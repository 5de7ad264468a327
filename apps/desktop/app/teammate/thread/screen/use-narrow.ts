// Whether the screen has room for the list of threads beside the open one.
import { useSyncExternalStore } from 'react';

const NARROW = '(max-width: 760px)';

export function useNarrow(): boolean {
  return useSyncExternalStore(subscribe, isNarrow, () => false);
}

function isNarrow(): boolean {
  return typeof window !== 'undefined' && window.matchMedia(NARROW).matches;
}

function subscribe(hear: () => void): () => void {
  const width = window.matchMedia(NARROW);
  width.addEventListener('change', hear);
  return () => width.removeEventListener('change', hear);
}
