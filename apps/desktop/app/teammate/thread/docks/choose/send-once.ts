// One file goes. Where the same person has asked for it several times, the newest ask gets it, and the older ones are closed.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { OfferSlot } from '../../../model/model-state.ts';
import { isStaged } from '../pieces/staged-copies.ts';
import { rowId } from './picks.ts';

export interface Going {
  ask: ReceivedAsk;
  offer: OfferPlaintext;
  row: OfferCandidate;
  /** Those that it answers, too, oldest first. */
  older: ReceivedAsk[];
}

/** By when they were made. */
export function splitNewest(
  r: ReceivedAsk,
  repeats: readonly ReceivedAsk[],
): { newest: ReceivedAsk; older: ReceivedAsk[] } {
  const all = [r, ...repeats].toSorted((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt));
  return { newest: all.at(-1)!, older: all.slice(0, -1) };
}

/**
 * The ask that gets the row. Another one than the dock's own only if its computer offers that very file there, too, and if no
 * covered copy of it waits for this one.
 */
export function goingTo(
  r: ReceivedAsk,
  offer: OfferPlaintext,
  row: OfferCandidate,
  repeats: readonly ReceivedAsk[],
  slots: Readonly<Record<string, OfferSlot>>,
): Going {
  const { newest, older } = splitNewest(r, repeats);
  const slot = slots[newest.target.id];
  if (newest !== r && slot?.state === 'opened' && !mayHaveCopy(r, row)) {
    const same = slot.offer.candidates.find((one) => isSameFile(one, slot.offer, row, offer));
    if (same) return { ask: newest, offer: slot.offer, row: same, older };
  }
  return { ask: r, offer, row, older: older.slice(0, Math.max(0, older.indexOf(r))) };
}

/** One whose sending has failed waits on, also after the program was started anew. */
function mayHaveCopy({ target }: ReceivedAsk, { ref, name }: OfferCandidate): boolean {
  return isStaged(target.id, ref) || (Boolean(target.sendFailed) && /\.pdf$/i.test(name));
}

function isSameFile(
  one: OfferCandidate,
  ofOne: OfferPlaintext,
  other: OfferCandidate,
  ofOther: OfferPlaintext,
): boolean {
  const isSameState = !one.sha256 || !other.sha256 || one.sha256 === other.sha256;
  return isSameState && rowId(one, ofOne) === rowId(other, ofOther);
}
