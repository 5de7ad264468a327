// What is said to the chat, and what a window hears while the reply is written: one server-sent event each. A window passes over
// events that it doesn't know.
import type { ChatArtifact, ChatMessage, ChatThread, CreateFlowHandoff } from './chat-thread.ts';

/** The body of "/chat/send". Without a thread a new one begins. */
export interface ChatSendBody {
  workspaceId?: string;
  threadId?: string;
  content: string;
  /** Ids of attachments that weren't sent before. */
  attachments?: readonly string[];
  /** Without a quote it is the whole message. */
  replyTo?: { messageId: string; quote?: string };
  /** Where the turn builds; with the entry alone, how the chat was entered. */
  target?: SentTarget;
  /** The mode that the person has chosen: "cowrite", "build" or none. */
  accept?: string;
  intent?: 'help';
  /** Links that were attached. Only the service takes them. */
  materialIds?: readonly string[];
}

export interface SentTarget {
  /** Without the workspace's slug; empty for its top. */
  folder?: string;
  kind?: string;
  mode?: string;
  entry?: string;
}

export type ChatEvent =
  | { type: 'start'; thread: ChatThread; message: ChatMessage; turnId: string }
  | { type: 'delta'; text: string }
  /** What was written until now was thinking aloud. */
  | { type: 'retract' }
  | { type: 'activity'; kind: ChatActivity }
  /** Something of this kind is being made; its artifact or an end of the turn follows. */
  | { type: 'making'; kind: string }
  | { type: 'artifact'; artifact: ChatArtifact }
  | { type: 'createFlow'; createFlow: CreateFlowHandoff }
  | { type: 'done'; message: ChatMessage; materialIds?: readonly string[] }
  | ({ type: 'error' } & ChatRefusal);

export type ChatActivity = 'search' | 'read';

/** An answer that refuses a message has the same fields. */
export interface ChatRefusal {
  code?: string;
  /** With the code "chat_limit". */
  resetsAt?: string;
}

export const CHAT_LIMIT = 'chat_limit';
export const CHAT_GUEST_LIMIT = 'chat_guest_limit';
