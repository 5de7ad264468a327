// The end of a long thread: its last rows come from the asks in which something has happened last.
import { askLastAt } from '#shared/teammate/lifecycle/live-state.ts';
import type { AskDecision, ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { remembered } from './remembered.ts';
import type { TeammateThread } from './thread.ts';
import { time } from './waiting.ts';

/** The same thread with only those asks that the last `most` rows can be of. */
export function recentOf(
  thread: TeammateThread,
  most: number,
  decidedHere: Readonly<Record<string, AskDecision>>,
): TeammateThread {
  const { sent, received, kind } = thread;
  if (sent.length + received.length <= most) return thread;
  const isDecided = ({ target }: ReceivedAsk) => Object.hasOwn(decidedHere, target.id);
  // Each ask has a row of its own at the time when it was made. What else it has may be told or not.
  const times = [...sent.filter(({ origin }) => origin !== 'gift'), ...(kind === 'self' ? [] : received)]
    .map(madeAt)
    .sort((a, b) => b - a);
  const since = times[most - 1] ?? 0;
  return {
    ...thread,
    sent: sent.filter((ask) => lastOfSent(ask) >= since),
    received: received.filter((ask) => lastOfReceived(ask) >= since || isDecided(ask)),
  };
}

const madeAt = remembered(({ createdAt }: TeammateAsk | ReceivedAsk) => time(createdAt));

/** Nothing of it is later. */
const lastOfSent = remembered((ask: TeammateAsk) =>
  Math.max(askLastAt(ask), ask.status === 'EXPIRED' ? time(ask.expiresAt) : 0),
);
const lastOfReceived = remembered(({ createdAt, target }: ReceivedAsk) =>
  Math.max(time(createdAt), time(target.decidedAt)),
);
