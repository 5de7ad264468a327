// The list at the top. The page's head has asked for it before any of this code was there: that answer is shown as soon as it has
// come, and then replaced by one for this very visitor.
import { useCallback, useEffect, useState } from 'react';
import { type FeedAnswer, type FeedItem, TOP_COUNT } from '#shared/service/feed.ts';
import { createLogger } from '../core/log/logger.ts';
import { askFeed, inLanguageOf, itemsOf } from './feed-request.ts';

/** What `scripts/feed-ahead.ts` leaves. */
interface FeedPreload {
  list: Promise<FeedAnswer> | null;
  lang?: string | null;
}

declare global {
  interface Window {
    __qzFeedPreload?: FeedPreload;
  }
}

export interface TopQuery {
  type: string;
  limit: number;
  locale?: string;
  anonId: string;
}

export interface TopList {
  items: readonly FeedItem[];
  isLoading: boolean;
  hasFailed: boolean;
  retry(): void;
  patch(change: (item: FeedItem) => FeedItem): void;
}

/** Hears from each answer whether the service shows other people's pages at all. */
export type OnGallery = (isOff: boolean) => void;

const log = createLogger('feed');

export function useTopList({ type, limit, locale, anonId }: TopQuery, onGallery: OnGallery): TopList {
  const [items, setItems] = useState<readonly FeedItem[]>([]);
  const [isLoading, setLoading] = useState(true);
  const [hasFailed, setFailed] = useState(false);

  const load = useCallback(async () => {
    setLoading(true);
    setFailed(false);
    const early = await earlyList({ type, limit, locale });
    if (early.length > 0) {
      setItems(early);
      setLoading(false);
    }
    try {
      const answer = await askFeed({ type, limit, ...inLanguageOf(locale), anonId });
      onGallery(answer.galleryDisabled === true);
      setItems(itemsOf(answer));
      // A refusal is JSON, too.
      setFailed(!Array.isArray(answer.items));
    } catch (error) {
      log.warn('[feed] top load failed', (error as Error).name);
      setItems([]);
      setFailed(true);
    }
    setLoading(false);
  }, [type, limit, locale, anonId, onGallery]);

  useEffect(() => void load(), [load]);
  const patch = useCallback<TopList['patch']>((change) => setItems((now) => now.map(change)), []);
  return { items, isLoading, hasFailed, retry: load, patch };
}

/** It serves once, and only whoever asks the same. */
async function earlyList({ type, limit, locale }: Omit<TopQuery, 'anonId'>): Promise<FeedItem[]> {
  const early = window.__qzFeedPreload;
  const isSame = type === 'all' && limit === TOP_COUNT && (early?.lang ?? null) === (locale ?? null);
  if (!early?.list || !isSame) return [];
  try {
    return itemsOf(await early.list);
  } catch {
    return [];
  } finally {
    early.list = null;
  }
}
