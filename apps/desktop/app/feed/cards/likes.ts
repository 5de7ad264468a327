// Liking a page. It shows at once wherever the page stands on the screen; what the service says afterwards counts.
import { useRef } from 'react';
import type { FeedItem } from '#shared/service/feed.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { getLikeAnonId } from '../like-id.ts';

export interface LikePlaces {
  /** The first that the screen shows under this name. */
  find(slug: string): FeedItem | undefined;
  /** Changes every item of the screen. */
  patch(change: (item: FeedItem) => FeedItem): void;
}

const log = createLogger('feed');

/** Likes a page, or takes that back. */
export function useLikes(places: LikePlaces): (slug: string) => Promise<void> {
  const underWay = useRef(new Set<string>());
  const latest = useRef(places);
  latest.current = places;
  const toggle = useRef((slug: string) => toggleLike(slug, () => latest.current, underWay.current));
  return toggle.current;
}

export async function toggleLike(slug: string, places: () => LikePlaces, underWay: Set<string>): Promise<void> {
  if (underWay.has(slug)) return;
  underWay.add(slug);
  const change = (part: (item: FeedItem) => Pick<FeedItem, 'likedByMe' | 'likeCount'>) =>
    places().patch((item) => (item.slug === slug ? { ...item, ...part(item) } : item));
  const wasLiked = places().find(slug)?.likedByMe === true;
  const step = wasLiked ? -1 : 1;
  const moved = (liked: boolean, by: number) =>
    change(({ likeCount }) => ({ likedByMe: liked, likeCount: atLeastNone((likeCount || 0) + by) }));
  moved(!wasLiked, step);
  try {
    const response = await fetch(`${apiBase()}/feed/${encodeURIComponent(slug)}/like`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify({ anonId: getLikeAnonId() }),
    });
    if (!response.ok) throw new Error(`like failed: ${response.status}`);
    const { liked, likeCount } = (await response.json()) as { liked: boolean; likeCount?: number };
    change(() => ({ likedByMe: liked, likeCount: atLeastNone(likeCount ?? 0) }));
  } catch (error) {
    log.warn('[feed] like toggle failed', (error as Error).message);
    moved(wasLiked, -step);
    showToast(t('feed.card.likeFailed'), { kind: 'error' });
  }
  underWay.delete(slug);
}

function atLeastNone(count: number): number {
  return Math.max(0, count);
}
