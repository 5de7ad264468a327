// The person's conversations with Vyr, and the one that is open. The store outlives the screen: a reply goes on being written, and
// is heard, while the person does something else.
import { CHAT_GUEST_LIMIT, CHAT_LIMIT, type ChatRefusal } from '#shared/chat/chat-events.ts';
import type { ChatArtifact, ChatMessage, ChatThread } from '#shared/chat/chat-thread.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { chatApi } from '../client/chat-api.ts';
import { dropDraft } from './drafts.ts';
import { recallWords } from './kept-words.ts';
import { type ChatHandoff, type ChatTurn, withArtifact } from './turn.ts';

export interface ChatStore {
  /** Whose conversations these are; empty before any are read. */
  workspaceId: string;
  threads: readonly ChatThread[];
  /** They have been read at least once. */
  threadsKnown: boolean;
  /** They couldn't be read the last time. */
  threadsFailed: boolean;
  /** Empty while the first message of a new conversation is written. */
  currentId: string;
  /** Counts new conversations, so that each has a draft and a turn of its own. */
  newest: number;
  /** Nothing while it is read. */
  open: OpenThread | null;
  /** The open thread couldn't be read. */
  openFailed: boolean;
  /** The person has used up what they can ask for. */
  limit: { resetsAt?: string } | null;
  /** A guest has; they go on with an account. */
  guestDone: boolean;
}

export interface OpenThread {
  id: string;
  messages: readonly ChatMessage[];
  artifacts: readonly ChatArtifact[];
}

/** Before anything is read, and after somebody has signed out. */
export const NO_CHATS: ChatStore = {
  workspaceId: '',
  threads: [],
  threadsKnown: false,
  threadsFailed: false,
  currentId: '',
  newest: 1,
  open: null,
  openFailed: false,
  limit: null,
  guestDone: false,
};
/** How often a reply is looked for that is written elsewhere. */
const FOLLOW_MS = 2000;

const log = createLogger('chat');

export const chat = createStore<ChatStore>(NO_CHATS);
/** The live turn of each thread, by its key. It changes with every picture while a reply is written. */
export const liveTurns = createStore<ReadonlyMap<string, ChatTurn>>(new Map());

/** What drafts and turns of a thread go by: its id, or the number of the new conversation. */
export function threadKey({ currentId, newest }: Pick<ChatStore, 'currentId' | 'newest'> = chat.get()): string {
  return currentId || `new:${newest}`;
}

export function turnIn(key = threadKey()): ChatTurn | undefined {
  return liveTurns.get().get(key);
}

/** A message is on its way, or its reply is being written. */
export function isSending(key = threadKey()): boolean {
  const turn = turnIn(key);
  return turn !== undefined && !turn.done;
}

export function setTurn(key: string, turn: ChatTurn | null): void {
  liveTurns.update((all) => {
    const turns = new Map(all);
    if (turn) turns.set(key, turn);
    else turns.delete(key);
    return turns;
  });
}

/** Another workspace has other conversations. */
export async function enterWorkspace(workspaceId: string): Promise<void> {
  if (chat.get().workspaceId !== workspaceId) {
    const { newest } = chat.get();
    chat.set({ ...NO_CHATS, workspaceId, newest: newest + 1 });
    recallWords(workspaceId, threadKey());
  }
  await readThreads();
}

export async function readThreads(): Promise<void> {
  const { workspaceId, threads: before } = chat.get();
  try {
    const read = await chatApi.listThreads(workspaceId);
    chat.update((now) => {
      if (now.workspaceId !== workspaceId) return now;
      // One that has begun meanwhile may be missing in the answer.
      const begun = now.threads.filter(
        (thread) => !before.includes(thread) && !read.some(({ id }) => id === thread.id),
      );
      return { ...now, threads: [...begun, ...read], threadsKnown: true, threadsFailed: false };
    });
  } catch (error) {
    log.warn('threads not read', String(error).slice(0, 120));
    chat.update((now) => (now.workspaceId === workspaceId ? { ...now, threadsFailed: true } : now));
  }
}

export async function openThread(id: string): Promise<void> {
  if (!id) return newConversation();
  const { currentId, open } = chat.get();
  if (currentId !== id || !open)
    chat.update((now) => ({ ...now, currentId: id, open: null, openFailed: false }));
  await refresh(id);
}

/** The draft of a conversation that hasn't begun is still there. */
export function newConversation(): void {
  chat.update((now) => {
    const isUsed = liveTurns.get().has(`new:${now.newest}`);
    return {
      ...now,
      currentId: '',
      open: null,
      openFailed: false,
      newest: isUsed ? now.newest + 1 : now.newest,
    };
  });
}

/** Reads a thread again; whoever has gone to another one meanwhile stays there. */
export async function refresh(id: string): Promise<void> {
  const wasSending = isSending(id);
  const said = turnIn(id)?.said;
  const before = chat.get().open?.artifacts ?? [];
  try {
    const { thread, messages, artifacts } = await chatApi.openThread(id);
    // Half of the reply was there when it was read, and this window has heard all of it since. Or a message has gone meanwhile.
    if ((wasSending && !isSending(id)) || turnIn(id)?.said !== said) return refresh(id);
    const { workspaceId, threads } = chat.get();
    // A reply may end when another workspace has been entered, which lists other conversations.
    if ((thread.workspaceId ?? workspaceId) === workspaceId || threads.some((one) => one.id === id))
      keepThread(thread);
    const turn = turnIn(id);
    if (turn && !turn.done) return putWhileReplying({ id, messages, artifacts });
    // What the thread holds is shown from there.
    const held = turn?.turnId && messages.find((message) => message.id === turn.turnId);
    if (turn && held && held.status !== 'streaming') {
      const { error, ...heard } = turn;
      // Whole, it hasn't failed, whatever this window has heard of it.
      setTurn(id, { ...heard, text: '', ...(error && held.status === 'error' && { error }) });
    }
    chat.update((now) => {
      if (now.currentId !== id) return now;
      // Something that was finished while the thread was read may be missing in the answer.
      const made = now.open?.artifacts.filter(
        (one) => !before.includes(one) && !artifacts.some((read) => read.id === one.id),
      );
      return {
        ...now,
        open: { id, messages, artifacts: [...artifacts, ...(made ?? [])] },
        openFailed: false,
      };
    });
  } catch (error) {
    log.warn('thread not read', String(error).slice(0, 120));
    chat.update((now) => (now.currentId === id && !now.open ? { ...now, openFailed: true } : now));
  }
  clearTimeout(following);
  if (isAnsweredElsewhere()) following = setTimeout(() => void follow(id), FOLLOW_MS);
}

/** The person comes back to this window: on another device they may have gone on with the conversation, or begun others. */
export function lookAgain(): void {
  const { currentId, open } = chat.get();
  void readThreads();
  if (open && !isSending()) void refresh(currentId);
}

let following: ReturnType<typeof setTimeout> | undefined;

async function follow(id: string): Promise<void> {
  if (chat.get().currentId === id && !isSending(id)) await refresh(id);
}

/** The reply itself is shown as this window hears it. */
function putWhileReplying({ id, messages, artifacts }: OpenThread): void {
  const said = messages.filter(({ status }) => status !== 'streaming');
  chat.update((now) => {
    if (now.currentId !== id) return now;
    // What came while the thread was read may be missing in the answer.
    const since = now.open?.artifacts.filter((one) => !artifacts.some((read) => read.id === one.id)) ?? [];
    return { ...now, open: { id, messages: said, artifacts: [...artifacts, ...since] }, openFailed: false };
  });
}

/** Vyr answers in the open thread, and this window doesn't hear it: another one has asked, or this one before a reload. */
export function isAnsweredElsewhere({ open }: Pick<ChatStore, 'open'> = chat.get()): boolean {
  return open?.messages.at(-1)?.status === 'streaming';
}

export function keepThread(thread: ChatThread): void {
  chat.update((now) => {
    const others = now.threads.filter(({ id }) => id !== thread.id);
    return { ...now, threads: [thread, ...others] };
  });
}

/** Shown at once; a refusal brings back what was. */
export async function changeThread(id: string, change: { title?: string; pinned?: boolean }): Promise<boolean> {
  const before = chat.get().threads.find((thread) => thread.id === id);
  if (!before) return false;
  const put = (thread: ChatThread) =>
    chat.update((now) => ({ ...now, threads: now.threads.map((one) => (one.id === id ? thread : one)) }));
  put({ ...before, ...change });
  try {
    put(await chatApi.updateThread(id, change));
    return true;
  } catch (error) {
    log.warn('thread not changed', String(error).slice(0, 120));
    put(before);
    return false;
  }
}

export async function deleteThread(id: string): Promise<boolean> {
  try {
    await chatApi.deleteThread(id);
  } catch (error) {
    log.warn('thread not deleted', String(error).slice(0, 120));
    return false;
  }
  forgetThread(id);
  return true;
}

/** It is deleted, here or elsewhere. */
export function forgetThread(id: string): void {
  setTurn(id, null);
  dropDraft(id);
  if (chat.get().currentId === id) newConversation();
  chat.update((now) => ({ ...now, threads: now.threads.filter((thread) => thread.id !== id) }));
}

/** Adds or replaces something that the thread has made or was given. */
export function putArtifact(threadId: string, artifact: ChatArtifact): void {
  changeOpen(threadId, (open) => ({ ...open, artifacts: withArtifact(open.artifacts, artifact) }));
}

export function putHandoff(threadId: string, messageId: string, createFlow: ChatHandoff): void {
  changeOpen(threadId, (open) => ({
    ...open,
    messages: open.messages.map((message) => (message.id === messageId ? { ...message, createFlow } : message)),
  }));
}

export function changeOpen(threadId: string, change: (open: OpenThread) => OpenThread): void {
  chat.update((now) => (now.open?.id === threadId ? { ...now, open: change(now.open) } : now));
}

/** Notes what a refusal says of how much the person can ask for. */
export function noteLimit({ code, resetsAt }: ChatRefusal): void {
  if (code === CHAT_LIMIT) chat.update((now) => ({ ...now, limit: { ...(resetsAt && { resetsAt }) } }));
  if (code === CHAT_GUEST_LIMIT) chat.update((now) => ({ ...now, guestDone: true }));
}
