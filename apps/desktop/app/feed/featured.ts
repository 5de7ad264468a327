// A link to one page of the feed, "/feed/ID": the feed begins with that page.
import type { FeedItem } from '#shared/service/feed.ts';
import { createLogger } from '../core/log/logger.ts';
import { apiBase } from '../core/service/api-address.ts';
import { fetchWithin, isAbort } from './within-time.ts';

/**
 * Must match the whole ID. Slashes, dots and percent signs are refused, so an ID can't reach into
 * another path of the service.
 */
export const PAGE_ID_RE = /^[\w-]{4,512}$/;
const FEATURED_TIMEOUT_MS = 6000;
const LOGGED_OF_ID = 12;

const log = createLogger('feed-featured');

/**
 * "/feed/abcd" and "/feed/abcd/" give "abcd"; "/feed" and "/feed/a/b" give an empty string. The
 * length is checked later, in resolveFeaturedPage.
 */
export function featuredIdIn(pathname: string): string {
  return /^\/feed\/([^/]+)\/?$/.exec(pathname)?.[1] ?? '';
}

/** Null when there is no such page, and without an answer. */
export async function resolveFeaturedPage(
  wanted: string,
  { signal, anonId }: { signal?: AbortSignal; anonId?: string } = {},
): Promise<FeedItem | null> {
  const id = wanted.trim();
  // An address without an ID ends here too, before a request is sent, so callers may pass the
  // empty string from featuredIdIn.
  if (!PAGE_ID_RE.test(id)) return null;
  const shown = id.slice(0, LOGGED_OF_ID);
  try {
    const query = anonId ? `?anonId=${encodeURIComponent(anonId)}` : '';
    const address = `${apiBase()}/feed/${encodeURIComponent(id)}${query}`;
    const headers = { Accept: 'application/json' };
    const response = await fetchWithin(address, FEATURED_TIMEOUT_MS, { headers, signal: signal ?? null });
    if (!response.ok) {
      log.warn('[feed-featured] page not available', shown, response.status);
      return null;
    }
    const item = (await response.json()) as FeedItem | null;
    return typeof item?.slug === 'string' ? item : null;
  } catch (error) {
    // An aborted request gives null as well, but leaves no warning.
    if (!isAbort(error)) log.warn('[feed-featured] could not resolve pinned page', shown);
    return null;
  }
}
