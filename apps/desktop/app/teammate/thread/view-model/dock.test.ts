/*
 * Pins down which ask the dock takes and what it shows for it. One table runs dockShape over the
 * states of an offer, with and without a computer that searches, while docked runs dockFor on a
 * queue and squeezes the choice into a short string. The last two tests cover decisions that the
 * service has caught up with, and the seconds that a search is said to have taken.
 */
import { expect, test } from 'vitest';
import type { AskDecision, ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { OfferSlot } from '../../model/model-state.ts';
import { ago, candidate, HERE, opened, receivedAsk } from '../scripted/records.ts';
import { confirmedDecisions, type DockContext, dockFor, dockShape } from './dock.ts';
import { foundSeconds } from './found-seconds.ts';
import type { TeammateThread } from './thread.ts';

const ASK = receivedAsk('a', 'the signed lease');
const LEASE = candidate('lease', 'Lease signed.pdf');
const DRAFT = candidate('draft', 'Lease draft.pdf');
/**
 * One content word and a low score: judged by itself, this row counts as nothing that fits. The
 * decision 'set' skips that verdict, which is why the same row can still give 'set' or 'choose'
 * below.
 */
const LETTER = candidate('letter', 'Letter.pdf', { why: [{ k: 'content', terms: ['signed'] }], score: 0.3 });
const answer = { aref: 'x', value: '12' } as NonNullable<OfferPlaintext['answers']>[number];
const offer = (rows = [LEASE], more: Partial<OfferPlaintext> = {}): OfferSlot => opened(ASK, rows, more);
const field = { fieldAsk: { field: 'ein' } };

/** The shape for a person with a computer, and for one who answers by hand. */
test.each<[what: string, slot: OfferSlot | undefined, shape: string | null, byHand?: string | null]>([
  ['nothing is known yet', undefined, 'loading'],
  ['offers are being opened', { state: 'loading' }, 'loading'],
  ['there is no offer', { state: 'none' }, null, 'answer-sheet'],
  ['another device can open it', { state: 'other-device' }, 'unreadable'],
  ['none opens', { state: 'failed' }, 'unreadable'],
  ['a value is found', offer([], { ...field, answers: [answer] }), 'number'],
  ['a value is asked for, and nothing found', offer([], field), 'notfound', 'answer-sheet'],
  ['nothing is found', offer([]), 'notfound', 'answer-sheet'],
  ['nothing fits', offer([LETTER]), 'notfound', 'answer-sheet'],
  ['nothing fits, says the computer', offer([LEASE], { decision: 'none' }), 'notfound', 'answer-sheet'],
  ['it is still reading', offer([], { held: 'reading' }), null],
  ['a set', offer([{ ...LETTER, role: 'item' }], { decision: 'set' }), 'set'],
  ['a set without members', offer([LETTER], { decision: 'set' }), 'choose'],
  ['alternatives', offer([LEASE, DRAFT], { decision: 'options' }), 'options'],
  [
    'rows that say so',
    offer([
      { ...LEASE, role: 'option' },
      { ...DRAFT, role: 'option' },
    ]),
    'options',
  ],
  ['one alternative', offer([{ ...LEASE, role: 'option' }], { decision: 'options' }), 'choose'],
  ['files', offer([LEASE, DRAFT]), 'choose'],
])('when %s, the dock is %s', (_, slot, shape, byHand = shape) => {
  expect(dockShape(slot, { ask: ASK, noAgent: false, canAnswerHere: true })).toBe(shape);
  // A row without a fourth entry expects the same shape by hand. The default replaces only
  // undefined, so an offer that is still being read stays null here too.
  expect(dockShape(slot, { ask: ASK, noAgent: true, canAnswerHere: true })).toBe(byHand);
});

const thread = (received: ReceivedAsk[], more: Partial<TeammateThread> = {}): TeammateThread => ({
  key: 'person:ben',
  kind: 'person',
  section: 'people',
  name: 'Ben',
  received,
  sent: [],
  open: received.length,
  lastAt: 0,
  ...more,
});

/** "b 2/3 > c": the dock is b's, the second of three, and c comes next. */
function docked(
  received: ReceivedAsk[],
  { decidedHere = {}, ...more }: Partial<DockContext> & { decidedHere?: Record<string, AskDecision> } = {},
  th: Partial<TeammateThread> = {},
): string | null {
  // Each ask gets an opened offer with one fitting file, so what differs between the cases is the
  // queue, not the offer.
  const slots = Object.fromEntries(received.map(({ target }) => [target.id, offer()]));
  const choice = dockFor(thread(received, th), {
    deviceId: HERE,
    now: Date.now(),
    decidedHere,
    prefer: null,
    slots,
    noAgent: false,
    canAnswerHere: true,
    ...more,
  });
  return (
    choice && `${choice.r.id} ${choice.pos}/${choice.queued + 1} > ${choice.next?.replace('-target', '') ?? ''}`
  );
}

test('asks are decided one after the other, and the person may take another first', () => {
  const [a, b, c] = ['a', 'b', 'c'].map((id) => receivedAsk(id, 'the signed lease')) as [
    ReceivedAsk,
    ReceivedAsk,
    ReceivedAsk,
  ];
  // Still searching, so it has no shape unless the person answers by hand. It keeps its place in
  // the queue all the same: before c it is passed over, c is 2 of 2, and the next one wraps round
  // to b.
  const searching = receivedAsk('b', 'x', { target: { status: 'PENDING', offers: [] } });
  const failed = receivedAsk('a', 'x', { target: { sendFailed: { code: 'x' } as never } });
  expect(docked([a])).toBe('a 1/1 > ');
  expect(docked([a, b, c])).toBe('a 1/3 > b');
  // The preferred ask is tried first, but its position still comes from the unchanged queue: third
  // of three, and after it a again.
  expect(docked([a, b, c], { prefer: 'c-target' })).toBe('c 3/3 > a');
  expect(docked([a, b, c], { decidedHere: { 'a-target': 'send' } })).toBe('b 1/2 > c');
  // A failed send brings the ask back although it was decided here; without the failure, a would
  // drop out as in the case before.
  expect(docked([failed, b], { decidedHere: { 'a-target': 'send' } })).toBe('a 1/2 > b');
  expect(docked([searching, c])).toBe('c 2/2 > b');
  expect(docked([searching], { noAgent: true })).toBe('b 1/1 > ');
  expect(docked([searching])).toBeNull();
  expect(docked([a], {}, { askingDeviceId: 'phone' })).toBeNull();
});

test('a decision is confirmed once the service tells the same', () => {
  const of = (id: string, status: ReceivedAsk['target']['status']) =>
    receivedAsk(id, 'x', { target: { status } });
  const received = [
    of('a', 'SENT'),
    of('b', 'APPROVED'),
    of('c', 'DECLINED'),
    of('d', 'OFFERED'),
    of('e', 'SENT'),
  ];
  const decided = { 'a-target': 'send', 'b-target': 'send', 'c-target': 'send', 'd-target': 'send' } as const;
  // Left out are c, sent here but shown as declined, d, still undecided, and e, declined here but
  // shown as sent.
  expect(confirmedDecisions(received, { ...decided, 'e-target': 'decline' })).toEqual(['a-target', 'b-target']);
});

test.each<[tookMs: number | undefined, searched: number, seconds: number | null]>([
  [1200, 4, 1.2],
  [0, 4, 0.1],
  [60_000, 4, null],
  [undefined, 4.5, 30],
  [undefined, 5.5, null],
  [undefined, 3, null],
])('a search of %s ms that ended %s minutes ago took %s s', (tookMs, searched, seconds) => {
  // The ask is five minutes old. Without tookMs the two times are subtracted: an end 4.5 minutes
  // ago gives 30 s, 5.5 would be before the ask, and 3 gives 120 s, over the limit of 60.
  const offers = [{ agentDeviceId: 'mac', agentName: '', offer: {}, searchedAt: ago(searched) }];
  const ask = receivedAsk('a', 'x', { createdAt: ago(5), target: { offers } });
  const took = foundSeconds({ agentDeviceId: 'mac', ...(tookMs !== undefined && { tookMs }) }, ask);
  // Null has to pass through unrounded, since the arithmetic would turn it into 0.
  expect(took && Math.round(took * 10) / 10).toBe(seconds);
});
