// Everybody who has the open page on screen, and the element that each of them is on.
import type { PagePresence } from '#shared/service/sync-events.ts';
import { createStore } from '../../../core/store.ts';

/** One entry for each window. */
export interface PersonOnPage extends PagePresence {
  /** It is the person at this window, here or elsewhere. */
  isSelf: boolean;
  /** It is this window. */
  isHere: boolean;
}

export const peopleOnPage = createStore<readonly PersonOnPage[]>([]);

/**
 * How many windows come first with what another one has asked for, and each could put in: that one, and then those before this one in the
 * order that all know. None while nobody else has the page open.
 */
export function windowsBefore(): number {
  const people = peopleOnPage.get();
  return people.length > 1 ? 1 + people.findIndex(({ isHere }) => isHere) : 0;
}
