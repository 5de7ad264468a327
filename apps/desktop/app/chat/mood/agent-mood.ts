// The state of a turn as faces need it: a finished turn is "done" for a moment longer, also once its answer stands among
// the messages.

import { useEffect, useState } from 'react';
import type { ChatMessage } from '#shared/chat/chat-thread.ts';
import type { ChatTurn } from '../store/turn.ts';

export const AGENT_DONE_MS = 1500;

export interface AgentMood {
  turn: 'idle' | 'thinking' | 'writing' | 'done';
  /** When the turn was done, as `Date.now()`. */
  doneAt: number | null;
  /** The message that has just taken over from a finished turn. */
  landedId: string | null;
  /** The newest answer, while none is being written. */
  liveId: string | null;
}

export interface MoodMemory {
  wasLive: boolean;
  doneAt: number | null;
  landing: { id: string; doneAt: number } | null;
}

type Turn = Pick<ChatTurn, 'turnId' | 'text' | 'done' | 'error'> | undefined;
type Messages = readonly Pick<ChatMessage, 'id' | 'role'>[];

export const NO_MOOD: MoodMemory = { wasLive: false, doneAt: null, landing: null };

export function useAgentMood(turn: Turn, messages: Messages): AgentMood {
  const [memory, setMemory] = useState(NO_MOOD);
  const next = moodAfter(memory, turn, messages, Date.now());
  if (next !== memory) setMemory(next);
  const { landing, doneAt } = next;
  useEffect(() => {
    if (!landing) return;
    const left = Math.max(0, landing.doneAt + AGENT_DONE_MS - Date.now());
    const timer = setTimeout(() => setMemory((now) => ({ ...now, landing: null })), left + 40);
    return () => clearTimeout(timer);
  }, [landing]);
  const live = isLive(turn, messages) ? turn : undefined;
  return {
    turn: stateOf(live),
    doneAt: live ? doneAt : (landing?.doneAt ?? null),
    landedId: landing?.id ?? null,
    liveId: live ? null : (lastAnswer(messages)?.id ?? null),
  };
}

/** Answers the same memory when nothing has changed. */
export function moodAfter(before: MoodMemory, turn: Turn, messages: Messages, now: number): MoodMemory {
  const isNowLive = isLive(turn, messages);
  let { doneAt, landing } = before;
  if (turn && !turn.done) {
    doneAt = null;
    landing = null;
  } else if (turn && !turn.error && (isNowLive || before.wasLive)) doneAt ??= now;
  if (before.wasLive && !isNowLive) {
    const last = lastAnswer(messages);
    if (last && doneAt !== null && now - doneAt < AGENT_DONE_MS) landing = { id: last.id, doneAt };
    doneAt = null;
  }
  // Somebody may have gone to another conversation.
  if (landing && lastAnswer(messages)?.id !== landing.id) landing = null;
  const isSame = before.wasLive === isNowLive && before.doneAt === doneAt && before.landing === landing;
  return isSame ? before : { wasLive: isNowLive, doneAt, landing };
}

/** Until its answer stands among the messages. */
function isLive(turn: Turn, messages: Messages): boolean {
  if (!turn) return false;
  return !turn.done || Boolean(turn.error) || !messages.some(({ id }) => id === turn.turnId);
}

function stateOf(turn: Turn): AgentMood['turn'] {
  if (!turn || (turn.done && turn.error)) return 'idle';
  if (turn.done) return 'done';
  return turn.text ? 'writing' : 'thinking';
}

function lastAnswer(messages: Messages) {
  return messages.findLast(({ role }) => role === 'assistant');
}
