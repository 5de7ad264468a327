// The state of the review dock: the card on the screen, what the person says to it, and the sending of its file.
import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { rowId } from '../docks/choose/picks.ts';
import type { DockProps, LookAgain } from '../docks/pieces/dock-props.ts';
import { flyToLog } from '../docks/pieces/fly-to-log.ts';
import { setSendTime } from '../docks/pieces/send-time.ts';
import { useArmed } from '../docks/pieces/use-armed.ts';
import { LAST_SENT, useDecision } from '../docks/pieces/use-decision.ts';
import { noteRememberable } from '../extensions/registry.ts';
import { noteTake } from '../transfers/self-take.ts';
import { dockRows } from '../view-model/verdict.ts';
import { hasChanged, noteRefusal, noteTried } from './changed-files.ts';
import { endReview } from './end-review.ts';
import { leaveToLeft } from './leave-to-left.ts';
import { CONFIRM_GUARD_MS, KEY_GUARD_MS } from './review-input.ts';
import { type SecondStep, secondStep } from './review-stack.ts';
import { useHold } from './use-hold.ts';
import { noteNo, SAID_NO, useSession } from './use-session.ts';

export interface ReviewDockProps extends DockProps {
  offer: OfferPlaintext;
  again: LookAgain;
  /** Opens the full list, with that row picked, or to tick several. */
  onSeeAll(startPick: string | null, startMulti?: boolean): void;
}

/** How an answer was given. */
export type By = 'key' | 'swipe' | 'press';

interface Card {
  id: string;
  row: OfferCandidate;
  /** The one from which the row is: its ref says nothing in another one. */
  offer: OfferPlaintext;
}

/** The second step, as the person was shown it. */
interface Asked {
  id: string;
  is: SecondStep['is'];
  since: number;
  at: number | null;
}

export type Review = ReturnType<typeof useReview>;

export function useReview(props: ReviewDockProps, dock: RefObject<HTMLElement | null>) {
  const { r, env, offer, keyBlocked, onSeeAll } = props;
  const { tm, host, t } = env;
  const target = r.target.id;
  const rows = dockRows(offer);
  const session = useSession(props);
  const { decide, isBusy, leaving } = useDecision(props);

  const id = session.current;
  const row = rows.find((one) => rowId(one, offer) === id) ?? null;
  const card: Card | null = id !== null && row ? { id, row, offer } : null;
  const step: SecondStep = card
    ? secondStep(card.row, { changed: hasChanged(r.target, card.id, card.row) })
    : { is: 'none' };

  const [asked, setAsked] = useState<Asked | null>(null);
  const isAsked = asked !== null && asked.id === id && asked.is === step.is;
  const { held, hold, release } = useHold<Card>((swiped) => {
    if (!keyBlocked) return void send(swiped, null);
    session.undoYes(swiped.id);
    env.say(t('teammate.send.keyChanged'));
  });
  const [focus, setFocus] = useState<'yes' | 'no' | null>(null);
  /** The card that the person's own answer has brought; another one came by itself. */
  const [steppedTo, setSteppedTo] = useState<string | null>(null);
  const isArmed = useArmed(id ?? '', steppedTo === id);

  useLayoutEffect(() => {
    session.show(performance.now());
  });
  useEffect(() => () => session.pause(performance.now()), [session]);

  function chosenByHand(): void {
    // From here on, no other computer's answer is taken by itself.
    if (r.scope === 'self') noteTake(target, 'by-hand');
  }

  const isTooYoung = (how: By): boolean =>
    how === 'press' ? !isArmed : how === 'key' && session.age(performance.now()) < KEY_GUARD_MS;

  async function send({ id: sent, row: file, offer: from }: Card, at: number | null): Promise<boolean> {
    if (isBusy || keyBlocked) return false;
    let hasGone = false;
    LAST_SENT.set(target, file.ref);
    noteTried(target, sent, file);
    const preview = dock.current?.querySelector('[data-review-preview]');
    await decide({
      decision: 'send',
      async tell() {
        const flight = flyToLog(preview, 0.4);
        try {
          await setSendTime(host, r, at);
          const answer = await tm.actions.decide(r, 'send', file.ref, from);
          if (answer !== 'stale') endReview(env, r, dockRows(from), 'yes', file, from);
          hasGone = true;
          await flight;
          return answer;
        } catch (failure) {
          session.undoYes(sent);
          noteRefusal(target, failure);
          throw failure;
        }
      },
      note: { title: file.name, ref: file.ref },
      log: '[teammate-decide] review send failed',
      afterwards(answer) {
        if (answer !== 'stale') noteRememberable(r, file, from.agentDeviceId ?? null);
      },
    });
    return hasGone;
  }

  /** `at`: when the file is to go, where that isn't now. */
  function yes(how: By, at: number | null = null): void {
    if (!card || isBusy || keyBlocked || held || isTooYoung(how)) return;
    chosenByHand();
    const isGuarded = step.is !== 'none';
    if (isGuarded && !isAsked) {
      setAsked({ id: card.id, is: step.is, since: performance.now(), at });
      setFocus('yes');
      return;
    }
    // What has changed is looked for again before it can go.
    if (step.is === 'changed') return;
    session.answer('yes', performance.now(), isGuarded);
    if (how === 'swipe') hold(card);
    else void send(card, at);
  }

  function no(how: By): void {
    if (!card || isBusy || held || isTooYoung(how)) return;
    chosenByHand();
    leaveToLeft(dock.current?.querySelector('[data-testid="teammate-review-card"]'));
    session.answer('no', performance.now());
    noteNo(target, card.id);
    setSteppedTo(session.current);
    setFocus('no');
  }

  const cancel = (): void => setAsked(null);

  function undo(): void {
    if (!held) return;
    session.undoYes(held.id);
    release();
  }

  return {
    session,
    // What was swiped stays on the screen until it has gone, whatever is offered by now.
    card: held ?? card,
    step,
    isAsked,
    held,
    focus,
    isBusy,
    leaving,
    isArmed,
    yes,
    no,
    cancel,
    undo,
    confirm(): void {
      if (isAsked && performance.now() - asked.since >= CONFIRM_GUARD_MS) yes('press', asked.at);
    },
    /** A copy of the card's file waits to go in its place. False when it didn't go. */
    async sendCopy(): Promise<boolean> {
      if (!card || !isAsked) return false;
      session.answer('yes', performance.now(), true);
      return send(card, asked.at);
    },
    back() {
      if (held) return undo();
      if (isAsked) return cancel();
      if (isBusy || !session.back(performance.now())) return;
      const before = session.current;
      SAID_NO.get(target)?.delete(before!);
      setSteppedTo(before);
    },
    goTo(ref: string): void {
      const wanted = rows.find((one) => one.ref === ref);
      if (!wanted || isBusy || held) return;
      session.goTo(rowId(wanted, offer), performance.now());
      setAsked(null);
      setSteppedTo(session.current);
    },
    seeAll(startMulti = false): void {
      if (isBusy || held) return;
      chosenByHand();
      session.pause(performance.now());
      session.reviewed = true;
      onSeeAll(card && step.is === 'none' && !startMulti ? card.row.ref : null, startMulti);
    },
    decline(decision: Exclude<AskDecision, 'send'>): Promise<void> {
      return decide({
        decision,
        tell: () => tm.actions.decide(r, decision),
        log: '[teammate-decide] review decline failed',
        facts: { decision },
        afterwards(answer) {
          if (answer !== 'stale') endReview(env, r, rows, 'decline', null, offer);
        },
      });
    },
  };
}
