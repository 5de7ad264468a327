// What plays beside the sheet of an account page, and whether there is room for it.
import { createContext, useSyncExternalStore } from 'react';

/** For what stands in such a page: it need not say again what is shown beside it. */
export const AuthShowcaseContext = createContext(false);

const ROOM = '(min-width: 1080px)';

export function useRoomBeside(): boolean {
  return useSyncExternalStore(subscribe, hasRoom, () => false);
}

function hasRoom(): boolean {
  return globalThis.matchMedia?.(ROOM).matches ?? false;
}

function subscribe(hear: () => void): () => void {
  const width = globalThis.matchMedia?.(ROOM);
  width?.addEventListener('change', hear);
  return () => width?.removeEventListener('change', hear);
}
