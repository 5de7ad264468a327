// How well the offered files fit what was asked for.
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';

export type DockVerdict = 'found' | 'unsure' | 'none';

export function dockVerdict(rows: readonly OfferCandidate[]): DockVerdict {
  return rows.length > 0 ? 'found' : 'none';
}

/** The files that a dock lists. */
export function dockRows({ candidates }: OfferPlaintext): readonly OfferCandidate[] {
  return candidates;
}
