/*
 * Runs the functions that derive an ask's stage and live state, merge its versions and choose the
 * ticked files, on small made-up asks. `target` turns a word into a target, `ask` builds a sent
 * ask from a row of such words, and `received` reuses its facts for an ask with a single target.
 * Times are counted from the fixed `NOW`.
 */
import { expect, test } from 'vitest';
import type { ReceivedAsk, ReceivedTarget, TeammateAsk, TeammateTarget } from '../records/asks.ts';
import type { OfferCandidate, SealedOffer } from '../records/offers.ts';
import { anyPending, askSentAt, liveAskState } from './live-state.ts';
import { mergeReceived, mergeSent, sealIntoReceived } from './merge.ts';
import { optimisticAsk, sameAsk } from './optimistic-ask.ts';
import { defaultTicks, preselect } from './preselect.ts';
import { askCardView, newArrivals } from './stages.ts';

const NOW = Date.parse('2026-03-02T10:00:00Z');
/**
 * A negative number gives a time ahead: `ago(-900)` is 10:15.
 */
const ago = (seconds: number) => new Date(NOW - seconds * 1000).toISOString();
const DELIVERY = { id: 'd1', sizeBytes: 9, keys: {}, expiresAt: ago(-900), firstDownloadedAt: null };

/** "sent" has its file, "swept" had it; "delivered" waits at the person's computer. */
function target(word: TeammateTarget['status'] | 'delivered' | 'swept', index = 0): TeammateTarget {
  // "delivered" and "swept" become the statuses `waiting` and `sent`. Only "sent" carries a
  // delivery, and only "waiting" leaves `delivered` false.
  return {
    id: `t${index}`,
    ownerId: `u${index}`,
    ownerName: `Person ${index}`,
    ownerAvatarUrl: null,
    status: word === 'delivered' ? 'waiting' : word === 'swept' ? 'sent' : word,
    delivered: word !== 'waiting',
    decidedAt: null,
    delivery: word === 'sent' ? DELIVERY : null,
  };
}

function ask(targets: string, more: Partial<TeammateAsk> = {}): TeammateAsk {
  return {
    id: 'a1',
    workspaceId: 'w1',
    scope: 'person',
    text: 'the lease',
    reason: null,
    status: 'OPEN',
    createdAt: ago(10),
    expiresAt: ago(-900),
    targets: targets
      .split(' ')
      .filter(Boolean)
      .map((word, index) => target(word as TeammateTarget['status'], index)),
    ...more,
  };
}

// The rows settle what wins in a mixed, open ask: `delivered` and `waiting` go before `declined`,
// and `declined` before `expired`. A cancelled ask reads so even with a file, while an expired one
// with a file still reads `arrived`.
test.each([
  ['OPEN', 'swept', 'arrived'],
  ['OPEN', 'cancelled cancelled', 'expired'],
  ['OPEN', 'expired declined', 'declined'],
  ['OPEN', 'declined delivered', 'delivered'],
  ['OPEN', 'waiting declined', 'sent'],
  ['OPEN', '', 'sent'],
  ['CANCELLED', 'sent', 'cancelled'],
  ['EXPIRED', 'sent waiting', 'arrived'],
  ['EXPIRED', 'declined', 'expired'],
  ['DECLINED', 'waiting', 'declined'],
] as const)('an ask that is %s, with "%s", reads "%s"', (status, targets, stage) => {
  expect(askCardView(ask(targets, { status })).stage).toBe(stage);
});

test('only a file that wasn’t there before is an arrival', () => {
  expect(newArrivals([ask('sent waiting')], [ask('sent sent')])).toEqual([{ askId: 'a1', targetId: 't1' }]);
});

// The last number is the time until the next change. 5 s gone and 15 s left put the first step at
// 20 s; 20 s gone and 40 s left put the second at 60 s, after which none is due. For somebody who
// came online later the same steps count from `onlineSeenAt`: 1 + 19 and 30 + 30.
test.each([
  ['online', { sentAt: NOW - 5_000, onlineAtAsk: true }, 15_000],
  ['looked', { sentAt: NOW - 20_000, onlineAtAsk: true }, 40_000],
  ['waiting', { sentAt: NOW - 60_000, onlineAtAsk: true }, null],
  ['waiting', { sentAt: NOW - 60_000, onlineAtAsk: false }, null],
  ['waiting', { sentAt: NOW - 60_000, onlineAtAsk: false, onlineSeenAt: NOW - 1000 }, 19_000],
  ['looked', { sentAt: NOW - 60_000, onlineAtAsk: false, onlineSeenAt: NOW - 30_000 }, 30_000],
] as const)('an open ask is "%s" with %o', (state, timeline, more) => {
  const nextAt = more === null ? null : NOW + more;
  expect(liveAskState(ask('waiting'), timeline, {}, null, NOW)).toEqual({ state, nextAt });
});

test('a file is here when it can be opened, and stays so after the service has dropped it', () => {
  // `ready` is the callback's answer to whether the file can be opened. "sent" depends on it, but
  // "swept" is here even when it says no.
  const state = (targets: string, ready: boolean) =>
    liveAskState(ask(targets), null, {}, () => ready, NOW).state;
  expect([state('sent', true), state('sent', false), state('swept', false)]).toEqual([
    'here',
    'arriving',
    'here',
  ]);
  expect(liveAskState(ask('waiting'), null, { t0: true }, null, NOW).state).toBe('arriving');
});

test('an ask from a clock that is ahead counts from when it was first seen', () => {
  // Created five minutes ahead of `NOW`. The second call comes 5 s later and still gets the first
  // `NOW`, so the first sight has to outlast the call.
  const early = ask('waiting', { id: 'ahead', createdAt: ago(-300) });
  expect(askSentAt(early, null, NOW)).toBe(NOW);
  expect(askSentAt(early, null, NOW + 5000)).toBe(NOW);
});

test('an older answer takes nothing back', () => {
  expect(mergeSent(ask('sent'), ask('delivered')).targets[0]).toMatchObject({
    status: 'sent',
    delivery: DELIVERY,
  });
  expect(mergeSent(ask('delivered'), ask('waiting')).targets[0]!.delivered).toBe(true);
  expect(mergeSent(ask('waiting', { status: 'CANCELLED' }), ask('waiting')).status).toBe('CANCELLED');
  // The computer couldn't send after all.
  expect(mergeSent(ask('arriving'), ask('waiting')).targets[0]!.status).toBe('waiting');
});

function received(status: ReceivedTarget['status'], more: Partial<ReceivedTarget> = {}): ReceivedAsk {
  const { targets: _, status: __, ...facts } = ask('');
  const place = { searchedAt: null, offers: [], chosenAgentDeviceId: null, decidedAt: null };
  return { ...facts, target: { id: 't1', status, ...place, ...more } } as unknown as ReceivedAsk;
}
const FAILED = { sendFailed: { agentDeviceId: 'pc', reason: 'gone' } } as const;

// Unless `ordered`, a shown `APPROVED` holds against a read `OFFERED` that brings no `sendFailed`.
// When `ordered`, it holds only if the read target names a chosen computer. `SENT` stays even
// against an ordered failure.
test.each([
  ['APPROVED', received('OFFERED'), false, 'APPROVED'],
  ['APPROVED', received('OFFERED', FAILED), false, 'OFFERED'],
  ['APPROVED', received('OFFERED'), true, 'OFFERED'],
  ['APPROVED', received('OFFERED', { chosenAgentDeviceId: 'pc' }), true, 'APPROVED'],
  ['SENT', received('OFFERED', FAILED), true, 'SENT'],
  ['OFFERED', received('SENT'), false, 'SENT'],
] as const)('shown %s, read %o (ordered: %s), an ask shows %s', (shown, read, ordered, status) => {
  expect(mergeReceived(received(shown), read, { ordered }).target.status).toBe(status);
});

test('a computer’s new offer takes the place of its old one', () => {
  const offer = (agentDeviceId: string, searchedAt: string) => ({ agentDeviceId, searchedAt }) as SealedOffer;
  const once = sealIntoReceived(received('PENDING'), offer('pc', 'first'));
  // The second offer from `pc` removes its first and stands after `mac`, while the target's own
  // `searchedAt` stays "first".
  const twice = sealIntoReceived(sealIntoReceived(once, offer('mac', 'second')), offer('pc', 'third'));
  expect(twice.target).toMatchObject({
    status: 'OFFERED',
    searchedAt: 'first',
    offers: [{ agentDeviceId: 'mac' }, { agentDeviceId: 'pc', searchedAt: 'third' }],
  });
});

// An hour-old ask is no longer under way although its `expiresAt` is still ahead, and an
// `expiresAt` that can't be parsed doesn't end a fresh one.
test.each([
  [true, { sent: [ask('waiting')] }],
  [true, { sent: [ask('waiting', { expiresAt: 'never' })] }],
  [false, { sent: [ask('waiting', { createdAt: ago(3600) })] }],
  [false, { sent: [ask('waiting', { expiresAt: ago(1) })] }],
  [false, { sent: [ask('sent')] }],
  [true, { received: [received('APPROVED')] }],
  [false, { received: [received('OFFERED')] }],
  [true, { opening: 1 }],
])('%s: something is under way with %o', (expected, more) => {
  expect(anyPending({ optimistic: 0, opening: 0, sent: [], received: [], now: NOW, ...more })).toBe(expected);
});

test('the service’s ask is known by its placeholder', () => {
  const people = [{ userId: 'u0', displayName: 'Ben', avatarUrl: '/ben.png' }];
  const me = { userId: 'me', displayName: 'Ada' };
  // The blank before the text is deliberate: the placeholder must still match "the lease".
  // Creation times 59 s apart match, 61 s don't.
  const press = { clientId: 'local:1', workspaceId: 'w1', text: ' the lease', people, me, now: NOW };
  const placeholder = optimisticAsk({ ...press, scope: 'person', toUserId: 'u0' });
  expect(placeholder.targets).toMatchObject([{ id: 'local:1:u0', ownerName: 'Ben', status: 'waiting' }]);
  expect(sameAsk(placeholder, ask('waiting', { createdAt: ago(59) }))).toBe(true);
  expect(sameAsk(placeholder, ask('waiting', { createdAt: ago(61) }))).toBe(false);
  expect(sameAsk(placeholder, ask('waiting waiting'))).toBe(false);
  for (const scope of ['team', 'people'] as const)
    expect(sameAsk(optimisticAsk({ ...press, scope }), ask('waiting', { scope }))).toBe(true);
});

const CHECKS = [{ k: 'period', asked: { year: 2024 }, found: { year: 2023 } }] as OfferCandidate['checks'];
const row = (ref: string, score: number, more: Partial<OfferCandidate> = {}): OfferCandidate => ({
  ref,
  name: ref,
  score,
  ...more,
});

// A row that fits the time beats a better one only when its score is near: 0.8 against 0.9 does,
// 0.3 doesn't. `preselect` wins even with 0.2. Where the chosen row is sensitive or part of a set,
// nothing is ticked and the tick doesn't pass to the next row.
test.each([
  ['the best', [row('a', 0.5), row('b', 0.9)], ['b']],
  ['one that fits the time', [row('a', 0.9, { checks: CHECKS }), row('b', 0.8)], ['b']],
  ['not one that is far worse', [row('a', 0.9, { checks: CHECKS }), row('b', 0.3)], ['a']],
  ['the best, when none fits', [row('a', 0.9, { checks: CHECKS }), row('b', 0.8, { checks: CHECKS })], ['a']],
  ['what the computer suggests', [row('a', 0.9), row('b', 0.2, { preselect: true })], ['b']],
  ['nothing private', [row('a', 0.9), row('b', 0.2, { preselect: true, sensitive: ['iban'] })], []],
  ['nothing of a set', [row('a', 0.9, { role: 'item' }), row('b', 0.8)], []],
  ['nothing, when nothing is offered', [], []],
])('ticked is %s', (_, rows, refs) => {
  expect(defaultTicks(rows)).toEqual(refs);
});

test('nothing is ticked anew after the ask was answered', () => {
  const rows = [row('a', 0.9)];
  // `preselect` still finds "a" in these rows, so the empty list is due to `decided`.
  expect([preselect(rows), defaultTicks(rows, { decided: true })]).toEqual(['a', []]);
});
