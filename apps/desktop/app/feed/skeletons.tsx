// The shape of what is coming, in its place.
import type { ReactNode } from 'react';
import { Skeleton } from '../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../core/words/provider.tsx';

/**
 * There is no text inside, so the label is what a screen reader has to announce.
 */
export function TopPagerSkeleton(): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="fd-top-card" role="status" aria-busy="true" aria-label={t('feed.loading')}>
      <span className="fd-top-media ds-skeleton" />
      <div className="fd-top-caption">
        <span className="fd-bars">
          <Skeleton w={220} h={20} />
          <Skeleton w={120} h={14} />
        </span>
        <Skeleton w={64} h={32} r={999} />
        <Skeleton w={120} h={32} r={8} />
      </div>
    </div>
  );
}

/**
 * The hidden text speaks once for the whole grid, and the cards in it have nothing to say for
 * themselves. They have no state and never change places, so the index is enough as their key.
 */
export function DiscoverGridSkeleton({ count = 8 }: { count?: number }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="fd-grid" role="status" aria-busy="true" aria-live="polite">
      <span className="ds-hidden-text">{t('feed.loading')}</span>
      {Array.from({ length: count }, (_, index) => (
        <DiscoverCardSkeleton key={index} />
      ))}
    </div>
  );
}

/**
 * Has no status role of its own, so used alone it announces nothing. The bars are measured in
 * percent and follow the width of the card.
 */
export function DiscoverCardSkeleton(): ReactNode {
  return (
    <div className="fd-card">
      <span className="fd-picture ds-skeleton" />
      <span className="fd-bars">
        <Skeleton w="70%" h={16} />
        <Skeleton w="40%" h={13} />
      </span>
    </div>
  );
}
