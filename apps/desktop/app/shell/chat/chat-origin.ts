// A page that was opened from a conversation leads back there. The history entry remembers which, also after a reload.
import { useSyncExternalStore } from 'react';
import { chat } from '../../chat/store/chat-store.ts';
import { onAddressChange, replaceAddress } from '../../core/address/address-bar.ts';
import { openResultInPreview } from '../creating/result-landing.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import { showThread } from './thread-address.ts';

interface FromChat {
  fromChat?: string;
}

export async function openFromChat(path: string, threadId = chat.get().currentId): Promise<void> {
  await openResultInPreview(path);
  if (![openFile.get()?.filePath, place.get().viewedFile].includes(path)) return;
  const { pathname, search, hash } = location;
  replaceAddress(pathname + search + hash, { ...history.state, fromChat: threadId } satisfies FromChat);
}

/** Null for a page that came from elsewhere. */
export function useWayBackToChat(): (() => void) | null {
  const threadId = useSyncExternalStore(onAddressChange, originThread);
  return threadId === null ? null : () => void showThread(threadId);
}

function originThread(): string | null {
  return (history.state as FromChat | null)?.fromChat ?? null;
}
