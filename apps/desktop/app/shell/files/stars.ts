// The items that the person starred, in the order in which they did, kept on this device for each account.
import { session } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';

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

/** What is starred in another window shows here, too, until the function that it answers is called. */
export function followStars(): () => void {
  const follow = ({ key }: StorageEvent): void => {
    if (key === keyNow()) loadStars();
  };
  window.addEventListener('storage', follow);
  return () => window.removeEventListener('storage', follow);
}

export function toggleStar(path: string): void {
  const paths = starsNow();
  keepStars(paths.includes(path) ? paths.filter((other) => other !== path) : [...paths, path]);
}

/** Stars them all; takes the stars away when all of them have one. */
export function starMany(paths: readonly string[]): void {
  const starred = new Set(starsNow());
  const chosen = new Set(paths);
  const isMissing = chosen.difference(starred).size > 0;
  keepStars([...(isMissing ? starred.union(chosen) : starred.difference(chosen))]);
}

/** An item has another place: its star, and those of everything in it, go along. That of a deleted one may be there still. */
export function repointStar(oldPath: string, newPath: string): void {
  const moves = (path: string): boolean => path === oldPath || path.startsWith(`${oldPath}/`);
  const paths = starsNow();
  if (paths.some(moves)) {
    const now = paths.map((path) => (moves(path) ? newPath + path.slice(oldPath.length) : path));
    keepStars([...new Set(now)]);
  }
}

/** Another window may have changed them, and a page may open before any list does. */
function starsNow(): readonly string[] {
  loadStars();
  return starredPaths.get();
}

function keepStars(paths: readonly string[]): void {
  starredPaths.set(paths);
  try {
    localStorage.setItem(keyNow(), JSON.stringify(paths));
  } catch {
    // The stars stay until the window closes.
  }
}

function keyNow(): string {
  return STARRED_KEY + (session.get().user?.id ?? '');
}
