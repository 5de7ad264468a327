// The address names the open conversation: Back, Forward and a reload keep it.
import { useLayoutEffect } from 'react';
import { rememberedThread, rememberThread, threadFromSearch } from '../../chat/open-thread.ts';
import {
  chat,
  enterWorkspace,
  lookAgain,
  newConversation,
  openThread,
  refresh,
} from '../../chat/store/chat-store.ts';
import { onAddressChange, pushAddress, readQuery, replaceAddress } from '../../core/address/address-bar.ts';
import { wsDrivePath } from '../../core/address/workspace-address.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { pagesLeft } from '../open-page/live-page.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { leavePageFor } from '../place/landing.ts';

/** While the chat is on screen. Without an id, a new conversation. */
export function goToThread(id: string): void {
  const workspace = activeWorkspace.get();
  if (!workspace) return;
  rememberThread(workspace.id, id || null);
  pushAddress(chatAddress(workspace, id));
  showNamedThread();
}

/** From wherever the person is. */
export async function showThread(id: string): Promise<void> {
  if (await leavePageFor({ driveDest: 'chat' })) goToThread(id);
}

/** Opens what the address names, else the conversation that was last open here. */
export function useThreadAddress(workspace: WorkspaceSummary | null): void {
  // Before the chat takes up what was left for it.
  useLayoutEffect(() => {
    if (!workspace) return;
    void enterWorkspace(workspace.id);
    const id = threadFromSearch(location.search) ?? rememberedThread(workspace.id);
    if (id) void openWithPictures(id);
    const tell = () => {
      const { currentId, workspaceId } = chat.get();
      if (workspaceId !== workspace.id || !isAtChat()) return;
      rememberThread(workspace.id, currentId || null);
      if ((threadFromSearch(location.search) ?? '') !== currentId)
        replaceAddress(chatAddress(workspace, currentId));
    };
    tell();
    let wasAtChat = isAtChat();
    const follow = () => {
      const hasCome = isAtChat() && !wasAtChat;
      wasAtChat = isAtChat();
      // The address of a window that has just opened becomes the chat's.
      if (hasCome && !threadFromSearch(location.search)) tell();
      else showNamedThread();
    };
    const ends = [chat.subscribe(tell), onAddressChange(follow)];
    window.addEventListener('focus', lookAgain);
    return () => {
      window.removeEventListener('focus', lookAgain);
      for (const end of ends) end();
    };
  }, [workspace]);
}

/** Whoever comes from a page that Vyr has made here finds its picture as they have left it. */
async function openWithPictures(id: string): Promise<void> {
  const isBeingSaved = pagesLeft().length > 0;
  await openThread(id);
  if (isBeingSaved && (await flushPendingSave({ all: true }))) await refresh(id);
}

function showNamedThread(): void {
  const named = threadFromSearch(location.search) ?? '';
  if (!isAtChat() || named === chat.get().currentId) return;
  if (named) void openThread(named);
  else newConversation();
}

export function isAtChat(): boolean {
  return readQuery(location.search).get('view') === 'chat';
}

function chatAddress(workspace: WorkspaceSummary, id: string): string {
  return wsDrivePath(workspace, 'chat') + (id && `&thread=${encodeURIComponent(id)}`);
}
