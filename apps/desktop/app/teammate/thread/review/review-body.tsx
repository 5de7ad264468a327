// The card on the screen, with what else its person may want to say; after the last one, what is left to do.
import { type ReactNode, useMemo, useState } from 'react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import { NotHereLine } from '../docks/pieces/not-here-line.tsx';
import { WhichPerson } from '../docks/pieces/which-person.tsx';
import { whySentence } from '../docks/pieces/why-sentence.ts';
import { WordsField } from '../docks/pieces/words-field.tsx';
import { rowTitles } from '../file-titles/row-titles.ts';
import { firstOf } from '../people/names.ts';
import { LaterChips } from '../sending/later-chips.tsx';
import { dockRows } from '../view-model/verdict.ts';
import { ReviewCard } from './review-card.tsx';
import { swipeOutcome } from './review-input.ts';
import type { Review, ReviewDockProps } from './use-review.ts';
import type { SwipeEnd } from './use-swipe.ts';

/** By which the buttons say what they are about. */
export function cardTitleId({ target }: Pick<ReceivedAsk, 'target'>): string {
  // The same id goes on the card's heading, so both sides have to take it from here: target `t1`
  // gives `review-t1`.
  return `review-${target.id}`;
}

export type ReviewBodyProps = ReviewDockProps & { review: Review };

/**
 * Draws what the review holds and passes swipes, picks and later times back to it; it keeps no
 * state about the card itself.
 */
export function ReviewBody(props: ReviewBodyProps): ReactNode {
  const { r, env, offer, keyBlocked, review } = props;
  const { t, host } = env;
  const { session, card, isAsked, held, isBusy } = review;
  // Has to stay above the early return: React needs the same hooks at each render, also once no
  // card is left.
  const words = useCardWords(props);
  if (!card) return <AfterTheLast {...props} />;
  const { row } = card;

  function endSwipe(swipe: SwipeEnd): void {
    // The session's age goes along with the swipe, so the outcome can depend on how long the card
    // has been there. Any outcome other than yes or no leaves the review as it is.
    const outcome = swipeOutcome({ ...swipe, age: session.age(performance.now()) });
    if (outcome === 'yes') review.yes('swipe');
    if (outcome === 'no') review.no('swipe');
  }

  // `session.at` counts from 0 and the place line from 1: the last of three cards has `at` 2,
  // reads 3 of 3, and is no pile, since 2 + 1 < 3 is false. The key gives each card a ReviewCard
  // of its own, so nothing of a half-done swipe passes to the next one. The later times are gone
  // while a swiped card is held or a question is open, as both already concern a send.
  return (
    <>
      {session.stack.length > 1 && (
        <p className="rv-place">{t('teammate.review.place', { i: session.at + 1, n: session.stack.length })}</p>
      )}
      <div className="rv-stack">
        <ReviewCard
          key={card.id}
          row={row}
          env={env}
          title={words.titles.get(row.ref) ?? row.name}
          titleId={cardTitleId(r)}
          why={words.whys.get(row.ref) ?? ''}
          askText={r.text}
          isPile={session.at + 1 < session.stack.length}
          isGoing={held !== null}
          onView={() => session.view()}
          onSwipe={endSwipe}
        />
      </div>
      {offer.which && (
        <WhichPerson
          which={offer.which}
          rows={dockRows(offer)}
          asker={firstOf(r.requester.displayName)}
          picked={row.ref}
          onPick={review.goTo}
        />
      )}
      {host.schedule && r.scope !== 'self' && !held && !isAsked && (
        <LaterChips
          t={t}
          ask={r}
          disabled={isBusy || keyBlocked || !review.isArmed}
          onPick={(at) => review.yes('press', at)}
        />
      )}
    </>
  );
}

/**
 * The field for other words takes the place of the line, and closing it brings the line back.
 */
function AfterTheLast({ env, again, review }: ReviewBodyProps): ReactNode {
  const [asksWords, setAsksWords] = useState(false);
  if (asksWords) return <WordsField again={again} onClose={() => setAsksWords(false)} />;
  return (
    <NotHereLine
      env={env}
      again={again}
      isBusy={review.isBusy}
      onWords={() => setAsksWords(true)}
      onNotHere={() => void review.decline('not-here')}
    />
  );
}

/** By ref: what a file is called, and why it is offered. */
function useCardWords({ r, env, offer }: ReviewBodyProps) {
  const { t, locale, narrow } = env;
  const parse = useParserWarm();
  // The memo below depends on this array by identity, so it only helps as long as `dockRows`
  // returns the same one for the same offer.
  const rows = dockRows(offer);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  return useMemo(() => {
    // Each reason is worked out with all rows at hand, so it can depend on the other files
    // offered, not on its own row alone.
    const whys = new Map(
      rows.map((row) => [row.ref, whySentence(row, env, parse, rows, r.parsed, { first: narrow })]),
    );
    return { titles: rowTitles(rows, { t, locale, parse }), whys };
  }, [rows, locale, parse, r.parsed, narrow]);
}
