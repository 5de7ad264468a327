// A page is fetched while the pointer rests on its row, so that the click finds it there.
import { apiBase } from '../../../core/service/api-address.ts';
import { BRIDGE_TIMEOUT_MS, credentialHeaders } from '../../../core/service/api-client.ts';

interface Prefetched {
  data?: unknown;
  fetchedAt: number;
  inFlight?: Promise<unknown>;
}

/** From resting on a row to clicking it. A page that others may be writing in must not be older. */
export const PREFETCH_FRESH_MS = 3000;
const CAPACITY = 12;

/** The oldest entry first. */
const cache = new Map<string, Prefetched>();

/** The file's answer, whatever its status; null when there is none. Never fails. */
export function prefetchFile(path: string): Promise<unknown> {
  const known = cache.get(path);
  if (known?.inFlight) return known.inFlight;
  if (known && isFresh(known)) return Promise.resolve(known.data);
  const entry: Prefetched = { fetchedAt: Date.now() };
  entry.inFlight = request(path).then((data) => {
    if (cache.get(path) !== entry) return data;
    cache.delete(path);
    if (data !== null) cache.set(path, { data, fetchedAt: Date.now() });
    evictOldest();
    return data;
  });
  cache.set(path, entry);
  return entry.inFlight;
}

/** The page as it was fetched a moment ago, once; null without one. A refusal is no page. */
export async function takePrefetched(path: string): Promise<{ content: string } | null> {
  const known = cache.get(path);
  cache.delete(path);
  if (!known || !isFresh(known)) return null;
  const data = (known.inFlight ? await known.inFlight : known.data) as { content?: unknown } | null;
  return typeof data?.content === 'string' ? (data as { content: string }) : null;
}

/** Files have changed. */
export function forgetPrefetched(): void {
  cache.clear();
}

async function request(path: string): Promise<unknown> {
  try {
    const answer = await fetch(`${apiBase()}/files/${encodeURIComponent(path)}`, {
      credentials: 'include',
      headers: credentialHeaders(),
      signal: AbortSignal.timeout(BRIDGE_TIMEOUT_MS),
    });
    return await answer.json();
  } catch {
    return null;
  }
}

function isFresh({ fetchedAt }: Prefetched): boolean {
  return Date.now() - fetchedAt < PREFETCH_FRESH_MS;
}

function evictOldest(): void {
  for (const path of [...cache.keys()].slice(0, -CAPACITY)) cache.delete(path);
}
