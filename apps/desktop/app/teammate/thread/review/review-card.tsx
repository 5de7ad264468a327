// One offered file, large enough to be told from the others at a glance.
import { Eye } from 'lucide-react';
import type { ReactNode } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { ClipMark } from '../../summon/results/clip-mark.tsx';
import { CheckLine } from '../answers/check-line.tsx';
import { FamilyGlyph } from '../candidates/kind-glyph.tsx';
import { useOwnLook } from '../candidates/own-look.tsx';
import { WhereLine } from '../docks/pieces/where-line.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { type SwipeEnd, useSwipe } from './use-swipe.ts';

export interface ReviewCardProps {
  row: OfferCandidate;
  env: ThreadEnv;
  title: string;
  /** Why it is offered. */
  why: string;
  askText: string;
  /** Others lie beneath it. */
  isPile: boolean;
  /** It was swiped, and goes in a moment. */
  isGoing: boolean;
  onView(): void;
  onSwipe(swipe: SwipeEnd): void;
}

export function ReviewCard(props: ReviewCardProps): ReactNode {
  const { row, env, title, why, askText, isPile, isGoing, onView, onSwipe } = props;
  const { t, host, say } = env;
  const look = useOwnLook(host, row, host.ownsCandidate?.(row) ?? false, say, { text: askText });
  const swipe = useSwipe(onSwipe);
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
        {look.ready ? look.face : <FamilyGlyph family={kindFamily(row.kind, row.name)} size={36} />}
        <ClipMark row={row} silent />
      </div>
      <div className="rv-words">
        <h3 dir="auto">{title}</h3>
        {Boolean(row.sensitive?.length) && (
          <span className="tt-private">{t('teammate.thread.looksPrivate')}</span>
        )}
        <WhereLine row={row} parts={[row.name, row.folder ?? ''].filter(Boolean)} env={env} />
        {why && <p dir="auto">{why}</p>}
        <CheckLine row={row} />
        {look.canView && (
          <button
            type="button"
            className="tt-link rv-view"
            aria-label={t('teammate.requests.viewName', { name: title })}
            data-testid="teammate-review-view"
            onClick={(event) => {
              onView();
              look.view(event);
            }}
          >
            <Eye size={16} aria-hidden="true" />
            {t('teammate.requests.view')}
          </button>
        )}
        {look.viewer}
      </div>
    </article>
  );
}
