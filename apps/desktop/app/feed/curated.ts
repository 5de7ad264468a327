// The pages that the service's people have picked.
import { useCallback, useEffect, useState } from 'react';
import type { FeedAnswer, FeedItem } from '#shared/service/feed.ts';
import { createLogger } from '../core/log/logger.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { feedAddress, itemsOf } from './feed-request.ts';

const log = createLogger('feed-curated');

export interface CuratedFeed {
  items: readonly FeedItem[];
  /** It has been answered once, or isn't asked for. */
  loaded: boolean;
  hasFailed: boolean;
  retry(): void;
  patch(change: (item: FeedItem) => FeedItem): void;
}

export function useCuratedFeed({
  enabled,
  anonId,
  limit = 12,
}: {
  enabled: boolean;
  anonId?: string;
  limit?: number;
}): CuratedFeed {
  const { locale } = useTranslation();
  const [items, setItems] = useState<readonly FeedItem[]>([]);
  // With enabled false there is nothing to wait for, so the list counts as loaded from the first
  // render.
  const [loaded, setLoaded] = useState(!enabled);
  const [hasFailed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks again.
  useEffect(() => {
    if (!enabled) {
      setItems([]);
      setLoaded(true);
      return;
    }
    // Each run of the effect has its own flag. The cleanup lowers it before the next run starts,
    // so a slow answer for an earlier language or attempt is dropped at the check below instead of
    // replacing the newer list. The request itself goes on.
    let isLatest = true;
    const load = async () => {
      let next: readonly FeedItem[] = [];
      let isRefused = false;
      try {
        const response = await fetch(feedAddress({ curated: '1', limit, anonId, lang: locale || undefined }));
        if (!response.ok) throw new Error(`curated ${response.status}`);
        const answer = (await response.json()) as FeedAnswer;
        // A gallery that is switched off ends as an empty list without hasFailed, so no retry is
        // offered.
        next = answer.galleryDisabled ? [] : itemsOf(answer);
      } catch (error) {
        if (isLatest) log.warn('[feed-curated] load failed', (error as Error).name);
        // next is still empty here, so a failed load also clears what an earlier one had brought.
        isRefused = true;
      }
      if (!isLatest) return;
      setItems(next);
      setFailed(isRefused);
      setLoaded(true);
    };
    void load();
    return () => {
      isLatest = false;
    };
  }, [enabled, anonId, limit, locale, attempt]);
  const patch = useCallback<CuratedFeed['patch']>((change) => setItems((now) => now.map(change)), []);
  // Sends nothing itself: the new number makes the effect above run again.
  const retry = useCallback(() => setAttempt((now) => now + 1), []);
  return { items, loaded, hasFailed, retry, patch };
}
