// The chat's requests. The service and the workspace on this computer answer the same addresses with the same bodies.
import type { ChatEvent, ChatSendBody } from '#shared/chat/chat-events.ts';
import type { ChatArtifact, ChatMessage, ChatThread, CreateFlowHandoff } from '#shared/chat/chat-thread.ts';
import { dataLines } from '../../core/service/ai-reply.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { ApiError, apiFetch, credentialHeaders } from '../../core/service/api-client.ts';
import { isFromDevice, send } from './routed-send.ts';
import { upload } from './upload.ts';

export interface OpenedThread {
  thread: ChatThread;
  messages: readonly ChatMessage[];
  artifacts: readonly ChatArtifact[];
}

export interface MadePage {
  folderPath: string;
  openPath?: string;
  title: string;
  /** It lies in Files, not in the thread's own folder. */
  inFiles?: boolean;
}

/** The replies that are being written for this window. */
const streams = new Set<{ fromDevice: boolean; threadId?: string }>();

const call = <Answer>(method: string, path: string, body?: unknown) =>
  apiFetch<Answer>(method, `/chat/${path}`, body, { credentials: 'include' });
const threadPath = (threadId: string) => `threads/${encodeURIComponent(threadId)}`;

export const chatApi = {
  async listThreads(workspaceId: string): Promise<readonly ChatThread[]> {
    const query = new URLSearchParams({ workspaceId });
    return (await call<{ threads: ChatThread[] }>('GET', `threads?${query}`)).threads;
  },

  openThread: (threadId: string) => call<OpenedThread>('GET', threadPath(threadId)),

  updateThread: (threadId: string, change: { title?: string; pinned?: boolean }) =>
    call<ChatThread>('PATCH', threadPath(threadId), change),

  deleteThread: (threadId: string) => call('DELETE', threadPath(threadId)),

  /** Hears the whole reply. Fails with an `ApiError` when the message is refused, and as `fetch` does when it breaks off. */
  async send(body: ChatSendBody, hear: (event: ChatEvent) => void, signal: AbortSignal): Promise<void> {
    const options = {
      method: 'POST',
      credentials: 'include' as const,
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify(body),
      signal,
    };
    const answer = await send(`${apiBase()}/chat/send`, options, true);
    if (!answer.ok || !answer.body) throw await refusalIn(answer);
    const stream: { fromDevice: boolean; threadId?: string } = {
      fromDevice: isFromDevice(answer),
      threadId: body.threadId,
    };
    streams.add(stream);
    try {
      for await (const event of dataLines<ChatEvent>(answer.body)) {
        if (event.type === 'start') stream.threadId = event.thread.id;
        hear(event);
      }
    } finally {
      streams.delete(stream);
    }
  },

  /** Ends the reply that is being written in a thread; what was written stays. */
  async stop(threadId: string): Promise<{ stopped: boolean }> {
    const isHere = [...streams].some((one) => one.fromDevice && (one.threadId ?? threadId) === threadId);
    if (!isHere) return call('POST', `${threadPath(threadId)}/stop`, {});
    const answer = await send(`${apiBase()}/chat/stop`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify({ threadId }),
    });
    return answer.json().catch(() => ({ stopped: false }));
  },

  /** The page becomes one of the thread's cards. */
  recordPage: (threadId: string, page: MadePage) =>
    call<{ artifact: ChatArtifact }>('POST', `${threadPath(threadId)}/page-artifacts`, page),

  recordVideo: (threadId: string, video: { path: string; bytes?: number }) =>
    call<{ artifact: ChatArtifact }>('POST', `${threadPath(threadId)}/video-artifacts`, video),

  /** A new folder of the thread's own, for something that is built. */
  buildTarget: (threadId: string, name: string) =>
    call<{ folderPath: string }>('POST', `${threadPath(threadId)}/build-target`, { name }),

  /** Moves what the chat has made into Files. */
  saveArtifact: (artifactId: string, destPath: string) =>
    call<{ artifact: ChatArtifact }>('POST', `artifacts/${encodeURIComponent(artifactId)}/save`, { destPath }),

  /** Puts a copy of an attached file into the thread's folder, where pages can be made beside it. Once: later it is the same copy. */
  copyArtifact: (artifactId: string) =>
    call<{ path: string }>('POST', `artifacts/${encodeURIComponent(artifactId)}/copy`, {}),

  /** For the message that is being written. */
  upload,

  removeUpload: (attachmentId: string) => call('DELETE', `attachments/${encodeURIComponent(attachmentId)}`),

  /** Which kind of film a message is to become. */
  videoChoice: (threadId: string, messageId: string, kind: string) =>
    call<{ handoff: CreateFlowHandoff; materialIds: readonly string[] }>(
      'POST',
      `${threadPath(threadId)}/video-choice`,
      { messageId, kind },
    ),

  /** Tells the service's people that a reply is wrong or harmful. */
  report: (report: { threadId: string; messageId: string; reason: string }) => call('POST', 'reports', report),
};

async function refusalIn(answer: Response): Promise<ApiError> {
  const data = await answer.json().catch(() => null);
  const message = typeof data?.message === 'string' ? data.message : `The request failed (${answer.status}).`;
  return new ApiError(answer.status, message, data);
}
