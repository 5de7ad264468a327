// A page that was opened from a conversation leads back there. The history entry remembers which, also after a reload. The
// chat's own code comes with the press: every page asks here, and few have come from a chat.
import { useSyncExternalStore } from 'react';
import { onAddressChange } from '../../core/address/address-bar.ts';

/** What the history entry of such a page holds. */
export interface FromChat {
  fromChat?: string;
}

/** Null for a page that came from elsewhere. */
export function useWayBackToChat(): (() => void) | null {
  const threadId = useSyncExternalStore(onAddressChange, originThread);
  return threadId === null ? null : () => void goBack(threadId);
}

async function goBack(threadId: string): Promise<void> {
  const { showThread } = await import('./thread-address.ts');
  await showThread(threadId);
}

function originThread(): string | null {
  return (history.state as FromChat | null)?.fromChat ?? null;
}
