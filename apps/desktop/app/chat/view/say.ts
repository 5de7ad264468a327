// What happens when a message is sent from the chat: who may, with what, and what follows from the reply.
import type { SentTarget } from '#shared/chat/chat-events.ts';
import type { ChatTarget } from '#shared/chat/chat-target.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { announceFeatureUsed } from '../../core/engagement/feature-used.ts';
import { isUploading, readyAttachments, takeAttachments } from '../composer/attachments.ts';
import { chat, isSending, threadKey } from '../store/chat-store.ts';
import { changeDraft, draftOf } from '../store/drafts.ts';
import { sendMessage } from '../store/send.ts';
import type { ChatHandoff } from '../store/turn.ts';

export interface SayHost {
  slug: string;
  /** A guest has asked as much as guests may. */
  onNeedAccount(): void;
  /** The reply hands something over to be made. */
  onHandoff(threadId: string, handoff: ChatHandoff, materialIds: readonly string[]): void;
}

/** Sends the given text, or the draft without one. `accept` is the mode that was chosen. */
export async function say(host: SayHost, text?: string, accept = ''): Promise<void> {
  const key = threadKey();
  const draft = draftOf(key);
  const content = (text ?? draft.text).trim();
  if (isSending(key) || isUploading(draft) || (!content && readyAttachments(draft).length === 0)) return;
  const keep = () => text !== undefined && changeDraft(key, { text });
  if (chat.get().guestDone) {
    keep();
    host.onNeedAccount();
    return;
  }
  const again = () => {
    if (threadKey() !== key) return;
    if (text !== undefined && draftOf(key).text === text) changeDraft(key, { text: '' });
    void say(host, text, accept);
  };
  if (guardAiCall('chat.assistant', again)) {
    keep();
    return;
  }
  const { replyTo, target, help, entry } = draft;
  changeDraft(key, { replyTo: null, refusal: null, ...(text === undefined && { text: '' }) });
  announceFeatureUsed('chat');
  const goesTo = target ? sentTarget(target, host.slug) : entry ? { entry } : undefined;
  const sent = await sendMessage({
    ...{ content, attachments: takeAttachments(key), replyTo },
    ...(goesTo && { target: goesTo }),
    ...(accept && { accept }),
    ...(help && { intent: 'help' as const }),
  });
  if (!sent) return;
  const { threadId, createFlow, materialIds } = sent;
  changeDraft(threadId, { entry: '' });
  if (createFlow) host.onHandoff(threadId, createFlow, materialIds);
}

export function sentTarget({ folderPath, kind, mode, entry }: ChatTarget, slug: string): SentTarget {
  const folder = folderPath === slug ? '' : folderPath.replace(`${slug}/`, '');
  return { folder, ...(kind && { kind }), ...(mode && { mode }), ...(entry && { entry }) };
}
