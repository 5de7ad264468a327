// The items that the person starred, in the order in which they did, kept on this device for each account.
import { session } from '../session/session.ts';
import { createStore } from '../store.ts';

const STARRED_KEY = 'lx_starred:';

export const starredPaths = createStore<readonly string[]>([]);

/** Reads the list of whoever is signed in now. */
export function loadStars(): void {
  try {
    const paths: unknown = JSON.parse(localStorage.getItem(keyNow()) ?? '[]');
    starredPaths.set(Array.isArray(paths) ? paths.filter((path) => typeof path === 'string') : []);
  } catch {
    starredPaths.set([]);
  }
}

export function toggleStar(path: string): void {
  starredPaths.update((paths) =>
    paths.includes(path) ? paths.filter((other) => other !== path) : [...paths, path],
  );
  try {
    localStorage.setItem(keyNow(), JSON.stringify(starredPaths.get()));
  } catch {
    // The star stays until the window closes.
  }
}

function keyNow(): string {
  return STARRED_KEY + (session.get().user?.id ?? '');
}
