// When the person last opened each page on this device: the order of the recent ones.

export const LAST_OPENED_KEY = 'lx_last_opened';
/** The detail is a `Recency`. */
export const RECENCY_EVENT = 'lx:recency';

/** Drive paths with the time of the last opening, in milliseconds since the epoch. */
export type LastOpened = Readonly<Record<string, number>>;

export interface Recency {
  path: string;
  map: LastOpened;
}

const MOST_PATHS = 200;
const KEPT_MS = 90 * 24 * 60 * 60 * 1000;

export function readLastOpened(): LastOpened {
  try {
    const map: unknown = JSON.parse(localStorage.getItem(LAST_OPENED_KEY) ?? '{}');
    const times = Object.entries(map ?? {}).filter(([, time]) => typeof time === 'number');
    return Object.fromEntries(times);
  } catch {
    return {};
  }
}

/** Most recent first. */
export function recentlyOpened(map: LastOpened): string[] {
  return Object.keys(map).sort((a, b) => map[b]! - map[a]!);
}

export function stampLastOpened(path: string): void {
  if (path) change({ ...readLastOpened(), [path]: Date.now() }, path);
}

/** An item has another place: its pages keep their turn, also where a deleted one had its own. */
export function repointLastOpened(oldPath: string, newPath: string): void {
  const map = readLastOpened();
  const moved = (path: string): boolean => path === oldPath || path.startsWith(`${oldPath}/`);
  const moving = Object.entries(map).filter(([path]) => moved(path));
  if (moving.length === 0) return;
  const staying = Object.entries(map).filter(([path]) => !moved(path));
  const there = moving.map(([path, time]) => [newPath + path.slice(oldPath.length), time]);
  change(Object.fromEntries([...staying, ...there]), newPath);
}

export function forgetLastOpened(): void {
  try {
    localStorage.removeItem(LAST_OPENED_KEY);
  } catch {
    // Nothing was kept.
  }
}

/** Drops what was opened long ago, and the oldest when there are too many. */
export function pruneRecency(map: LastOpened, now = Date.now()): LastOpened {
  const recent = recentlyOpened(map).filter((path) => now - map[path]! < KEPT_MS);
  return Object.fromEntries(recent.slice(0, MOST_PATHS).map((path) => [path, map[path]!]));
}

function change(next: LastOpened, path: string): void {
  const map = pruneRecency(next);
  try {
    localStorage.setItem(LAST_OPENED_KEY, JSON.stringify(map));
  } catch {
    return;
  }
  window.dispatchEvent(new CustomEvent<Recency>(RECENCY_EVENT, { detail: { path, map } }));
}
