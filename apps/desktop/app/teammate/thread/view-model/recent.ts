// The end of a long thread: its last rows come from the asks in which something has happened last.
import { askLastAt } from '#shared/teammate/lifecycle/live-state.ts';
import type { AskDecision, ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateThread } from './thread.ts';
import { time } from './waiting.ts';

/** The same thread with only those asks that the last `most` rows can be of. */
export function recentOf(
  thread: TeammateThread,
  most: number,
  decidedHere: Readonly<Record<string, AskDecision>>,
): TeammateThread {
  const { sent, received } = thread;
  if (sent.length + received.length <= most) return thread;
  const isDecided = ({ target }: ReceivedAsk) => Object.hasOwn(decidedHere, target.id);
  const times = [...sent.map(lastOfSent), ...received.map(lastOfReceived)].sort((a, b) => b - a);
  const since = times[most - 1]!;
  return {
    ...thread,
    sent: sent.filter((ask) => lastOfSent(ask) >= since),
    received: received.filter((ask) => lastOfReceived(ask) >= since || isDecided(ask)),
  };
}

/** Records are never changed in place, so each is read once. */
const known = new WeakMap<TeammateAsk | ReceivedAsk, number>();

function remembered<Ask extends TeammateAsk | ReceivedAsk>(read: (ask: Ask) => number) {
  return (ask: Ask): number => {
    let at = known.get(ask);
    if (at === undefined) known.set(ask, (at = read(ask)));
    return at;
  };
}

const lastOfSent = remembered((ask: TeammateAsk) =>
  Math.max(askLastAt(ask), ask.status === 'EXPIRED' ? time(ask.expiresAt) : 0),
);
const lastOfReceived = remembered(({ createdAt, target }: ReceivedAsk) =>
  Math.max(time(createdAt), time(target.decidedAt)),
);
