// What the feed of posts shows while it loads.

import type { ReactNode } from 'react';
import { useTranslation } from '../../words/provider.tsx';
import { useHandOff } from '../movement/hand-off.ts';
import './page-skeletons.css';
import { Skeleton, enterOrStill as slot } from './skeleton.tsx';

/** Shared with the feed's page, so that no entrance plays twice. */
export const FEED_HANDOFF = 'posts-page';

/**
 * Enters at step 2, behind the head and the composer of `FeedPageSkeleton`, with all cards in one
 * block. The second card has a shorter name and the third a shorter last line, so that they don't
 * look stamped; cards beyond the third repeat the first one's widths.
 */
export function PostSkeletons({ still = false, count = 3 }: { still?: boolean; count?: number }): ReactNode {
  return (
    <div {...slot(still, 2)} data-testid="posts-skeleton" aria-hidden="true">
      {Array.from({ length: count }, (_, card) => (
        <div className="pf-card" key={card}>
          <div className="pf-who">
            <Skeleton w={36} h={36} r={999} />
            <div>
              <Skeleton w={card === 1 ? 180 : 220} h={12} />
              <Skeleton w={90} h={10} style={{ marginTop: 8 }} />
            </div>
          </div>
          <div className="pf-lines">
            <Skeleton w="92%" h={11} style={{ marginTop: 16 }} />
            <Skeleton w={card === 2 ? '48%' : '70%'} h={11} style={{ marginTop: 9 }} />
          </div>
        </div>
      ))}
    </div>
  );
}

/**
 * Shows the real title and subtitle at once, since they depend on no data, and blocks for the
 * rest.
 */
export function FeedPageSkeleton(): ReactNode {
  const { t } = useTranslation();
  // Asked once and handed to all three parts, the cards included. When it is true, none of them
  // gets an entrance; otherwise they follow one another at 0, 60 and 120 ms.
  const still = useHandOff(FEED_HANDOFF);
  return (
    <div className="pf" data-testid="posts-page-skeleton" aria-busy="true">
      <div className="pf-col">
        <header {...slot(still, 0, 'pf-head')}>
          <h1>{t('workspacePosts.title')}</h1>
          <p>{t('workspacePosts.subtitle')}</p>
        </header>
        <div {...slot(still, 1, 'pf-card pf-composer')} aria-hidden="true">
          <div className="pf-who">
            <Skeleton w={34} h={34} r={999} />
            <Skeleton w="46%" h={12} style={{ marginTop: 10 }} />
          </div>
          <div className="pf-tools">
            <Skeleton w={96} h={14} />
            <Skeleton w={72} h={34} r={10} />
          </div>
        </div>
        <PostSkeletons still={still} />
      </div>
    </div>
  );
}
