// The live turn: a message and the reply to it while that is written, and for a while afterwards. Only what shows the reply hears
// of its changes.
import type { ChatActivity, ChatEvent } from '#shared/chat/chat-events.ts';
import type {
  ChatArtifact,
  ChatAttachment,
  ChatMessage,
  CreateFlowHandoff,
  ReplyQuote,
} from '#shared/chat/chat-thread.ts';

export type ChatHandoff = CreateFlowHandoff;
export type ChatReplyRef = Omit<ReplyQuote, 'partial'> & { partial?: boolean };

export interface ChatTurn {
  /** The id of the message that it becomes; empty until the thread has taken the person's message. */
  turnId: string;
  /** The person's message, as it is shown until the thread holds it. */
  said: { content: string; replyTo: ChatReplyRef | null; at: string; accept?: string };
  attachments: readonly ChatAttachment[];
  text: string;
  /** The reply is written, or nothing more of it comes. */
  done: boolean;
  /** Why it ended too early. */
  error?: string;
  artifacts: readonly ChatArtifact[];
  createFlow?: ChatHandoff;
  making: readonly { kind: string }[];
  activity?: { kind: ChatActivity; at: number };
}

export function newTurn(said: ChatTurn['said'], attachments: readonly ChatAttachment[]): ChatTurn {
  return { turnId: '', said, attachments, text: '', done: false, artifacts: [], making: [] };
}

/** What an event makes of the turn. */
export function heard(turn: ChatTurn, event: ChatEvent, now: number): ChatTurn {
  switch (event.type) {
    case 'start':
      return { ...turn, turnId: event.turnId };
    case 'delta':
      return { ...turn, text: turn.text + event.text };
    case 'retract':
      return { ...turn, text: '' };
    case 'activity':
      return { ...turn, activity: { kind: event.kind, at: now } };
    case 'making':
      // One after the other: an earlier one that came to nothing is over.
      return { ...turn, making: [{ kind: event.kind }] };
    case 'artifact':
      return { ...turn, artifacts: withArtifact(turn.artifacts, event.artifact), making: turn.making.slice(1) };
    case 'createFlow':
      return { ...turn, createFlow: event.createFlow, making: turn.making.slice(1) };
    case 'error':
      return { ...turn, error: event.code || 'error' };
    case 'done':
      return { ...turn, text: event.message.content, done: true, making: [] };
    default:
      return turn;
  }
}

/** In place of the one with the same id, else as the last. */
export function withArtifact(
  artifacts: readonly ChatArtifact[],
  artifact: ChatArtifact,
): readonly ChatArtifact[] {
  const at = artifacts.findIndex(({ id }) => id === artifact.id);
  return at < 0 ? [...artifacts, artifact] : artifacts.with(at, artifact);
}

export function withMessage(messages: readonly ChatMessage[], message: ChatMessage): readonly ChatMessage[] {
  const at = messages.findIndex(({ id }) => id === message.id);
  return at < 0 ? [...messages, message] : messages.with(at, message);
}
