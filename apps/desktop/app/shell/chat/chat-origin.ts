// Opens a page from a conversation, with the way back there.
import { chat } from '../../chat/store/chat-store.ts';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { openResultInPreview } from '../creating/result-landing.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import type { FromChat } from './way-back-to-chat.ts';

/**
 * The default is read when the call starts, so a later change of conversation leaves the way back
 * alone.
 */
export async function openFromChat(path: string, threadId = chat.get().currentId): Promise<void> {
  await openResultInPreview(path);
  // If neither the open file nor the viewed one is this path, the mark would land on another
  // page's address.
  if (![openFile.get()?.filePath, place.get().viewedFile].includes(path)) return;
  const { pathname, search, hash } = location;
  replaceAddress(pathname + search + hash, { ...history.state, fromChat: threadId } satisfies FromChat);
}
