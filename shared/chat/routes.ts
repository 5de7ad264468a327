// The routes of conversations. The service and the workspace on this computer answer them alike.
import type { ChatSendBody } from './chat-events.ts';
import type {
  ChatArtifact,
  ChatAttachment,
  ChatMessage,
  ChatThread,
  CreateFlowHandoff,
} from './chat-thread.ts';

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
  /** The card of the file that it was made of. */
  madeOf?: string;
}

export interface AttachedFile {
  workspaceId: string;
  fileName: string;
  contentType: string;
}

interface Read {
  /** What the window has read of a document, for a service that can't. */
  extractedText?: string;
}

type Nothing = Record<string, never>;

interface Card {
  artifact: ChatArtifact;
}

export interface ChatRoutes {
  'GET /chat/threads': { query: { workspaceId: string }; answer: { threads: ChatThread[] } };
  'GET /chat/threads/:thread': { answer: OpenedThread };
  'PATCH /chat/threads/:thread': { body: { title?: string; pinned?: boolean }; answer: ChatThread };
  'DELETE /chat/threads/:thread': { answer: unknown };
  /** Answers a stream of `ChatEvent`s. */
  'POST /chat/send': { body: ChatSendBody; answer: unknown };
  /** Ends the reply that is being written. */
  'POST /chat/threads/:thread/stop': { body: Nothing; answer: { stopped: boolean } };
  /** The same, of a reply that the model of this computer writes. */
  'POST /chat/stop': { body: { threadId: string }; answer: { stopped: boolean } };
  'POST /chat/threads/:thread/page-artifacts': { body: MadePage; answer: Card };
  'POST /chat/threads/:thread/video-artifacts': { body: { path: string; bytes?: number }; answer: Card };
  'POST /chat/threads/:thread/build-target': { body: { name: string }; answer: { folderPath: string } };
  'POST /chat/threads/:thread/video-choice': {
    body: { messageId: string; kind: string };
    answer: { handoff: CreateFlowHandoff; materialIds: readonly string[] };
  };
  'POST /chat/artifacts/:artifact/save': { body: { destPath: string }; answer: Card };
  'POST /chat/artifacts/:artifact/copy': { body: Nothing; answer: { path: string } };
  'POST /chat/attachments': {
    body: AttachedFile & Read & { dataBase64: string };
    answer: { attachment: ChatAttachment };
  };
  'DELETE /chat/attachments/:attachment': { answer: unknown };
  /** For a large one, whose pieces go to "/uploads". */
  'POST /chat/attachments/upload-init': {
    body: AttachedFile & { totalSize: number };
    answer: { uploadId: string; chunkSize: number; totalChunks: number };
  };
  'POST /chat/attachments/upload-complete': {
    body: Read & { workspaceId: string; uploadId: string };
    answer: { attachment: ChatAttachment };
  };
  'POST /chat/reports': { body: { threadId: string; messageId: string; reason: string }; answer: unknown };
}
