// One offered file, large enough to be told from the others at a glance.
import type { ReactNode } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { CheckLine } from '../answers/check-line.tsx';
import { CandidateTile, CandidateView } from '../candidates/candidate-tile.tsx';
import { WhereLine } from '../docks/pieces/where-line.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { type SwipeEnd, useSwipe } from './use-swipe.ts';

export interface ReviewCardProps {
  row: OfferCandidate;
  env: ThreadEnv;
  title: string;
  titleId: string;
  /** Why it is offered. */
  why: string;
  /**
   * The words of the ask; they reach the tile and the full view through `look`.
   */
  askText: string;
  /** Others lie beneath it. */
  isPile: boolean;
  /** It was swiped, and goes in a moment. */
  isGoing: boolean;
  onView(): void;
  onSwipe(swipe: SwipeEnd): void;
}

export function ReviewCard(props: ReviewCardProps): ReactNode {
  const { row, env, title, titleId, why, askText, isPile, isGoing, onView, onSwipe } = props;
  const { t, host, say } = env;
  // Shared by the tile and the view button, so that both concern the same file and ask, and both
  // report a look through `onView`.
  const look = { candidate: row, host, say, ask: { text: askText }, onView };
  // The handlers are spread over the whole article, so a swipe may begin anywhere on the card.
  const swipe = useSwipe(onSwipe);
  // `|| undefined` leaves an attribute out when it is false; React would otherwise write
  // data-pile="false", which a selector for the bare attribute still matches. The file's own name
  // and folder stand below the title, and an empty folder is dropped.
  return (
    <article
      className="rv-card"
      data-testid="teammate-review-card"
      data-ref={row.ref}
      data-pile={isPile || undefined}
      data-going={isGoing || undefined}
      {...swipe}
    >
      <div className="rv-face" data-review-preview="" data-dock-tile={row.ref}>
        <CandidateTile {...look} />
      </div>
      <div className="rv-words">
        <h3 id={titleId} dir="auto">
          {title}
        </h3>
        {Boolean(row.sensitive?.length) && (
          <span className="tt-private">{t('teammate.thread.looksPrivate')}</span>
        )}
        <WhereLine row={row} parts={[row.name, row.folder ?? ''].filter(Boolean)} env={env} />
        {why && <p dir="auto">{why}</p>}
        <CheckLine row={row} />
        <CandidateView {...look} testId="teammate-review-view" />
      </div>
    </article>
  );
}
