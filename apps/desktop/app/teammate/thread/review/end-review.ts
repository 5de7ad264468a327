// A review is over: the person's own computer learns from it which of its files was the right one. Nobody waits for that.
import type { ReviewEnd, ReviewLog } from '#shared/teammate/learning/review-log.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { splitPickRef } from '#shared/teammate/sealed/opening/pick-ref.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { rowId } from '../docks/choose/picks.ts';
import { recordReview } from '../extensions/registry.ts';
import { type BaseOrder, reviewSession } from './review-session.ts';

const log = createLogger('teammate');

/** `yes`: the row whose file went. A review ends once. */
export function endReview(
  { host }: { host: Pick<TeammateHost, 'ownsCandidate' | 'recordReview'> },
  { target }: Pick<ReceivedAsk, 'target'>,
  rows: readonly OfferCandidate[],
  end: ReviewEnd,
  yes: OfferCandidate | null,
  offer: OfferPlaintext,
): void {
  try {
    const session = reviewSession(target.id, () => ({
      rev: offer.rev ?? 0,
      stack: [],
      base: baseOrder(rows, offer),
    }));
    if (session.closed) return;
    const whole = session.toLog(end, yes && rowId(yes, offer), performance.now());
    session.closed = true;
    const own = rows.filter((row) => host.ownsCandidate?.(row) ?? true);
    const review = logForComputer(whole, new Map(own.map((row) => [rowId(row, offer), row.ref])));
    if (!review) return;
    const { cards, mode } = review;
    const yesPos = cards.find(({ answer }) => answer === 'yes')?.pos ?? null;
    log.info('[review] logged', { cards: cards.length, end, mode, yesPos });
    const recorded = host.recordReview ? host.recordReview(review) : recordReview(review);
    recorded.catch((error: unknown) => log.warn('[review] not recorded', { error: nameOf(error) }));
  } catch (error) {
    log.warn('[review] could not end', { error: nameOf(error) });
  }
}

/** With only the cards of the given rows, under the refs that the computer itself gave them; null without any. */
export function logForComputer(review: ReviewLog, refs: ReadonlyMap<string, string>): ReviewLog | null {
  const cards = review.cards.flatMap((card) => {
    const ref = refs.get(card.ref);
    return ref === undefined ? [] : [{ ...card, ref: splitPickRef(ref).ref }];
  });
  return cards.length ? { ...review, cards } : null;
}

export function baseOrder(rows: readonly OfferCandidate[], offer: OfferPlaintext): BaseOrder {
  return new Map(rows.map((row, at) => [rowId(row, offer), at]));
}

function nameOf(error: unknown): string {
  return (Object(error) as { name?: string }).name || 'error';
}
