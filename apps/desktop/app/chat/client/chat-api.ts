// The chat's requests. The service and the workspace on this computer answer the same addresses with the same bodies.
import type { ChatEvent, ChatSendBody } from '#shared/chat/chat-events.ts';
import type { ChatThread } from '#shared/chat/chat-thread.ts';
import type { MadePage } from '#shared/chat/routes.ts';
import { dataLines } from '../../core/service/ai-reply.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask, requestFor } from '../../core/service/ask.ts';
import { inOwnWords } from '../../core/service/in-own-words.ts';
import { isFromDevice, send } from './routed-send.ts';
import { upload } from './upload.ts';

/** The replies that are being written for this window. */
const streams = new Set<{ fromDevice: boolean; threadId?: string }>();

const COOKIES = { credentials: 'include' } as const;

export const chatApi = {
  async listThreads(workspaceId: string): Promise<readonly ChatThread[]> {
    return (await ask('GET /chat/threads', {}, { query: { workspaceId }, ...COOKIES })).threads;
  },

  openThread: (thread: string) => ask('GET /chat/threads/:thread', { thread }, COOKIES),

  updateThread: (thread: string, change: { title?: string; pinned?: boolean }) =>
    ask('PATCH /chat/threads/:thread', { thread }, { body: change, ...COOKIES }),

  deleteThread: (thread: string) => ask('DELETE /chat/threads/:thread', { thread }, COOKIES),

  /** Hears the whole reply. Fails with an `ApiError` when the message is refused, and as `fetch` does when it breaks off. */
  async send(body: ChatSendBody, hear: (event: ChatEvent) => void, signal: AbortSignal): Promise<void> {
    const answer = await send(...requestFor('POST /chat/send', {}, { body, signal }), true);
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
    if (!isHere) return ask('POST /chat/threads/:thread/stop', { thread: threadId }, { body: {}, ...COOKIES });
    const answer = await send(...requestFor('POST /chat/stop', {}, { body: { threadId } }));
    return answer.json().catch(() => ({ stopped: false }));
  },

  /** The page becomes one of the thread's cards. */
  recordPage: (thread: string, page: MadePage) =>
    ask('POST /chat/threads/:thread/page-artifacts', { thread }, { body: page, ...COOKIES }),

  recordVideo: (thread: string, video: { path: string; bytes?: number }) =>
    ask('POST /chat/threads/:thread/video-artifacts', { thread }, { body: video, ...COOKIES }),

  /** A new folder of the thread's own, for something that is built. */
  buildTarget: (thread: string, name: string) =>
    ask('POST /chat/threads/:thread/build-target', { thread }, { body: { name }, ...COOKIES }),

  /** Moves what the chat has made into Files. */
  saveArtifact: (artifact: string, destPath: string) =>
    ask('POST /chat/artifacts/:artifact/save', { artifact }, { body: { destPath }, ...COOKIES }),

  /** Puts a copy of an attached file into the thread's folder, where pages can be made beside it. Once: later it is the same copy. */
  copyArtifact: (artifact: string) =>
    ask('POST /chat/artifacts/:artifact/copy', { artifact }, { body: {}, ...COOKIES }),

  /** For the message that is being written. */
  upload,

  removeUpload: (attachment: string) => ask('DELETE /chat/attachments/:attachment', { attachment }, COOKIES),

  /** Which kind of film a message is to become. */
  videoChoice: (thread: string, messageId: string, kind: string) =>
    ask('POST /chat/threads/:thread/video-choice', { thread }, { body: { messageId, kind }, ...COOKIES }),

  /** Tells the service's people that a reply is wrong or harmful. */
  report: (report: { threadId: string; messageId: string; reason: string }) =>
    ask('POST /chat/reports', {}, { body: report, ...COOKIES }),
};

async function refusalIn(answer: Response): Promise<ApiError> {
  const data = await answer.json().catch(() => null);
  const message = inOwnWords(
    typeof data?.message === 'string' ? data.message : `The request failed (${answer.status}).`,
  );
  return new ApiError(answer.status, message, data);
}
