// A conversation with Vyr as windows see it.
import type { OutputSource, OutputTypeId } from '../page/making/output-types.ts';

export interface ChatThread {
  id: string;
  title: string;
  pinned: boolean;
  /** As ISO 8601, like every time here. */
  lastMessageAt: string;
  artifactCount?: number;
  workspaceId?: string;
}

/** A message that is handed over to the making of something. */
export interface CreateFlowHandoff {
  request: string;
  outputType: OutputTypeId;
  source: OutputSource;
  title: string;
  /** What the person has said before. */
  said?: string;
  mode?: 'cowrite';
  /** A film about these pages. */
  videoFrom?: { paths: unknown[] };
  /** A film of slides; the person chooses of what. */
  videoFromAsk?: true;
  /** A film; the person chooses the kind, and this one is proposed. */
  videoChoice?: string;
  /** Where it goes. */
  into?: { kind: string; path: string };
  intent?: string;
  /** The beginnings of the files that it is to be made of, for a maker that can't read them. */
  material?: string;
  /** What a recording says, word for word, and in which language. */
  script?: string;
  lang?: string;
}

/** What a message replies to. */
export interface ReplyQuote {
  messageId: string;
  role: 'assistant' | 'user';
  quote: string;
  /** Only a part of that message. */
  partial: boolean;
}

export interface ChatMessage {
  id: string;
  role: 'user' | 'assistant';
  content: string;
  status: 'streaming' | 'complete' | 'error';
  createdAt: string;
  createFlow: CreateFlowHandoff | null;
  replyTo: ReplyQuote | null;
  /** What the person could answer. */
  replies: string[];
  yesMode?: string;
  /** Links that were attached to what it answers. */
  materialIds?: readonly string[];
  errorCode: string | null;
}

export interface ChatArtifact {
  id: string;
  /** "page": a built page or a folder of them. "upload": what the person has attached. */
  kind: 'page' | 'file' | 'upload';
  name: string;
  mimeType: string;
  sizeBytes: number | null;
  path: string;
  /** The page that opens. */
  openPath: string | null;
  messageId: string | null;
  fileKind: string;
  /** It stands in Files, not only in the chat. */
  saved: boolean;
  savedAt: string | null;
  createdAt: string;
  thumbnailUrl: string | null;
  /** Of a page that an attached file was opened as, the file's card: it is that page, wherever it goes. */
  madeOf?: string;
}

export interface ChatAttachment {
  id: string;
  name: string;
  mimeType: string;
  sizeBytes: number;
  kind: string;
}
