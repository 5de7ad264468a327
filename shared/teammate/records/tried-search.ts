// What somebody would get for their words, as far as the person's sharing goes. Nothing leaves the computer for it.
import type { OfferCandidate } from './offers.ts';

export interface TriedSearch {
  engine: string;
  /** The best first. */
  hits: TryHit[];
}

export interface TryHit extends Pick<OfferCandidate, 'ref' | 'name' | 'kind'> {
  folder?: string;
  /** "send" goes without a question, "offer" after the person's yes. */
  verdict: 'send' | 'offer' | 'skip';
  skipWhy?: 'other-team' | 'not-in-audience';
  /** How many people may ask, where that isn't the whole team. */
  audience?: 'team' | number;
}
