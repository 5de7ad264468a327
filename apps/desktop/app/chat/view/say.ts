// What happens when a message is sent from the chat: who may, with what, and what follows from the reply.
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { announceFeatureUsed } from '../../core/engagement/feature-used.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { rememberTarget, sentTarget } from '../client/targets.ts';
import {
  attachFiles,
  isUploading,
  readyAttachments,
  takeAttachments,
  whenUploaded,
} from '../composer/attachments.ts';
import { chat, isSending, threadKey, turnIn } from '../store/chat-store.ts';
import { conversationTarget } from '../store/conversation-target.ts';
import { changeDraft, draftOf, EMPTY_DRAFT } from '../store/drafts.ts';
import { sendMessage } from '../store/send.ts';
import type { ChatHandoff } from '../store/turn.ts';

export interface SayHost {
  /** Of the workspace that the conversation belongs to. */
  slug: string;
  /** A guest has asked as much as guests may. */
  onNeedAccount(): void;
  /** The reply hands something over to be made. */
  onHandoff(threadId: string, handoff: ChatHandoff, materialIds: readonly string[]): void;
}

/** Where a message comes from. Only one of the field takes along the files and the quote that lie there. */
type SaidFrom = 'field' | 'elsewhere' | 'before';

/** Sends the given text, or the draft without one. `accept` is the mode that was chosen. */
export async function say(host: SayHost, text?: string, accept = '', from: SaidFrom = 'field'): Promise<void> {
  const key = threadKey();
  const isOfField = from === 'field';
  const draft = isOfField ? draftOf(key) : EMPTY_DRAFT;
  const content = (text ?? draft.text).trim();
  // What was said before stands in the conversation already. A suggestion waits below what the person has typed.
  const keep = () => {
    if (text !== undefined && from !== 'before') changeDraft(key, (now) => ({ text: joined(now.text, text) }));
  };
  if (!content && readyAttachments(draft).length === 0) return;
  if (isSending(key) || isUploading(draft)) {
    keep();
    return;
  }
  if (chat.get().guestDone) {
    keep();
    host.onNeedAccount();
    return;
  }
  const goOn = () => {
    // The person may have gone on to another conversation by then.
    if (threadKey() !== key) return;
    if (text !== undefined && from !== 'before') changeDraft(key, (now) => ({ text: without(now.text, text) }));
    void say(host, text, accept, from);
  };
  if (guardAiCall('chat.assistant', goOn)) {
    keep();
    return;
  }

  const { replyTo } = draft;
  const { help, entry } = draftOf(key);
  const target = conversationTarget();
  const isFirst = !chat.get().currentId;
  const goesTo = target ? sentTarget(target, host.slug) : isFirst && entry ? { entry } : undefined;
  changeDraft(key, {
    refusal: null,
    ...(isOfField && { replyTo: null }),
    ...(text === undefined && { text: '' }),
  });
  announceFeatureUsed('chat');
  const sent = await sendMessage({
    content,
    attachments: isOfField ? takeAttachments(key) : [],
    replyTo,
    ...(goesTo && { target: goesTo }),
    ...(accept && { accept }),
    // It stays with the conversation's draft, and so with all that is said there.
    ...(help && { intent: 'help' as const }),
  });
  if (!sent) {
    // It was one too many: the message waits in the field for the account.
    if (chat.get().guestDone) host.onNeedAccount();
    return;
  }
  const { threadId, createFlow, materialIds } = sent;
  if (isFirst) {
    if (target) rememberTarget(threadId, target);
    changeDraft(threadId, { target: null, entry: '' });
  }
  if (createFlow) host.onHandoff(threadId, createFlow, materialIds);
}

/** The text waits in the field until the files are there, and goes along with them. */
export async function sayWithFiles(host: SayHost, files: readonly File[], text: string): Promise<void> {
  const key = threadKey();
  changeDraft(key, (draft) => ({ text: joined(draft.text, text) }));
  await attachFiles(files, key);
  const areAllThere = await whenUploaded(key);
  if (areAllThere && threadKey() === key) await say(host);
}

/** Says the last message again. Its files lie in the conversation already. */
export function sayAgain(host: SayHost): Promise<void> {
  const said = chat.get().open?.messages.findLast(({ role }) => role === 'user');
  return say(host, said?.content.trim() || t('chat.next.retryMsg'), turnIn()?.said.accept, 'before');
}

function joined(typed: string, added: string): string {
  return [typed, added].filter((words) => words.trim()).join('\n');
}

/** Takes out what `joined` has added, and nothing else. */
function without(text: string, added: string): string {
  if (text === added) return '';
  return text.endsWith(`\n${added}`) ? text.slice(0, -added.length - 1) : text;
}
