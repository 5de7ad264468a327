// A thread's rows, oldest first: what was asked, what came of it, what went out and what didn't.
import { askCardView } from '#shared/teammate/lifecycle/stages.ts';
import {
  type AskDecision,
  isUndecided,
  type ReceivedAsk,
  type TeammateAsk,
} from '#shared/teammate/records/asks.ts';
import { giftItems } from './gift-items.ts';
import { foldGiftSets } from './gift-sets.ts';
import { answeredByLater, repeatKey, sentForLater } from './repeats.ts';
import type { TeammateThread, ThreadItem } from './thread.ts';
import { outcomeAt, time } from './waiting.ts';

export interface ItemsContext {
  now: number;
  /** What was decided on this device and isn't confirmed yet, by target. */
  decidedHere?: Readonly<Record<string, AskDecision>>;
  /** The whole thread, where only some of its asks are shown: another one may have brought what one of them asked for. */
  whole?: TeammateThread;
}

export function itemsOf(
  thread: TeammateThread,
  { now, decidedHere = {}, whole = thread }: ItemsContext,
): ThreadItem[] {
  const sentLike = grouped(whole.sent);
  const receivedLike = grouped(whole.received);
  const items = foldGiftSets(
    [
      ...thread.sent.flatMap((ask) =>
        ask.origin === 'gift' ? giftItems(ask, now) : askerItems(ask, thread, sentLike),
      ),
      // An ask to oneself shows as one's own, on the device that asked.
      ...(thread.kind === 'self' && !thread.askingDeviceId
        ? []
        : thread.received.flatMap((ask) => ownerItems(ask, receivedLike, decidedHere, now))),
    ].sort((a, b) => a.at - b.at),
  );
  markNewest(items, 'arrival');
  markNewest(items, 'couldnt');
  return items;
}

function askerItems(ask: TeammateAsk, { kind }: TeammateThread, like: Like<TeammateAsk>): ThreadItem[] {
  const items: ThreadItem[] = [{ type: 'ask-out', key: `ask:${ask.id}`, at: time(ask.createdAt), ask }];
  const severalPeople = ask.scope === 'team' || ask.targets.length > 1;
  for (const target of ask.targets) {
    if (target.status !== 'sent') continue;
    const from = severalPeople ? target.ownerName : null;
    const [key, at] = [`target:${target.id}`, outcomeAt(ask, target.decidedAt)];
    items.push(
      target.delivery
        ? { type: 'arrival', key: `${key}:in`, at, ask, target, newest: false, kind, from }
        : { type: 'gone', key: `${key}:gone`, at, ask, target, from },
    );
  }
  const { stage } = askCardView(ask);
  // Of several who were asked, somebody may have sent something.
  const hasCome = ask.targets.some(({ status }) => status === 'sent');
  if (!hasCome && (stage === 'expired' || stage === 'cancelled')) {
    const at = stage === 'expired' ? time(ask.expiresAt) : lastOutcome(ask);
    items.push({ type: 'ended', key: `ask:${ask.id}:ended`, at, ask, stage });
  }
  if (stage === 'declined' && !answeredByLater(ask, like(ask))) {
    const target = ask.targets[0] ?? null;
    const key = `ask:${ask.id}:couldnt`;
    items.push({ type: 'couldnt', key, at: lastOutcome(ask), ask, target, newest: false });
  }
  return items;
}

function ownerItems(
  r: ReceivedAsk,
  like: Like<ReceivedAsk>,
  decidedHere: Readonly<Record<string, AskDecision>>,
  now: number,
): ThreadItem[] {
  const { id, status, decidedAt, auto } = r.target;
  const items: ThreadItem[] = [{ type: 'ask-in', key: `target:${id}:ask`, at: time(r.createdAt), r }];
  const decided = decidedHere[id];
  const at = decidedAt ? time(decidedAt) : now;
  const isOpen = isUndecided(r.target);
  if (status === 'SENT' || status === 'APPROVED' || (isOpen && decided === 'send' && !r.target.sendFailed)) {
    items.push({ type: 'sent', key: `target:${id}:sent`, at, r });
    if (auto) items.push({ type: 'auto', key: `target:${id}:auto`, at, r });
  } else if ((!isOpen || (decided && decided !== 'send')) && !sentForLater(r, like(r), decidedHere)) {
    // The service tells of an ask that its asker took back as of a declined one, without a decision. Who pressed "Send" before has
    // refused nothing.
    items.push(
      decidedAt || (decided && decided !== 'send')
        ? { type: 'declined', key: `target:${id}:declined`, at, r }
        : { type: 'over', key: `target:${id}:over`, at: time(r.createdAt), r },
    );
  }
  return items;
}

function lastOutcome(ask: TeammateAsk): number {
  return Math.max(time(ask.createdAt), ...ask.targets.map(({ decidedAt }) => time(decidedAt)));
}

function markNewest(items: ThreadItem[], type: 'arrival' | 'couldnt'): void {
  const at = items.findLastIndex((item) => item.type === type && !('gift' in item));
  const item = items[at];
  if (item?.type === type) items[at] = { ...item, newest: true };
}

/** The asks with the same words. */
type Like<Ask> = (ask: Ask) => readonly Ask[];

/** Sorted when it is first asked. */
function grouped<Ask extends { text: string }>(asks: readonly Ask[]): Like<Ask> {
  let groups: Map<string, Ask[]> | null = null;
  return (ask) => (groups ??= Map.groupBy(asks, repeatKey)).get(repeatKey(ask)) ?? [];
}
