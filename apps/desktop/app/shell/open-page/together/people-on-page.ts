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

/** For what every window could do that has the page open, and one is to do: they all know the same order. */
export function windowsBefore(): number {
  const people = peopleOnPage.get();
  return people.length > 1 ? 1 + people.findIndex(({ isHere }) => isHere) : 0;
}
