// Sends a message and hears the reply. The message shows at once. If the thread never takes it, it goes back to where it was typed.
import type { ChatEvent, ChatSendBody, SentTarget } from '#shared/chat/chat-events.ts';
import type { ChatMessage } from '#shared/chat/chat-thread.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { reasonFor, statusOf } from '../../core/service/network-error.ts';
import { actOrTell } from '../../core/service/use-action.ts';
import { CHAT_FILED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { chatApi } from '../client/chat-api.ts';
import { resilient } from '../client/resilient.ts';
import { moveFlow } from '../video/flow-state.ts';
import {
  changeOpen,
  chat,
  forgetThread,
  isAnsweredElsewhere,
  isSending,
  keepThread,
  noteLimit,
  openThread,
  putArtifact,
  refresh,
  setTurn,
  threadKey,
  turnIn,
} from './chat-store.ts';
import { changeDraft, type DraftRefusal, draftOf, giveBack, type HeldAttachment, moveDraft } from './drafts.ts';
import { keepWordsFor } from './kept-words.ts';
import { type ChatHandoff, type ChatReplyRef, heard, newTurn, withMessage } from './turn.ts';

export interface OutgoingMessage {
  content: string;
  /** Those that are ready. */
  attachments: readonly HeldAttachment[];
  replyTo: ChatReplyRef | null;
  target?: SentTarget;
  accept?: string;
  intent?: 'help';
  materialIds?: readonly string[];
}

export interface SentMessage {
  threadId: string;
  /** The reply has handed this over to the making of something. */
  createFlow?: ChatHandoff;
  materialIds: readonly string[];
}

/** All replies that are being heard. */
const running = new Set<AbortController>();
/** By the turn's key: ends a request that the thread hasn't taken yet. */
const unsent = new Map<string, AbortController>();
/** Where the browser draws nothing, words still come in. */
const LONGEST_GATHER_MS = 200;
const LONGEST_BREAK_MS = 5 * 60_000;

const FORGOTTEN = new DOMException('Somebody has signed out', 'AbortError');

const log = createLogger('chat');

/** Settles when the reply has ended; with null when the message wasn't sent, and lies in the draft again. */
export async function sendMessage(message: OutgoingMessage): Promise<SentMessage | null> {
  const { workspaceId, currentId, open } = chat.get();
  let key = threadKey();
  if (isSending(key)) return null;
  const begunAt = new Date();
  const { replyTo, accept } = message;
  const files = message.attachments.flatMap(({ attachment }) => attachment ?? []);
  const body = bodyOf(message, workspaceId, currentId);
  const { content } = body;
  setTurn(key, newTurn({ content, replyTo, at: begunAt.toISOString(), accept }, files));
  chat.update((now) => ({ ...now, limit: null }));

  const ending = new AbortController();
  unsent.set(key, ending);
  running.add(ending);
  let isTaken = false;
  let last: ChatMessage | undefined;
  let taken: readonly string[] = [];

  const words = gathered((text) => take({ type: 'delta', text }));
  const take = (event: ChatEvent) => {
    const turn = turnIn(key);
    if (turn) setTurn(key, heard(turn, event, Date.now()));
  };
  const hear = (event: ChatEvent) => {
    if (event.type === 'delta') return words.add(event.text);
    words.flush();
    if (event.type === 'start') {
      isTaken = true;
      unsent.delete(key);
      key = begin(key, event, workspaceId);
    }
    take(event);
    if (event.type === 'artifact') {
      putArtifact(key, event.artifact);
      if (event.artifact.savedAt) sendWindowEvent(CHAT_FILED_EVENT, event.artifact.path);
    }
    if (event.type === 'error') noteLimit(event);
    if (event.type !== 'done') return;
    last = event.message;
    taken = event.materialIds ?? [];
    changeOpen(key, (open) => ({ ...open, messages: withMessage(open.messages, event.message) }));
  };

  let failure: unknown;
  try {
    await chatApi.send(body, hear, ending.signal);
  } catch (error) {
    failure = error;
  }
  running.delete(ending);
  if (ending.signal.reason === FORGOTTEN) return null;
  words.flush();
  unsent.delete(key);
  const turn = turnIn(key);
  // The conversation was deleted meanwhile.
  if (!turn && isTaken) return null;

  if (!turn?.turnId) {
    const before = open?.messages.findLast(({ role }) => role === 'user')?.id;
    const found = failure instanceof ApiError ? null : await foundAfterAll(currentId, content, begunAt, before);
    setTurn(key, null);
    if (found) {
      moveDraft(key, found);
      await (threadKey() === key ? openThread(found) : refresh(found));
      return { threadId: found, materialIds: [] };
    }
    const isStopped = ending.signal.aborted;
    await comeBack(message, { key, workspaceId, currentId, failure: failure ?? turn?.error, isStopped });
    return null;
  }
  if (!last) {
    log.warn('the reply broke off', String(failure ?? 'without an end').slice(0, 120));
    setTurn(key, { ...turn, done: true, error: turn.error ?? 'broken', making: [] });
    void findWhole(key);
  }
  // Its cards lie in the thread now.
  if (files.length > 0) void refresh(key);
  const createFlow = last?.createFlow ?? (last ? turn.createFlow : undefined);
  return { threadId: key, ...(createFlow && { createFlow }), materialIds: taken };
}

function bodyOf(message: OutgoingMessage, workspaceId: string, threadId: string | null): ChatSendBody {
  const { attachments, replyTo, target, accept, intent } = message;
  const links = attachments.filter(({ materialId }) => materialId);
  const materialIds = [...(message.materialIds ?? []), ...links.map(({ materialId }) => materialId!)];
  return {
    content: message.content || links.map(({ name }) => name).join('\n'),
    attachments: attachments.flatMap(({ attachment }) => attachment?.id ?? []),
    ...(workspaceId && { workspaceId }),
    ...(threadId && { threadId }),
    ...(replyTo && {
      replyTo: { messageId: replyTo.messageId, ...(replyTo.partial && { quote: replyTo.quote }) },
    }),
    ...(target && { target }),
    ...(accept && { accept }),
    ...(intent && { intent }),
    ...(materialIds.length > 0 && { materialIds }),
  };
}

interface Failed {
  key: string;
  workspaceId: string;
  currentId: string | null;
  failure: unknown;
  /** By the person, who needn't be told. */
  isStopped: boolean;
}

/** The thread never had the message: it lies in the draft again, or in that of a new conversation where this one is gone. */
async function comeBack(
  message: OutgoingMessage,
  { key, workspaceId, currentId, failure, isStopped }: Failed,
): Promise<void> {
  if (statusOf(failure) === 404 && currentId && (await isDeleted(currentId))) {
    beginAnew(currentId, workspaceId, message);
    return;
  }
  if (failure instanceof ApiError) noteLimit((failure.data ?? {}) as object);
  const refusal = isStopped ? null : refusalOf(failure);
  if (refusal) log.warn('message not sent', { code: refusal.code });
  const { content: text, replyTo, attachments } = message;
  takeBack(key, workspaceId, { text, replyTo, attachments }, refusal);
}

/** Nobody hears them any more, and nothing comes back. */
export function forgetReplies(): void {
  for (const ending of running) ending.abort(FORGOTTEN);
}

/** Before the thread has taken the message this takes it back. */
export async function stopReply(key = threadKey()): Promise<void> {
  const early = unsent.get(key);
  if (early) early.abort();
  else if (isSending(key) || (key === threadKey() && isAnsweredElsewhere())) {
    await actOrTell('chat-stop', () => chatApi.stop(key), t('chat.stopNotSent'));
    if (!isSending(key)) await refresh(key);
  }
}

/** What can't be sent lies where it was typed, or in the new conversation that has taken the place of that one. */
function takeBack(
  key: string,
  workspaceId: string,
  message: Parameters<typeof giveBack>[1],
  refusal: DraftRefusal | null,
): void {
  const now = chat.get();
  const home = key.startsWith('new:') ? `new:${now.newest}` : key;
  if (home === key) {
    giveBack(key, message, refusal);
    return;
  }
  const text = [message.text, draftOf(key).text].filter((words) => words.trim()).join('\n');
  // It goes along, and isn't kept twice.
  changeDraft(key, { text: '' });
  if (now.workspaceId === workspaceId) giveBack(home, { ...message, text }, refusal);
  else keepWordsFor(workspaceId, { ...message, text });
}

function isDeleted(threadId: string): Promise<boolean> {
  return chatApi.openThread(threadId).then(
    () => false,
    (error) => statusOf(error) === 404,
  );
}

/** The conversation was deleted elsewhere: what was written for it waits in a new one. */
function beginAnew(threadId: string, workspaceId: string, { content, attachments }: OutgoingMessage): void {
  const since = draftOf(threadId);
  const left = {
    text: [content, since.text].filter((words) => words.trim()).join('\n'),
    attachments: [...attachments, ...since.attachments],
    replyTo: null,
  };
  forgetThread(threadId);
  const now = chat.get();
  if (now.workspaceId === workspaceId) giveBack(`new:${now.newest}`, left, { code: 'deleted', message: '' });
  else keepWordsFor(workspaceId, left);
}

/** The thread has the message. Gives the key that the turn goes by from now on. */
function begin(
  key: string,
  { thread, message }: Extract<ChatEvent, { type: 'start' }>,
  workspaceId: string,
): string {
  const turn = turnIn(key);
  if (chat.get().workspaceId === workspaceId) keepThread(thread);
  if (key !== thread.id) {
    const isOpen = threadKey() === key;
    setTurn(key, null);
    // What was typed since belongs to it, wherever the person is by now.
    moveDraft(key, thread.id);
    if (isOpen) {
      moveFlow(key, thread.id);
      const open = { id: thread.id, messages: [], artifacts: [] };
      chat.update((now) => ({ ...now, currentId: thread.id, newest: now.newest + 1, open }));
    }
  }
  if (turn) setTurn(thread.id, turn);
  changeOpen(thread.id, (open) => ({ ...open, messages: withMessage(open.messages, message) }));
  // The files lie in the thread now. One that was there before may have more in it, said on another device.
  if (key === thread.id || (turn && turn.attachments.length > 0)) void refresh(thread.id);
  return thread.id;
}

/** The service writes on when only the line has broken: as soon as that is back, the thread has the whole reply. */
async function findWhole(threadId: string): Promise<void> {
  const until = Date.now() + LONGEST_BREAK_MS;
  await resilient(() => chatApi.openThread(threadId), undefined, until).then(
    () => refresh(threadId),
    () => {},
  );
}

/** No answer came, but the message may have arrived. */
async function foundAfterAll(
  threadId: string,
  content: string,
  begunAt: Date,
  before: string | undefined,
): Promise<string | null> {
  try {
    const id = threadId || (await newestSince(begunAt));
    if (!id) return null;
    const { messages } = await chatApi.openThread(id);
    const said = messages.findLast(({ role }) => role === 'user');
    // Somebody may say the same thing twice.
    const isNew = said?.content === content && said.id !== before && isSince(said.createdAt, begunAt);
    return isNew ? id : null;
  } catch {
    return null;
  }
}

async function newestSince(begunAt: Date): Promise<string | undefined> {
  const { workspaceId, threads } = chat.get();
  const known = new Set(threads.map(({ id }) => id));
  const [newest] = await chatApi.listThreads(workspaceId);
  return newest && !known.has(newest.id) && isSince(newest.lastMessageAt, begunAt) ? newest.id : undefined;
}

/** The service's clock may be a little behind. */
function isSince(time: string, begunAt: Date): boolean {
  return Date.parse(time) >= begunAt.getTime() - 60_000;
}

function refusalOf(failure: unknown): DraftRefusal {
  if (typeof failure === 'string') return { code: failure, message: '' };
  if (!(failure instanceof ApiError)) return { code: 'unreachable', message: '' };
  const { code } = (failure.data ?? {}) as { code?: string };
  return { code: code ?? String(failure.status), message: reasonFor(failure, '') };
}

/** Pieces of text, together once for each picture that the browser draws. */
function gathered(take: (text: string) => void) {
  let text = '';
  let frame = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const flush = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    timer = undefined;
    if (text) take(text);
    text = '';
  };
  return {
    flush,
    add(piece: string) {
      text += piece;
      if (timer !== undefined) return;
      frame = requestAnimationFrame(flush);
      timer = setTimeout(flush, LONGEST_GATHER_MS);
    },
  };
}
