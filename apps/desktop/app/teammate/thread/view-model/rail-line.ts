// What a thread's row in the rail says of it: an ask that waits on the person, else what has happened last.
import { askCardView } from '#shared/teammate/lifecycle/stages.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { remembered } from './remembered.ts';
import { answeredByLater, sentForLater } from './repeats.ts';
import type { TeammateThread, ThreadKind } from './thread.ts';
import { hasDelivery, outcomeAt, time, waitsOnMe } from './waiting.ts';

export type RailLine =
  | { k: 'asks'; name: string; text: string }
  | { k: 'arrived'; name: string; deliveryId: string }
  | { k: 'waiting' | 'couldnt'; name: string }
  | { k: 'sent'; name: string; auto: boolean; targetId: string }
  | { k: 'declined' }
  /** It ended without the person, as an ask does that was taken back. */
  | { k: 'over' }
  | { k: 'empty'; kind: ThreadKind };

export interface RailLineContext {
  now: number;
  deviceId: string | null;
}

interface LineEvent {
  at: number;
  line: RailLine;
  /** A later ask for the same thing was answered in that thread: this one's end is no news. */
  isRepeated?(thread: TeammateThread): boolean;
}

export function railLine(thread: TeammateThread, { now, deviceId }: RailLineContext): RailLine {
  const { sent, received, open, kind, name } = thread;
  // `open` counts them: most threads have none, and need no look through all.
  const waiting = open ? received.find((ask) => waitsOnMe(ask, deviceId, now)) : undefined;
  if (waiting) return { k: 'asks', name: waiting.requester.displayName, text: waiting.text };
  const { line } = newest([...sent.map(lastOfSent), ...received.map(lastOfReceived)], thread) ?? {};
  if (!line) return { k: 'empty', kind };
  return 'name' in line && !line.name ? { ...line, name } : line;
}

/** Without a name where a whole team was asked that has nobody. */
const lastOfSent = remembered((ask: TeammateAsk): LineEvent | null => {
  const { origin, targets, createdAt } = ask;
  const arrived = targets.filter(hasDelivery).map(
    ({ ownerName, delivery, decidedAt }): LineEvent => ({
      at: outcomeAt(ask, decidedAt),
      line: { k: 'arrived', name: ownerName, deliveryId: delivery!.id },
    }),
  );
  if (origin === 'gift') return newest(arrived);
  const { open, stage, who } = askCardView(ask);
  const [first] = targets;
  const name = who?.name ?? first?.ownerName ?? '';
  return newest([
    open ? { at: time(createdAt), line: { k: 'waiting', name } } : null,
    ...arrived,
    stage === 'declined'
      ? {
          at: outcomeAt(ask, first?.decidedAt),
          line: { k: 'couldnt', name },
          isRepeated: (thread) => answeredByLater(ask, thread.sent),
        }
      : null,
  ]);
});

const lastOfReceived = remembered((ask: ReceivedAsk): LineEvent | null => {
  const { id: targetId, status, decidedAt, auto = false } = ask.target;
  const at = outcomeAt(ask, decidedAt);
  if (status === 'DECLINED') {
    const line = { k: decidedAt ? 'declined' : 'over' } as const;
    return { at, line, isRepeated: (thread) => sentForLater(ask, thread.received) };
  }
  if (status !== 'SENT' && status !== 'APPROVED') return null;
  return { at, line: { k: 'sent', name: ask.requester.displayName, auto, targetId } };
});

/** Of two at the same time the first. */
function newest(events: readonly (LineEvent | null)[], thread?: TeammateThread): LineEvent | null {
  return events.reduce(
    (last, event) =>
      event && (!last || event.at > last.at) && !(thread && event.isRepeated?.(thread)) ? event : last,
    null,
  );
}
