// What a person has written and not sent, for each thread. It is held as long as the window lives, the words also through a reload
// (`kept-words.ts`); what can't be sent comes back here, before whatever was typed meanwhile.
import type { ChatTarget } from '#shared/chat/chat-target.ts';
import type { ChatAttachment } from '#shared/chat/chat-thread.ts';
import { createStore } from '../../core/store.ts';
import { movedTarget } from '../client/targets.ts';
import type { ChatReplyRef } from './turn.ts';

export interface ChatDraft {
  text: string;
  replyTo: ChatReplyRef | null;
  attachments: readonly HeldAttachment[];
  /** Where a new conversation builds; a thread's own is remembered with it. */
  target: ChatTarget | null;
  /** It asks for help with the program. */
  help: boolean;
  /** How the chat was entered. */
  entry: string;
  /** Why the last message came back, or a file didn't come along. */
  refusal: DraftRefusal | null;
}

export interface HeldAttachment {
  /** Of this window. */
  key: string;
  name: string;
  /** Nothing for one that the service knows already. */
  file?: File;
  /** "waiting": the connection is gone, and the upload goes on with it. */
  state: 'uploading' | 'waiting' | 'ready' | 'failed';
  /** From 0 to 1. */
  progress: number;
  /** Set when it is ready. */
  attachment?: ChatAttachment;
  /** Of a link, in place of an attachment. */
  materialId?: string;
  /** What is told of a failure. */
  problem?: string;
}

export interface DraftRefusal {
  code: string;
  message: string;
}

export const EMPTY_DRAFT: ChatDraft = {
  text: '',
  replyTo: null,
  attachments: [],
  target: null,
  help: false,
  entry: '',
  refusal: null,
};

/** By the thread's key; see `threadKey`. */
export const drafts = createStore<ReadonlyMap<string, ChatDraft>>(new Map());

export function draftOf(key: string): ChatDraft {
  return drafts.get().get(key) ?? EMPTY_DRAFT;
}

export function changeDraft(
  key: string,
  change: Partial<ChatDraft> | ((draft: ChatDraft) => Partial<ChatDraft>),
): void {
  const draft = draftOf(key);
  const changed = typeof change === 'function' ? change(draft) : change;
  drafts.update((all) => new Map(all).set(key, { ...draft, ...changed }));
}

/** Nothing that was typed or attached since is lost by it. */
export function giveBack(
  key: string,
  { text, replyTo, attachments }: Pick<ChatDraft, 'text' | 'replyTo' | 'attachments'>,
  refusal: DraftRefusal | null,
): void {
  changeDraft(key, (draft) => ({
    text: [text, draft.text].filter((words) => words.trim()).join('\n'),
    replyTo: draft.replyTo ?? replyTo,
    attachments: [...attachments, ...draft.attachments],
    refusal,
  }));
}

/** The folder of a new conversation has another path. */
export function moveDraftTargets(from: string, to: string): void {
  for (const [key, { target }] of drafts.get())
    if (target) changeDraft(key, { target: movedTarget(target, from, to) });
}

/** The conversation is gone. */
export function dropDraft(key: string): void {
  drafts.update((all) => new Map([...all].filter(([one]) => one !== key)));
}

/** A conversation that has begun goes by its thread's id from now on. */
export function moveDraft(from: string, to: string): void {
  const draft = drafts.get().get(from);
  if (!draft || from === to) return;
  drafts.update((all) => {
    const moved = new Map(all).set(to, draft);
    moved.delete(from);
    return moved;
  });
}
