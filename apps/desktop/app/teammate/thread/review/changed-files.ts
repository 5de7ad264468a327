// A file that has changed since it was offered isn't sent: the person would give away what they haven't looked at. It can go
// once the computer has offered it anew.
import type { ReceivedTarget } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { sendFailureOf } from '../docks/pieces/send-failure.ts';

interface Tried {
  card: string;
  state: string;
  /** It was refused at once. */
  isRefused?: true;
}

/** What was tried last, by target, for as long as the page lives. */
const tried = new Map<string, Tried>();

export function noteTried(targetId: string, card: string, row: OfferCandidate): void {
  tried.set(targetId, { card, state: stateOf(row) });
}

export function noteRefusal(targetId: string, failure: unknown): void {
  const last = tried.get(targetId);
  if (last && sendFailureOf(failure) === 'changed') last.isRefused = true;
}

/** The computer couldn't send the card's file for that reason, and still offers it as it was. */
export function hasChanged({ id, sendFailed }: ReceivedTarget, card: string, row: OfferCandidate): boolean {
  const last = tried.get(id);
  if (last?.card !== card || last.state !== stateOf(row)) return false;
  return last.isRefused ?? sendFailed?.reason === 'changed';
}

function stateOf({ sha256, modifiedAt, sizeBytes }: OfferCandidate): string {
  return [sha256, modifiedAt, sizeBytes].join();
}
