// The review of a target, which follows what is offered for it.
import { useLayoutEffect, useReducer, useState } from 'react';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { lookAnswered, rowId } from '../docks/choose/picks.ts';
import { dockRows } from '../view-model/verdict.ts';
import { baseOrder } from './end-review.ts';
import { type Cards, type ReviewSession, reviewSession } from './review-session.ts';
import { buildStack } from './review-stack.ts';
import type { ReviewDockProps } from './use-review.ts';

/** The files that the person said no to, by target, for as long as the page lives. */
export const SAID_NO = new Map<string, Set<string>>();

export function noteNo(target: string, card: string): void {
  SAID_NO.set(target, new Set([...(SAID_NO.get(target) ?? []), card]));
}

export function useSession({ r, offer, again }: ReviewDockProps): ReviewSession {
  const [, draw] = useReducer((times: number) => times + 1, 0);
  const rows = dockRows(offer);
  const { id: target, offers } = r.target;
  const [session] = useState(() => {
    const begun = reviewSession(target, () => cardsOf(target, rows, offer));
    begun.answered ??= lookAnswered(offers, again.since, null);
    return begun;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another offer changes the cards.
  useLayoutEffect(() => {
    const cards = cardsOf(target, rows, offer);
    const answer = lookAnswered(offers, again.since, session.answered);
    if (answer) {
      session.answered = answer;
      session.restart(cards);
    } else session.follow(cards);
    draw();
  }, [offer, session]);
  return session;
}

/** Without the files that the person has said no to. */
function cardsOf(target: string, rows: readonly OfferCandidate[], offer: OfferPlaintext): Cards {
  const saidNo = SAID_NO.get(target);
  const exclude = new Set(rows.filter((row) => saidNo?.has(rowId(row, offer))).map(({ ref }) => ref));
  const stack = buildStack(rows, { exclude }).cards.map((row) => rowId(row, offer));
  return { rev: offer.rev ?? 0, stack, base: baseOrder(rows, offer) };
}
