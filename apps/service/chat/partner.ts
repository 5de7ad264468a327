// Writes the replies of the sample chat, by the steps that a real model takes: it reads the message, calls its tools, and answers
// piece by piece.
import type { DeviceToolAnswer, DeviceTurn, DeviceTurnEnd } from '#shared/chat/device-turn.ts';
import { toolEvent } from '#shared/chat/tool-events.ts';
import { scriptedReply } from './scripted-reply.ts';

export type Post = (path: string, body: object) => Promise<unknown>;

export interface WritingReply {
  post: Post;
  send(event: object): void;
  signal: AbortSignal;
  /** Awaited before each piece, with how much has been sent. */
  pace(sent: number): Promise<unknown>;
}

const PIECE = 12;

export async function beginTurn(post: Post, body: object): Promise<DeviceTurn> {
  return (await post('/chat/device/begin', body)) as DeviceTurn;
}

/** Never fails: how it went is the last event. */
export async function writeReply(turn: DeviceTurn, { post, send, signal, pace }: WritingReply): Promise<void> {
  const steps = `/chat/device/${turn.turnId}`;
  const end: DeviceTurnEnd = { text: '', replies: [], status: 'complete' };
  const pass = (events: readonly object[] = []) => {
    for (const event of events) send(event);
  };
  pass(turn.events);
  try {
    await pace(0);
    const { text, replies } = await scriptedReply(turn, async (name, input) => {
      send(toolEvent(name, input));
      await pace(0);
      signal.throwIfAborted();
      const { content, events } = (await post(`${steps}/tool`, { name, input })) as DeviceToolAnswer;
      pass(events);
      return content;
    });
    for (let at = 0; at < text.length; at += PIECE) {
      await pace(at / text.length);
      signal.throwIfAborted();
      const piece = text.slice(at, at + PIECE);
      end.text += piece;
      send({ type: 'delta', text: piece });
    }
    end.replies = replies;
  } catch {
    end.status = signal.aborted ? 'stopped' : 'error';
    if (!signal.aborted) send({ type: 'error', code: 'device' });
  }
  // A thread that was deleted meanwhile has no reply to keep.
  const last = (await post(`${steps}/finish`, end).catch(() => null)) as { events?: object[] } | null;
  pass(last?.events);
}
