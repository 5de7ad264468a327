// The person goes through the files that their computer has found, card by card: yes sends one, no shows the next.
import { type ReactNode, type RefObject, useEffect, useId, useMemo, useRef, useState } from 'react';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import { chooseTitle, sendLabel } from '../docks/choose/choose-words.ts';
import { receiverName, receiverOf } from '../docks/choose/receiver.ts';
import { NotHereLine } from '../docks/pieces/not-here-line.tsx';
import { SendFailed } from '../docks/pieces/send-failed.tsx';
import { Shell } from '../docks/pieces/shell.tsx';
import { WhichPerson } from '../docks/pieces/which-person.tsx';
import { whySentence } from '../docks/pieces/why-sentence.ts';
import { WordsField } from '../docks/pieces/words-field.tsx';
import { rowTitles } from '../file-titles/row-titles.ts';
import { firstOf } from '../people/names.ts';
import { LaterChips } from '../sending/later-chips.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { dockRows } from '../view-model/verdict.ts';
import './review.css';
import { ReviewCard } from './review-card.tsx';
import { ReviewFoot } from './review-foot.tsx';
import { swipeOutcome } from './review-input.ts';
import { type Review, type ReviewDockProps, useReview } from './use-review.ts';
import { useReviewKeys } from './use-review-keys.ts';

export type { ReviewDockProps };

export function ReviewDock(props: ReviewDockProps): ReactNode {
  const { r, env, offer, again, isNew, keyBlocked } = props;
  const { t, locale, host, tm } = env;
  const labelId = useId();
  const dock = useRef<HTMLDivElement>(null);
  const [asksWords, setAsksWords] = useState(false);
  const parse = useParserWarm();
  const rows = dockRows(offer);
  const review = useReview(props, dock);
  const { session, card, isAsked, held, isBusy } = review;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const words = useMemo(() => {
    const whys = new Map(
      rows.map((row) => [row.ref, whySentence(row, env, parse, rows, r.parsed, { first: env.narrow })]),
    );
    return { titles: rowTitles(rows, { t, locale, parse }), whys };
  }, [rows, locale, parse, r.parsed, env.narrow]);
  const to = receiverOf(r, tm.state);
  const one = { to, rows: 1, whole: null, groups: null, isMulti: false, picked: 1 };
  const name = receiverName(r, env);

  useReviewKeys(dock, (action, { target }) => {
    if (action === 'play') {
      const isVideo = card && kindFamily(card.row.kind, card.row.name) === 'video';
      if (!isVideo || (target as Element).closest('button')) return false;
      dock.current!.querySelector<HTMLElement>('[data-testid="teammate-review-view"]')?.click();
      return true;
    }
    if (action === 'back') review.back();
    else if (action === 'see-all') review.seeAll();
    else if (!card) return false;
    else if (action === 'yes') isAsked ? review.confirm() : review.yes('key');
    else isAsked ? review.cancel() : review.no('key');
    return true;
  });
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
        foot={<ReviewFoot {...props} review={review} name={name} sendLabel={sendLabel(t, locale, one)} />}
      >
        <SendFailed r={r} env={env} />
        <h2 id={labelId}>{card ? chooseTitle(t, locale, one) : t('teammate.review.end', { name })}</h2>
        {card ? (
          <>
            {session.stack.length > 1 && (
              <p className="rv-place">
                {t('teammate.review.place', { i: session.at + 1, n: session.stack.length })}
              </p>
            )}
            <div className="rv-stack">
              <ReviewCard
                key={card.id}
                row={card.row}
                env={env}
                title={words.titles.get(card.row.ref)!}
                why={words.whys.get(card.row.ref)!}
                askText={r.text}
                isPile={session.at + 1 < session.stack.length}
                isGoing={held !== null}
                onView={() => session.view()}
                onSwipe={(swipe) => {
                  const outcome = swipeOutcome({ ...swipe, age: session.age(performance.now()) });
                  if (outcome === 'yes') review.yes('swipe');
                  if (outcome === 'no') review.no('swipe');
                }}
              />
            </div>
            {offer.which && (
              <WhichPerson
                which={offer.which}
                rows={rows}
                asker={firstOf(r.requester.displayName)}
                picked={card.row.ref}
                onPick={review.goTo}
              />
            )}
            {host.schedule && !held && !isAsked && (
              <LaterChips
                t={t}
                locale={locale}
                ask={r}
                disabled={isBusy || keyBlocked}
                onPick={(at) => review.yes('press', at)}
              />
            )}
          </>
        ) : asksWords ? (
          <WordsField again={again} onClose={() => setAsksWords(false)} />
        ) : (
          <NotHereLine
            env={env}
            again={again}
            isBusy={isBusy}
            onWords={() => setAsksWords(true)}
            onNotHere={() => void review.decline('not-here')}
          />
        )}
        <MoreWays rows={rows.length} env={env} review={review} />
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
    const { activeElement } = document;
    const isFree = activeElement === document.body || dock.current!.contains(activeElement);
    if (!answer || !isFree) return;
    const find = (mark: string) => dock.current!.querySelector<HTMLElement>(mark);
    // After the last card, only the way back is left.
    (find(`[data-answer="${answer}"]`) ?? find('[data-before]'))?.focus({ preventScroll: true });
  }, [shown]);
}
