// Sends what is picked in the choose dock, or nothing.
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { statusOf } from '../../../../core/service/network-error.ts';
import { noteRememberable, repeatAsks } from '../../extensions/registry.ts';
import { endReview } from '../../review/end-review.ts';
import { peekReviewSession } from '../../review/review-session.ts';
import { dockRows } from '../../view-model/verdict.ts';
import { setSendTime } from '../pieces/send-time.ts';
import { severalFiles } from '../pieces/several-files.ts';
import { LAST_SENT, useDecision } from '../pieces/use-decision.ts';
import { forgetPicks } from './kept-picks.ts';
import { goingTo } from './send-once.ts';
import type { ChooseInputs, Picked } from './use-picked.ts';

/**
 * Failures are logged under this name. For a repeat that can't be closed only the status is
 * written, not the error itself.
 */
const log = createLogger('teammate');

/**
 * One picked row without a whole goes through sendOnce, which may give the file to another ask
 * than the one shown. Several rows, or a whole, go through sendMany and stay with this ask. Each
 * way hands decide its request as tell.
 */
export function useSending(inputs: ChooseInputs, { rows, picked, whole }: Picked) {
  const { r, env, offer, shape, keyBlocked } = inputs;
  const { t, tm, host } = env;
  const { decide, isBusy, leaving } = useDecision(inputs);

  async function sendOnce(row: OfferCandidate, at: number | null): Promise<void> {
    const { received, offers: slots } = tm.state;
    // Only an opened offer has rows to compare. A slot in another state, no slot at all or an
    // empty list gives null.
    const topOf = (targetId: string): OfferCandidate | null => {
      const slot = slots[targetId];
      return slot?.state === 'opened' ? (dockRows(slot.offer)[0] ?? null) : null;
    };
    const repeats = repeatAsks(received, r, row, topOf, Date.now());
    // The file may go to another ask than the one in this dock, so target, request and note are
    // read from going and not from r and row.
    const going = goingTo(r, offer, row, repeats, slots);
    const target = going.ask.target.id;
    LAST_SENT.set(target, going.row.ref);
    await decide({
      decision: 'send',
      target,
      async tell() {
        // Set before the decision, and for null as well: a time left over from an attempt that
        // failed would otherwise hold this file back.
        await setSendTime(host, going.ask, at);
        const answer = await tm.actions.decide(going.ask, 'send', going.row.ref, going.offer);
        // Reached only when the request went through. If it throws, the picks are still kept for
        // the next try.
        forgetPicks(target);
        return answer;
      },
      note: { title: going.row.name, ref: going.row.ref },
      log: '[teammate-decide] send once failed',
      facts: { repeats: repeats.length },
      async afterwards(answer) {
        if (answer !== 'stale') {
          noteRememberable(going.ask, going.row, going.offer.agentDeviceId ?? null);
          // They went on from the cards to the list, and found it there.
          if (target === r.target.id && peekReviewSession(target)?.reviewed)
            endReview(env, r, rows, 'yes', row, offer);
        }
        // This stands outside the check for a stale answer. Each repeat has its own catch, so that
        // one that can't be closed doesn't leave the rest open, and env.decided hears only of
        // those that were closed.
        for (const repeat of going.older) {
          try {
            await tm.actions.decide(repeat, 'decline');
            env.decided(repeat.target.id, 'decline');
          } catch (failure) {
            log.warn('[teammate-decide] closing a repeat ask failed', { status: statusOf(failure) });
          }
        }
      },
    });
  }

  /** `at`: when it is to go, where that isn't now. */
  async function send(at: number | null = null): Promise<void> {
    if (keyBlocked || isBusy || picked.length === 0) return;
    const [first, ...more] = picked;
    // A whole goes by sendMany even with a single row picked. With a whole.count of 40 and one
    // row, mode is 'whole' and the count is 40, not 1.
    if (!whole && !more.length) return sendOnce(first!, at);
    const mode = whole ? 'whole' : shape === 'options' ? 'option' : 'item';
    const count = whole?.count ?? picked.length;
    await decide({
      decision: 'send',
      async tell() {
        await setSendTime(host, r, at);
        const refs = picked.map(({ ref }) => ref);
        await tm.actions.sendMany(r, refs, mode, offer.rev ?? 0);
        forgetPicks(r.target.id);
      },
      note: { title: count === 1 ? first!.name : severalFiles(t, picked, count) },
      log: '[teammate-decide] send several failed',
      facts: { mode, files: count },
    });
  }

  const decline = (decision: Exclude<AskDecision, 'send'>): Promise<void> =>
    decide({
      decision,
      tell: () => tm.actions.decide(r, decision),
      log: '[teammate-decide] decline failed',
      facts: { decision },
      afterwards(answer) {
        // A 'set' has no review to end here, and a stale answer leaves the review as it is.
        const wasReviewed = shape !== 'set' && peekReviewSession(r.target.id)?.reviewed;
        if (wasReviewed && answer !== 'stale') endReview(env, r, rows, 'decline', null, offer);
      },
    });

  return { isBusy, leaving, send, decline };
}
