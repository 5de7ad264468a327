/** A suggestion was offered once, so how that ended is told once. */
import type { Autocomplete, Recorder } from '../asking/state.ts';

type End = Parameters<Recorder['settle']>;

export function settleOffer({ state, asking }: Autocomplete, outcome: End[1], details?: End[2]): void {
  const { offer } = state;
  state.offer = null;
  if (offer) asking.recorder.settle(offer, outcome, details);
}
