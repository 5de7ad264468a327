// The person goes through the files that their computer has found, card by card: yes sends one, no shows the next.
import { type ReactNode, type RefObject, useEffect, useId, useRef } from 'react';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { useDockFind } from '../candidates/dock-find.tsx';
import { chooseTitle, sendLabel } from '../docks/choose/choose-words.ts';
import { receiverName, receiverOf } from '../docks/choose/receiver.ts';
import { FoundIn } from '../docks/pieces/found-in.tsx';
import { SendFailed } from '../docks/pieces/send-failed.tsx';
import { Shell } from '../docks/pieces/shell.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { dockRows } from '../view-model/verdict.ts';
import './review.css';
import { ReviewBody } from './review-body.tsx';
import { ReviewFoot } from './review-foot.tsx';
import { type Review, type ReviewDockProps, useReview } from './use-review.ts';
import { CARD, useReviewKeys } from './use-review-keys.ts';

export type { ReviewDockProps };

/**
 * Keys, links and buttons end in calls on the one `review` object, and what is drawn follows from
 * its state. Whether a file is being looked for has to be settled before `card`, because the keys,
 * the focus and the foot depend on it.
 */
export function ReviewDock(props: ReviewDockProps): ReactNode {
  const { r, env, offer, again, isNew, keyBlocked } = props;
  const { t, locale, tm } = env;
  const labelId = useId();
  const dock = useRef<HTMLDivElement>(null);
  const rows = dockRows(offer);
  const review = useReview(props, dock);
  const { isAsked } = review;
  const to = receiverOf(r, tm.state);
  // Words for a single file, shared by the heading and the send button. While a file is being
  // looked for, the heading puts in the real number of rows; the button still speaks of one.
  const one = { to, rows: 1, whole: null, groups: null, isMulti: false, picked: 1 };
  const name = receiverName(r, env);

  // Another target or another revision changes `resetKey`; an offer without a revision counts as
  // 0. With a single row there is nothing to pick from, so this stays off.
  const find = useDockFind(env, {
    resetKey: `${r.target.id} ${offer.rev ?? 0}`,
    rows,
    enabled: rows.length > 1,
    askText: r.text,
    onPick: review.goTo,
  });
  // While a file is being looked for, no card counts as shown, so the yes and no keys can't answer
  // one that is out of sight. `review.card` itself stays, and the heading still reads it.
  const card = find ? null : review.card;

  useReviewKeys(dock, (action, { target }) => {
    if (action === 'play') {
      const isVideo = card && kindFamily(card.row.kind, card.row.name) === 'video';
      // Space on a focused button presses that button, so it must not open the video as well.
      if (!isVideo || (target as Element).closest('button')) return false;
      dock.current!.querySelector<HTMLElement>('[data-testid="teammate-review-view"]')?.click();
      return true;
    }
    // Back and see-all come before the check for a card, so that they still work after the last
    // one. With the second step open, yes confirms and no only cancels; otherwise 'key' tells how
    // the answer was given.
    if (action === 'back') review.back();
    else if (action === 'see-all') review.seeAll();
    else if (!card) return false;
    else if (action === 'yes') isAsked ? review.confirm() : review.yes('key');
    else isAsked ? review.cancel() : review.no('key');
    return true;
  });
  // The last argument changes with the card and with the second step, as from `a false` to `a
  // true` when card a asks once more. Focus moves only on such a change, not at each drawing.
  useFocusAfterAnswer(dock, review.focus, `${card?.id} ${isAsked}`);
  return (
    <div ref={dock} className="rv-dock">
      <Shell
        isNew={isNew}
        leaving={review.leaving}
        labelId={labelId}
        target={r.target.id}
        phase={again.phase}
        keyBlocked={keyBlocked}
        foot={
          <ReviewFoot
            {...props}
            review={review}
            isFinding={find !== null}
            name={name}
            sendLabel={sendLabel(t, locale, one)}
          />
        }
      >
        <SendFailed r={r} env={env} />
        <h2 id={labelId}>
          {review.card
            ? chooseTitle(t, locale, { ...one, rows: find ? rows.length : 1 })
            : t('teammate.review.end', { name })}
        </h2>
        {review.card && <FoundIn r={r} env={env} offer={offer} />}
        {find ?? (
          <>
            <ReviewBody {...props} review={review} />
            <MoreWays rows={rows.length} env={env} review={review} />
          </>
        )}
      </Shell>
    </div>
  );
}

interface MoreWaysProps {
  rows: number;
  env: ThreadEnv;
  review: Review;
}

/** What can be done besides answering the card. After the last one, the foot has most of it. */
function MoreWays({ rows, env: { t }, review }: MoreWaysProps): ReactNode {
  const { session, card, isBusy, held } = review;
  // While a yes is held, the foot offers to take it back, so these links wait until that is
  // settled.
  const isOff = isBusy || held !== null;
  return (
    <p className="rv-more">
      {session.at > 0 && (
        <button type="button" className="tt-link" disabled={isOff} data-before="" onClick={review.back}>
          {t('teammate.review.before')}
        </button>
      )}
      {card && rows > 1 && (
        <button
          type="button"
          className="tt-link"
          disabled={isOff}
          aria-keyshortcuts="L"
          data-testid="teammate-review-all"
          onClick={() => review.seeAll()}
        >
          {t('teammate.review.seeAll', { count: rows })}
        </button>
      )}
      {card && (
        <button
          type="button"
          className="tt-link"
          disabled={isOff}
          onClick={() => void review.decline('decline')}
        >
          {t('teammate.thread.dontSend')}
        </button>
      )}
    </p>
  );
}

/** Whoever answers by keyboard goes on where they were; nobody is fetched out of a field. */
function useFocusAfterAnswer(
  dock: RefObject<HTMLElement | null>,
  answer: 'yes' | 'no' | null,
  shown: string,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows what is shown.
  useEffect(() => {
    // When a focused button leaves the page, focus falls to the body, so the body counts as free,
    // as does the dock itself.
    const { activeElement } = document;
    const isFree = activeElement === document.body || dock.current!.contains(activeElement);
    if (!answer || !isFree) return;
    const find = (mark: string) => dock.current!.querySelector<HTMLElement>(mark);
    // After the last card, only the way back is left.
    const next = find(CARD) ? find(`[data-answer="${answer}"]`) : find('[data-before]');
    // Focusing the same answer again lets a run of no go on by keyboard. Where that button isn't
    // drawn, as while a yes is held, focus stays put.
    next?.focus({ preventScroll: true });
  }, [shown]);
}
