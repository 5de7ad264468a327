/*
 * Plays notifications and shared files against phoneCards with a scripted host and a scripted
 * phone. Most tests start with run or showOutbox, let the pending work finish with settled, then
 * compare what the card shows with the calls that reached the host. Timers are fake, so the delays
 * of cards pass only when a test advances them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { candidate, opened, receivedAsk } from '../../thread/scripted/records.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import type { PhoneBridge } from '../native/capabilities.ts';
import { personHandle } from '../native/person-handle.ts';
import { findWaitingFrom } from './find-waiting.ts';
import { phoneCards } from './phone-cards.ts';
import { parsePhoneIntent } from './phone-intent.ts';

const ASK = '0b0c3c1e-8f5c-4a8e-9c39-0a4f6e1f2a11';
const OTHER = '1b0c3c1e-8f5c-4a8e-9c39-0a4f6e1f2a11';
const TOKEN = 'a'.repeat(24);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// An id in capitals comes back in small letters. An unknown action or a token that is too short
// becomes null while the ask stays, but without a proper id there is no intent at all.
test.each([
  [`?ask=${ASK.toUpperCase()}&act=look`, { askId: ASK, action: 'look', token: null }],
  [`ask=${ASK}&act=delete&at=short`, { askId: ASK, action: null, token: null }],
  [`?ask=${ASK}&act=send&at=${TOKEN}`, { askId: ASK, action: 'send', token: TOKEN }],
  ['?ask=17&act=send', null],
])('%s', (search, intent) => {
  expect(parsePhoneIntent(search)).toEqual(intent);
});

/** A phone on which a notification about the ask was pressed. */
function play(rows: OfferCandidate[], { isGenuine = true, answers = {} as Record<string, unknown> } = {}) {
  // Two asks with the same rows, so that a test can press a second notification while the first
  // card is up.
  const received = [ASK, OTHER].map((id) => receivedAsk(id, 'the lease'));
  const offers = Object.fromEntries(received.map((ask) => [ask.target.id, opened(ask, rows)]));
  const host = scriptedHost({ received, offers });
  const openAsk = vi.fn();
  // Has only the abilities named in answers; by default that is none, and so no fingerprint
  // either.
  const bridge = {
    has: (name: string) => name in answers,
    call: async (name: string) => (answers[name] as () => unknown)(),
  } as unknown as PhoneBridge;
  const onSharedOver = vi.fn();
  const cards = phoneCards({ host, api: async () => ({ ok: isGenuine }), openAsk, onSharedOver, bridge });
  // Counts the decisions that reached the host, which tells a file that was really sent from a
  // card that merely says so.
  const decisions = () => host.calls.filter(([name]) => name === 'decide').length;
  return { cards, host, openAsk, onSharedOver, decisions, shows: () => cards.card.get()?.shows };
}

/**
 * The async variant also lets promises run between timers; a plain advance would leave the awaited
 * host calls pending.
 */
const settled = () => vi.advanceTimersByTimeAsync(50);
const press = (askId = ASK, token: string | null = TOKEN) => ({ askId, action: 'send' as const, token });
const sure = candidate('a', 'Lease.pdf', { score: 0.9 });

test.each<[string, OfferCandidate[], string | null, boolean, string, number]>([
  ['one clear file goes by itself', [sure], TOKEN, true, 'sent', 1],
  ['an address alone sends nothing', [sure], null, true, 'confirm', 0],
  ['nor does a token that the service refuses', [sure], TOKEN, false, 'confirm', 0],
  ['a private file waits for a press', [{ ...sure, sensitive: ['iban'] }], TOKEN, true, 'confirm', 0],
  [
    'so does one of two alike',
    [sure, candidate('b', 'Lease 2.pdf', { score: 0.85 })],
    TOKEN,
    true,
    'confirm',
    0,
  ],
  [
    'and one that the computer doesn’t show first',
    [candidate('b', 'Lease 2024.pdf', { score: 0.7 }), sure],
    TOKEN,
    true,
    'confirm',
    0,
  ],
  [
    'and a single one that has only a part of what was asked for',
    [{ ...sure, score: 0.3 }],
    TOKEN,
    true,
    'confirm',
    0,
  ],
  ['without a file, the thread decides', [], TOKEN, true, 'thread', 0],
])('%s', async (_what, rows, token, isGenuine, shown, sent) => {
  const { cards, shows, decisions } = play(rows, { isGenuine });
  cards.run(press(ASK, token));
  await settled();
  expect([shows(), decisions()]).toEqual([shown, sent]);
});

test('what the computer finds later comes onto the card that said there was nothing', async () => {
  const { cards, host, shows } = play([]);
  cards.run(press());
  await settled();
  expect([shows(), cards.card.get()!.held]).toEqual(['thread', 'nothing']);
  // The host is changed only after the first look found nothing, so the file can come only from
  // lookAgain.
  host.openOffer = async (ask) => opened(ask, [sure]);
  cards.lookAgain(ASK);
  await settled();
  expect(shows()).toBe('confirm');
});

test('what was sent closes by itself; a question for the fingerprint is never replaced', async () => {
  // Resolved by hand, to keep the fingerprint question open while other things happen.
  const confirmed = Promise.withResolvers<{ ok: boolean }>();
  const answers = { 'biometric.confirm': () => confirmed.promise };
  const { cards, shows, decisions } = play([{ ...sure, sensitive: ['iban'] }], { answers });
  cards.run(press());
  await settled();
  void cards.onSend();
  await settled();
  // Neither another notification nor close may take the card away now. The press isn't lost: once
  // the finger is confirmed and the one decision made, the card of OTHER comes up.
  cards.run(press(OTHER));
  cards.close();
  await settled();
  expect([shows(), cards.card.get()!.askId]).toEqual(['face-id', ASK]);
  confirmed.resolve({ ok: true });
  await settled();
  expect([decisions(), cards.card.get()!.askId, shows()]).toEqual([1, OTHER, 'confirm']);
  // The finger was still on its way to the card before.
  const act = vi.fn();
  // Ignored, as the new card has only just appeared; 400 ms later the same press counts. Without
  // this pause a tap meant for the old card would act on the new one.
  cards.pressed(act);
  await vi.advanceTimersByTimeAsync(400);
  cards.pressed(act);
  expect(act).toHaveBeenCalledOnce();
});

test('shared files go to whoever waits, and aren’t lost to a notification', async () => {
  const { cards, host, shows } = play([sure]);
  const files = [new File(['x'], 'x.txt')];
  // The handle of the person who asked, which is how findWaitingFrom matches the files to an ask.
  const p = await personHandle(receivedAsk(ASK, '').requester.userId);
  void cards.showOutbox([{ p, files }]);
  await vi.waitFor(() => expect(shows()).toBe('outbox'));
  // The notification is for the same ask, yet the card must keep the files, since the phone gives
  // them out only once.
  cards.run(press());
  await settled();
  expect(cards.card.get()!.files).toEqual(files);
  await cards.send(files);
  expect(host.calls.at(-1)![0]).toBe('sendChosenFiles');
});

test('files that are shared one after the other all get their turn, also after the screen was left', async () => {
  const { cards, shows } = play([sure]);
  // With p null there is nobody to look up, so the test is about the order of turns alone.
  const item = (name: string) => ({ p: null, files: [new File(['x'], name)] });
  const name = (of = cards) => of.card.get()?.files[0]?.name;
  for (const one of ['a', 'b', 'c']) void cards.showOutbox([item(one)]);
  await settled();
  expect(name()).toBe('a');
  // A notification that waited comes first, and keeps its card.
  cards.run({ ...press(), action: 'look' });
  cards.close();
  await settled();
  expect([shows(), cards.card.get()!.askId]).toEqual(['confirm', ASK]);
  cards.close();
  await settled();
  expect(name()).toBe('b');
  // A second phoneCards plays the screen opened again. It is given nothing new and still shows
  // 'b', which was never closed, then 'c', then no card; 'a' was closed and doesn't return.
  const later = play([sure]).cards;
  void later.showOutbox([]);
  for (const one of ['b', 'c', undefined]) {
    await settled();
    expect(name(later)).toBe(one);
    later.close();
  }
});

test('who waits for shared files is looked up again when the line was gone', async () => {
  const { cards, host, onSharedOver, shows } = play([sure]);
  const p = await personHandle(receivedAsk(ASK, '').requester.userId);
  const { workspaces } = host;
  // Makes the lookup fail as it would offline; the original function is put back before looking
  // again.
  host.workspaces = () => Promise.reject(new Error('offline'));
  void cards.showOutbox([{ p, files: [new File(['x'], 'x.txt')] }]);
  await settled();
  expect(shows()).toBe('outbox-unknown');
  host.workspaces = workspaces;
  void cards.lookWhoWaits();
  await vi.waitFor(() => expect(shows()).toBe('outbox'));
  // Files that are only waiting aren't over yet. The call comes with the sending, before the card
  // is closed, and closing must not repeat it.
  expect(onSharedOver).not.toHaveBeenCalled();
  await cards.send(cards.card.get()!.files);
  // The page may end while the card still says so.
  expect([shows(), onSharedOver.mock.calls.length]).toEqual(['outbox-sent', 1]);
  cards.close();
  await settled();
  expect(onSharedOver).toHaveBeenCalledOnce();
});

test('of two waiting asks the newer one is answered, and none that was', async () => {
  // Ages in minutes: the newest, at 1, is already sent and drops out, so the one at 5 wins over
  // the one at 30.
  const asks = [30, 5, 1].map((minutes, at) => {
    const ask = receivedAsk(`ask-${at}`, 'x');
    const status = at === 2 ? ('SENT' as const) : ask.target.status;
    const createdAt = new Date(Date.now() - minutes * 60_000).toISOString();
    return { ...ask, createdAt, target: { ...ask.target, status } };
  });
  const found = await findWaitingFrom(
    scriptedHost({ received: asks }),
    await personHandle(asks[0]!.requester.userId),
  );
  expect(found?.id).toBe('ask-1');
});
