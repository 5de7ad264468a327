// What an answer hands over to be made: who makes it, whether that can still be taken up, and what is being made on this computer
// right now.

import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { isMainPageName, leafOf } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type {
  AiRuntimeExtension,
  PrivateMakeDeps,
  PrivateMakeProgress,
} from '../../generation/making/extension.ts';
import { chatApi } from '../client/chat-api.ts';
import { followMaking } from '../client/targets.ts';
import type { ChatCreateRequest } from '../create-request.ts';
import { type OpenThread, putArtifact } from './chat-store.ts';
import type { ChatHandoff } from './turn.ts';
import { isSame, letWait, noteBegun, waitingHandoffs } from './waiting-handoffs.ts';

/** What this computer makes for a conversation. */
export interface Cowriting {
  threadId: string;
  title: string;
  last?: PrivateMakeProgress;
  stop(): void;
}

export interface LastHandoff {
  messageId: string;
  handoff: ChatHandoff;
  /** Links that were attached for it. */
  materialIds: readonly string[];
}

export interface MakingHost {
  /** Null while nothing can be made. */
  cowriteDeps: { current: Omit<PrivateMakeDeps, 'signal'> | null };
  /** The file is there, and opens. */
  onMade(path: string, threadId: string): void;
}

/** One at a time; null while there is none. */
export const cowriting = createStore<Cowriting | null>(null);

const log = createLogger('chat');

export function lastHandoffOf(messages: readonly ChatMessage[]): LastHandoff | null {
  return handoffsOf(messages).at(-1) ?? null;
}

function handoffsOf(messages: readonly ChatMessage[]): LastHandoff[] {
  return messages.flatMap(({ id: messageId, createFlow: handoff, materialIds = [] }) =>
    handoff ? { messageId, handoff, materialIds } : [],
  );
}

export interface ResumeFacts {
  last: Pick<LastHandoff, 'messageId' | 'handoff'> | null;
  messages: readonly Pick<ChatMessage, 'id'>[];
  artifacts: readonly Pick<ChatArtifact, 'kind' | 'messageId'>[];
  /** The create flow runs in this conversation, a reply is written, or this computer makes something. */
  isBusy: boolean;
}

/** Nothing has come of the last hand-off yet. */
export function resumable({ last, messages, artifacts, isBusy }: ResumeFacts): boolean {
  if (!last || isBusy || isVideoHandoff(last.handoff)) return false;
  const from = messages.findIndex(({ id }) => id === last.messageId);
  const isLater = (messageId: string | null) =>
    !messageId || messages.findIndex(({ id }) => id === messageId) >= from;
  return !artifacts.some(({ kind, messageId }) => kind !== 'upload' && isLater(messageId));
}

/** What a conversation offers to make: what had to wait there comes first, in its order. */
export function offeredHandoff(
  { id: threadId, messages, artifacts }: OpenThread,
  isBusy: boolean,
  waiting = waitingHandoffs.get(),
): LastHandoff | null {
  const waits = ({ handoff: { request, title } }: LastHandoff) =>
    waiting.some((one) => isSame(one, { threadId, request, title }));
  const waited = isBusy ? undefined : handoffsOf(messages).find(waits);
  if (waited) return waited;
  const last = lastHandoffOf(messages);
  return resumable({ last, messages, artifacts, isBusy }) ? last : null;
}

/** It is made in the film's own steps. */
export function isVideoHandoff({ videoFrom, videoFromAsk, videoChoice }: ChatHandoff): boolean {
  return Boolean(videoFrom || videoFromAsk || videoChoice);
}

export function createRequestOf(
  threadId: string,
  { request, title, outputType, source, intent, into, mode, script, lang }: ChatHandoff,
  materialIds: readonly string[],
): ChatCreateRequest {
  return {
    request,
    title,
    outputType,
    source,
    materialIds,
    threadId,
    ...(intent === 'form' && { intent }),
    ...(mode === 'cowrite' && { mode }),
    ...(into && { into }),
    ...(script && { script, ...(lang && { lang }) }),
  };
}

/** Settles when the thing is there and open, or when it is clear that it won't be. */
export async function makeHandoffOnDevice(
  threadId: string,
  handoff: ChatHandoff,
  { makeFromChat }: AiRuntimeExtension,
  { cowriteDeps, onMade }: MakingHost,
): Promise<void> {
  const deps = cowriteDeps.current;
  if (!deps) return;
  if (cowriting.get()) {
    letWait({ threadId, ...handoff });
    showToast(t('chat.flow.busy'), { kind: 'info' });
    return;
  }
  noteBegun({ threadId, ...handoff });
  const ending = new AbortController();
  const { request, outputType, title, mode, source, script, lang, intent, material } = handoff;
  // It takes minutes.
  const into = handoff.into && { ...(handoff.into as { kind: 'page' | 'folder'; path: string }) };
  const endFollowing = into && followMaking(into);
  cowriting.set({ threadId, title, stop: () => ending.abort() });
  const made = await makeFromChat(
    {
      threadId,
      request,
      outputType,
      title,
      source: source as 'given',
      mode: mode === 'cowrite' ? 'cowrite' : 'build',
      ...(into && { into }),
      ...(intent === 'form' && { intent }),
      ...(material && { material }),
      ...(script && { script, ...(lang && { lang }) }),
    },
    { ...deps, signal: ending.signal },
    (last) => cowriting.update((now) => (now?.threadId === threadId ? { ...now, last } : now)),
  ).catch((error) => {
    if (!ending.signal.aborted) log.warn('[chat-private-make] not made', String(error).slice(0, 120));
    return null;
  });
  endFollowing?.();
  cowriting.set(null);
  if (!made) {
    if (!ending.signal.aborted) showToast(t('chat.cowrite.failed'), { kind: 'error', code: 'make_failed' });
    return;
  }
  if (made === 'blocked') return;
  await recordMade(threadId, { ...made, inFiles: true });
  onMade(made.path, threadId);
}

/** The thing becomes a card of the conversation. Two things made in one folder have a card each. */
export async function recordMade(
  threadId: string,
  { path, folderPath, title, inFiles }: { path: string; folderPath: string; title: string; inFiles?: boolean },
): Promise<ChatArtifact | null> {
  const isFoldersOwn = isMainPageName(leafOf(path));
  const page = { folderPath: isFoldersOwn ? folderPath : path, openPath: path, title, inFiles };
  try {
    const { artifact } = await chatApi.recordPage(threadId, page);
    putArtifact(threadId, artifact);
    return artifact;
  } catch (error) {
    log.warn('[chat-private-make] record failed', String(error).slice(0, 120));
    return null;
  }
}
