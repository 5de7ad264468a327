// Counts the pages that were given to classes in this window, so that whoever lists them looks again.
import { createStore } from '../../core/store.ts';

export const givenPages = createStore(0);

export function pageWasGiven(): void {
  givenPages.update((count) => count + 1);
}
