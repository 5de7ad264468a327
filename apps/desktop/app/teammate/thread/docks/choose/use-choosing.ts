// The state of the choose dock: what is picked, what that would send, and the sending itself.
import { useMemo, useState } from 'react';
import type { AskDecision, ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { statusOf } from '../../../../core/service/network-error.ts';
import { noteRememberable, repeatAsks } from '../../extensions/registry.ts';
import { endReview } from '../../review/end-review.ts';
import { peekReviewSession } from '../../review/review-session.ts';
import { noteTake } from '../../transfers/self-take.ts';
import { dockRows } from '../../view-model/verdict.ts';
import type { DockProps, LookAgain } from '../pieces/dock-props.ts';
import { LAST_SENT, useDecision } from '../pieces/use-decision.ts';
import { NO_PICKS, type PickRules, picksFor, rowId, withPick } from './picks.ts';
import { goingTo } from './send-once.ts';

export interface ChooseInputs extends DockProps {
  offer: OfferPlaintext;
  shape: PickRules['shape'];
  again: LookAgain;
  startPick?: string | null;
  startMulti?: boolean;
}

const log = createLogger('teammate');

export function useChoosing(inputs: ChooseInputs) {
  const { r, env, offer, shape, again, startPick, startMulti, keyBlocked } = inputs;
  const { t, tm, host } = env;
  const rows = dockRows(offer);
  const [isMulti, setMulti] = useState(Boolean(startMulti));
  const groups = useMemo(() => (shape === 'set' ? groupsOf(rows) : null), [shape, rows]);
  const severalGo = isMulti || groups !== null;

  const rules: PickRules = {
    shape,
    isMulti,
    startPick,
    startMulti,
    ask: r.parsed,
    target: r.target,
    since: again.since,
  };
  const [held, setHeld] = useState(() => ({ offer, picks: picksFor(NO_PICKS, offer, rows, rules) }));
  // What is picked belongs to the rows that are shown: there is no moment at which it is another's.
  const now = held.offer === offer ? held : { offer, picks: picksFor(held.picks, offer, rows, rules) };
  if (now !== held) setHeld(now);
  const { picks } = now;
  const setPicks = (next: typeof picks): void => setHeld({ offer, picks: next });

  const idOf = (row: OfferCandidate): string => rowId(row, offer);
  const isPicked = (row: OfferCandidate): boolean =>
    severalGo ? picks.ticks.includes(idOf(row)) : picks.choice === idOf(row);
  const picked = rows.filter(isPicked);
  // All that was counted goes only as long as nobody has picked among it.
  const whole =
    shape === 'set' && offer.whole && offer.rev !== undefined && !picks.isTouched ? offer.whole : null;

  const { decide, isBusy, leaving } = useDecision(inputs);

  /** A time that was set before is dropped when the file is to go now. */
  async function setTime(ask: ReceivedAsk, at: number | null): Promise<void> {
    if (!host.schedule || (at === null && !ask.target.scheduled)) return;
    await host.schedule(ask, at === null ? null : new Date(at).toISOString());
  }

  async function sendOnce(row: OfferCandidate, at: number | null): Promise<void> {
    const { received, offers: slots } = tm.state;
    const topOf = (targetId: string): OfferCandidate | null => {
      const slot = slots[targetId];
      return slot?.state === 'opened' ? (dockRows(slot.offer)[0] ?? null) : null;
    };
    const repeats = repeatAsks(received, r, row, topOf, Date.now());
    const going = goingTo(r, offer, row, repeats, slots);
    const target = going.ask.target.id;
    LAST_SENT.set(target, going.row.ref);
    await decide({
      decision: 'send',
      target,
      async tell() {
        await setTime(going.ask, at);
        return tm.actions.decide(going.ask, 'send', going.row.ref, going.offer);
      },
      note: { title: going.row.name, ref: going.row.ref },
      log: '[teammate-decide] send once failed',
      facts: { repeats: repeats.length },
      async afterwards(answer) {
        if (answer !== 'stale') noteRememberable(going.ask, going.row, going.offer.agentDeviceId ?? null);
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
    if (!whole && !more.length) return sendOnce(first!, at);
    const mode = whole ? 'whole' : shape === 'options' ? 'option' : 'item';
    const count = whole?.count ?? picked.length;
    await decide({
      decision: 'send',
      async tell() {
        await setTime(r, at);
        const refs = picked.map(({ ref }) => ref);
        await tm.actions.sendMany(r, refs, mode, offer.rev ?? 0);
      },
      note: { title: count === 1 ? first!.name : t('teammate.thread.youSentN', { count }) },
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
        const wasReviewed = shape !== 'set' && peekReviewSession(r.target.id)?.reviewed;
        if (wasReviewed && answer !== 'stale') endReview(env, r, rows, 'decline', null, offer);
      },
    });

  return {
    rows,
    groups,
    isMulti,
    severalGo,
    whole,
    picked,
    isPicked,
    /** What would go, and whether the person has said so themselves. */
    shown: picked.map(idOf).join(),
    isTouched: picks.isTouched,
    isBusy,
    leaving,
    send,
    decline,
    pick(row: OfferCandidate): void {
      // From here on, no other computer's answer is taken by itself.
      if (r.scope === 'self') noteTake(r.target.id, 'by-hand');
      const group = groups?.find((members) => members.includes(row))?.map(idOf) ?? null;
      setPicks(withPick(picks, idOf(row), { isMulti, group }));
    },
    turnMulti(): void {
      setMulti(true);
      setPicks({ ...picks, ticks: picks.choice ? [picks.choice] : picks.ticks });
    },
  };
}

/** Of each only one can go. A row without a group is asked for by itself. */
function groupsOf(rows: readonly OfferCandidate[]): OfferCandidate[][] {
  return [...Map.groupBy(rows, ({ group, ref }) => group ?? `\0${ref}`).values()];
}
