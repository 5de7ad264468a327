// An address can name workspaces whose pages the feed begins with, as "?ws_ids=ws-ada,ws-ben".
import type { FeedAnswer, FeedItem } from '#shared/service/feed.ts';
import { createLogger } from '../core/log/logger.ts';
import { feedAddress, itemsOf } from './feed-request.ts';
import { fetchWithin, isAbort } from './within-time.ts';

/**
 * Neither a comma nor a space can be part of an id, so a list joined with commas can be taken
 * apart again without doubt.
 */
export const WS_ID_RE = /^[\w-]{2,64}$/;
export const MAX_PINNED = 20;
const PIN_TIMEOUT_MS = 6000;

const log = createLogger('feed-ws-pin');

/**
 * Also reads a list written like JSON: ["ws-ada", "ws-ben"] loses its brackets, is split at the
 * comma, and each piece loses its spaces and quotes. What doesn't fit the pattern and what comes
 * twice is dropped before the limit counts, so neither uses up a place.
 */
export function captureWorkspaceIds(search: string): string[] {
  try {
    const named = new URLSearchParams(search).get('ws_ids')?.trim() ?? '';
    const pieces = named.replace(/^\[/, '').replace(/\]$/, '').split(',');
    const ids = pieces.map((piece) => piece.trim().replace(/^["']/, '').replace(/["']$/, ''));
    return [...new Set(ids.filter((id) => WS_ID_RE.test(id)))].slice(0, MAX_PINNED);
  } catch {
    return [];
  }
}

export interface PinRequest {
  signal?: AbortSignal;
  anonId?: string;
  lang?: string;
}

/** What these workspaces have published. Never fails: without an answer it is nothing. */
export async function resolveWorkspaceItems(
  wanted: readonly string[],
  { signal, anonId, lang }: PinRequest = {},
): Promise<FeedItem[]> {
  const ids = wanted.filter((id) => WS_ID_RE.test(id));
  if (ids.length === 0) return [];
  const count = ids.length;
  try {
    // The limit is for the pages that come back, not for the workspaces asked about.
    const address = feedAddress({ ws_ids: ids.join(), limit: MAX_PINNED, anonId, lang });
    const response = await fetchWithin(address, PIN_TIMEOUT_MS, {
      headers: { Accept: 'application/json' },
      signal: signal ?? null,
    });
    if (!response.ok) {
      log.warn('[feed-ws-pin] scope request failed', { count, status: response.status });
      return [];
    }
    const items = itemsOf((await response.json()) as FeedAnswer);
    if (items.length === 0) log.warn('[feed-ws-pin] pinned workspaces have nothing published', { count });
    return items;
  } catch (error) {
    // Whoever cancels gets the empty list too, only without a warning. An answer that isn't JSON
    // also ends up here.
    if (!isAbort(error)) log.warn('[feed-ws-pin] could not resolve pinned workspaces', { count });
    return [];
  }
}

/**
 * `leadIndex` is the place in the list that was handed in. It is 0 for an empty list too, so
 * `lead` has to be checked for null first.
 */
export interface Pinned<Item> {
  lead: Item | null;
  rest: Item[];
  leadIndex: number;
}

/** `pick` chooses the one to begin with among so many; by chance, when it is left out. */
export function splitPinned<Item>(
  items: readonly Item[],
  pick: (count: number) => number = (count) => Math.floor(Math.random() * count),
): Pinned<Item> {
  if (items.length === 0) return { lead: null, rest: [], leadIndex: 0 };
  const picked = Math.trunc(pick(items.length));
  // Keeps any `pick` within the list: of three items, 5 gives the last one at 2, and -1 gives 0.
  // NaN and infinity give 0.
  const leadIndex = Number.isFinite(picked) ? Math.min(Math.max(picked, 0), items.length - 1) : 0;
  return { lead: items[leadIndex]!, rest: items.filter((_, index) => index !== leadIndex), leadIndex };
}
