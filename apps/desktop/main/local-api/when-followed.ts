// A folder that has just got another name is there at once; what belongs to its pages follows one after the other, for some seconds
// where there are hundreds. Until then it isn't found there, and what is added meanwhile would be set aside or written over.
import type { LocalStore } from '../workspace/local-store.ts';

/**
 * To be awaited by whoever answers a request about what belongs to an item: all of it is there then. Answers where the item is by now.
 * Never within a lock, or whatever a move tells of itself: each would wait for the other for ever.
 */
export async function whenFollowed(store: LocalStore, rel: string): Promise<string> {
  const placeNow = store.following(rel);
  await store.settle(rel);
  for (;;) {
    const place = placeNow();
    await store.followed(place);
    if (placeNow() === place) return place;
  }
}

/**
 * Runs a step in a folder, or on a page, of which `placeNow` says where it is by now: again in the new place, if it gets another name
 * meanwhile. The step may then find its work done, or half done.
 */
export async function whereItIs<T>(
  store: LocalStore,
  placeNow: () => string,
  step: (rel: string) => Promise<T>,
): Promise<T> {
  for (;;) {
    const rel = await whenFollowed(store, placeNow());
    try {
      const done = await step(rel);
      if (placeNow() === rel) return done;
    } catch (error) {
      if (placeNow() === rel) throw error;
    }
  }
}
