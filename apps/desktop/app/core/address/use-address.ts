// The address as a screen's state, for screens that find all they need in it.
import { useSyncExternalStore } from 'react';
import { onAddressChange } from './address-bar.ts';

/** Drawn anew whenever the person moves, by a link within the screen or through the history. The query has its "?". */
export function useAddress(): { path: string; query: string } {
  const path = useSyncExternalStore(onAddressChange, () => location.pathname);
  const query = useSyncExternalStore(onAddressChange, () => location.search);
  return { path, query };
}
