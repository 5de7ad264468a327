// A page that was opened from a conversation leads back there. The history entry remembers which, also after a reload. The
// chat's own code comes with the press: every page asks here, and few have come from a chat.
import { useSyncExternalStore } from 'react';
import { chatSpaceLocation } from '../../chat/client/chat-space.ts';
import { onAddressChange } from '../../core/address/address-bar.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';

/** What the history entry of such a page holds. */
export interface FromChat {
  fromChat?: string;
}

/** Null for a page that came from elsewhere. One that was never saved out of its chat has no other place to go back to. */
export function useWayBackToChat(filePath: string | null | undefined): (() => void) | null {
  const cameFrom = useSyncExternalStore(onAddressChange, originThread);
  const me = useStore(session, ({ user }) => user?.id);
  const threadId = cameFrom ?? ownThreadOf(filePath ?? '', me);
  return threadId === null ? null : () => void goBack(threadId);
}

/** Nobody opens another person's chats. */
function ownThreadOf(path: string, me: string | undefined): string | null {
  return path.split('/')[2] === me ? (chatSpaceLocation(path)?.threadId ?? null) : null;
}

async function goBack(threadId: string): Promise<void> {
  const { showThread } = await import('./thread-address.ts');
  await showThread(threadId);
}

function originThread(): string | null {
  return (history.state as FromChat | null)?.fromChat ?? null;
}
