// What can be said to the card on the screen.
import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { isStaged } from '../docks/pieces/staged-copies.ts';
import { dockRows } from '../view-model/verdict.ts';
import { ConfirmLine } from './confirm-line.tsx';
import { canHideNumbers, HideNumbers } from './hide-numbers.tsx';
import { cardTitleId } from './review-body.tsx';
import { noRepeat } from './review-input.ts';
import type { Review, ReviewDockProps } from './use-review.ts';

export interface ReviewFootProps extends ReviewDockProps {
  review: Review;
  /** No card is shown: the person is asked which file is meant. */
  isFinding: boolean;
  /** Who gets the file. */
  name: string;
  /** What the button says that sends the file there. */
  sendLabel: string;
}

export function ReviewFoot(props: ReviewFootProps): ReactNode {
  const { r, env, offer, review, isFinding, name } = props;
  const { t, host } = env;
  const { card, step, isAsked, held, isBusy } = review;
  if (held) {
    return (
      <div className="rv-held">
        <span role="status">{t('teammate.review.going', { name })}</span>
        <Button look="outline" testId="teammate-review-undo" onClick={review.undo}>
          {t('teammate.review.undo')}
        </Button>
      </div>
    );
  }
  if (!card || isFinding) {
    const rows = dockRows(offer).length;
    return (
      <>
        <Button disabled={isBusy} onClick={() => void review.decline('decline')}>
          {t('teammate.thread.dontSend')}
        </Button>
        {rows > 1 && !isFinding && (
          <Button look="primary" disabled={isBusy} onClick={() => review.seeAll()}>
            {t('teammate.review.seeAll', { count: rows })}
          </Button>
        )}
      </>
    );
  }
  if (!isAsked) return <Answers {...props} />;
  const isPrivate = step.is === 'private' || (step.is === 'changed' && card.row.sensitive?.length);
  const canHide = isPrivate && canHideNumbers(host, card.row);
  // The copy that waits no longer goes, nor does the file in its place: only a new one does.
  const isOutdated = isStaged(r.target.id, card.row.ref) && r.target.sendFailed?.reason === 'changed';
  return (
    <ConfirmLine
      key={card.id}
      env={env}
      row={card.row}
      step={step}
      name={name}
      isBusy={isBusy}
      isOtherOnly={Boolean(canHide) && isOutdated}
      otherWay={
        canHide && <HideNumbers r={r} row={card.row} env={env} isBusy={isBusy} onSend={review.sendCopy} />
      }
      onBack={review.cancel}
      onSend={review.confirm}
    />
  );
}

/** No stands left and yes right in every language, as the keys and swipes for them. */
function Answers({ r, env: { t }, review, keyBlocked, sendLabel }: ReviewFootProps): ReactNode {
  const { isBusy, isArmed, yes, no } = review;
  return (
    <div className="rv-answers" dir="ltr">
      <Button
        look="outline"
        disabled={isBusy}
        aria-keyshortcuts="ArrowLeft N"
        aria-describedby={cardTitleId(r)}
        data-answer="no"
        testId="teammate-review-no"
        onKeyDown={noRepeat}
        onClick={() => no('press')}
      >
        <ChevronLeft size={16} aria-hidden="true" />
        <span dir="auto">{t('teammate.review.no')}</span>
      </Button>
      <Button
        look="primary"
        busy={isBusy}
        disabled={keyBlocked}
        aria-disabled={!isArmed || undefined}
        aria-keyshortcuts="ArrowRight Y"
        aria-describedby={cardTitleId(r)}
        data-answer="yes"
        testId="teammate-send"
        onKeyDown={noRepeat}
        onClick={() => yes('press')}
      >
        <span dir="auto">{sendLabel}</span>
        <ChevronRight size={16} aria-hidden="true" />
      </Button>
    </div>
  );
}
