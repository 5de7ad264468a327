// What a file that somebody sends unasked shows in their thread.
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { GiftItem } from './thread.ts';
import { outcomeAt, time } from './waiting.ts';

/** A gift that was taken back is told of for so long. */
export const GIFT_STOPPED_SHOWN_MS = 10 * 60_000;

/** At most one. */
export function giftItems(ask: TeammateAsk, now: number): GiftItem[] {
  const [target] = ask.targets;
  if (!target) return [];
  // The key is built on the target, and each outcome adds its own ending, so a gift's row changes
  // its key when its stage changes.
  const [key, madeAt] = [`target:${target.id}`, time(ask.createdAt)];
  const about = { ask, target };
  const { status, delivery, decidedAt } = target;
  // Looked at before the ask's own status, so a gift that was sent keeps its row even if the ask
  // reads as expired or cancelled.
  if (status === 'sent') {
    const at = outcomeAt(ask, decidedAt);
    if (!delivery) return [{ type: 'gone', key: `${key}:gone`, at, ...about, from: null }];
    // Rows with a gift field are passed over by markNewest, so newest stays false.
    return [
      { type: 'arrival', key: `${key}:in`, at, ...about, newest: false, kind: null, from: null, gift: true },
    ];
  }
  if (status === 'expired' || ask.status === 'EXPIRED') {
    const at = time(ask.expiresAt) || madeAt;
    return [{ type: 'gift-in', key: `${key}:gift-expired`, at, ...about, stage: 'expired' }];
  }
  if (status === 'cancelled' || status === 'declined' || ask.status === 'CANCELLED') {
    if (now - madeAt >= GIFT_STOPPED_SHOWN_MS) return [];
    return [{ type: 'gift-in', key: `${key}:gift-stopped`, at: madeAt, ...about, stage: 'stopped' }];
  }
  // Whatever status is left counts as on its way. Only this stage and arrivals are folded into
  // sets.
  return [{ type: 'gift-in', key: `${key}:gift`, at: madeAt, ...about, stage: 'coming' }];
}
