// Whether the sidebar and a section have no room beside each other.
import { useSyncExternalStore } from 'react';

/** As in "frame.css". */
const NARROW = '(max-width: 760px)';

export function useNarrowWindow(): boolean {
  return useSyncExternalStore(follow, () => matchMedia(NARROW).matches);
}

function follow(hear: () => void): () => void {
  const width = matchMedia(NARROW);
  width.addEventListener('change', hear);
  return () => width.removeEventListener('change', hear);
}
