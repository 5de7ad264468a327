// Where the open conversation builds, and what: a new one has it in its draft, a thread remembers it.
import type { ChatTarget } from '#shared/chat/chat-target.ts';
import { useStore } from '../../core/store.ts';
import { rememberTarget, targetOf, targets } from '../client/targets.ts';
import { chat, threadKey } from './chat-store.ts';
import { changeDraft, draftOf, drafts } from './drafts.ts';

export function conversationTarget(): ChatTarget | null {
  const { currentId } = chat.get();
  return currentId ? targetOf(currentId) : draftOf(threadKey()).target;
}

export function setConversationTarget(target: ChatTarget | null): void {
  const { currentId } = chat.get();
  if (currentId) rememberTarget(currentId, target);
  else changeDraft(threadKey(), { target });
}

export function useConversationTarget(): ChatTarget | null {
  const currentId = useStore(chat, (now) => now.currentId);
  const key = useStore(chat, threadKey);
  const drafted = useStore(drafts, (all) => all.get(key)?.target ?? null);
  const remembered = useStore(targets, (all) => all[currentId] ?? null);
  return currentId ? remembered : drafted;
}
