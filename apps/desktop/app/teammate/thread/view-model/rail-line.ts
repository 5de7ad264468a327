// What a thread's row in the rail says of it: an ask that waits on the person, else what has happened last.
import { askCardView } from '#shared/teammate/lifecycle/stages.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateThread, ThreadKind } from './thread.ts';
import { hasDelivery, outcomeAt, time, waitsOnMe } from './waiting.ts';

export type RailLine =
  | { k: 'asks'; name: string; text: string }
  | { k: 'arrived'; name: string; deliveryId: string }
  | { k: 'waiting' | 'couldnt'; name: string }
  | { k: 'sent'; name: string; auto: boolean; targetId: string }
  | { k: 'declined' }
  | { k: 'empty'; kind: ThreadKind };

export interface RailLineContext {
  now: number;
  deviceId: string | null;
}

interface LineEvent {
  at: number;
  line: RailLine;
}

export function railLine(thread: TeammateThread, { now, deviceId }: RailLineContext): RailLine {
  const { sent, received, open, kind } = thread;
  // `open` counts them: most threads have none, and need no look through all.
  const waiting = open ? received.find((ask) => waitsOnMe(ask, deviceId, now)) : undefined;
  if (waiting) return { k: 'asks', name: waiting.requester.displayName, text: waiting.text };
  let newest: LineEvent | null = null;
  const gather = (events: readonly LineEvent[]): void => {
    for (const event of events) if (!newest || event.at > newest.at) newest = event;
  };
  for (const ask of sent) gather(eventsOfSent(ask, thread.name));
  for (const ask of received) gather(eventsOfReceived(ask));
  return (newest as LineEvent | null)?.line ?? { k: 'empty', kind };
}

function eventsOfSent(ask: TeammateAsk, threadName: string): LineEvent[] {
  const { origin, targets, createdAt } = ask;
  const arrived = targets.filter(hasDelivery).map(
    ({ ownerName, delivery, decidedAt }): LineEvent => ({
      at: outcomeAt(ask, decidedAt),
      line: { k: 'arrived', name: ownerName, deliveryId: delivery!.id },
    }),
  );
  if (origin === 'gift') return arrived;
  const { open, stage, who } = askCardView(ask);
  const [first] = targets;
  const name = who?.name ?? first?.ownerName ?? threadName;
  return [
    ...(open ? [{ at: time(createdAt), line: { k: 'waiting', name } as const }] : []),
    ...arrived,
    ...(stage === 'declined'
      ? [{ at: outcomeAt(ask, first?.decidedAt), line: { k: 'couldnt', name } as const }]
      : []),
  ];
}

function eventsOfReceived(ask: ReceivedAsk): LineEvent[] {
  const { id: targetId, status, decidedAt, auto = false } = ask.target;
  const at = outcomeAt(ask, decidedAt);
  if (status === 'DECLINED') return [{ at, line: { k: 'declined' } }];
  if (status !== 'SENT' && status !== 'APPROVED') return [];
  return [{ at, line: { k: 'sent', name: ask.requester.displayName, auto, targetId } }];
}
