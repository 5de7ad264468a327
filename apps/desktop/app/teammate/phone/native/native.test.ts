/*
 * Runs what the teammate does with the phone's own program against a scripted bridge, which
 * records its calls and answers from a plain table. The first test holds the common rule that a
 * missing or failing capability gives an empty answer and throws nothing. The others take one flow
 * at a time, from widgets, people and files to sending, tokens and notifications, and mostly
 * compare the recorded calls with what should have left the page. Where a flow also needs a host,
 * a service or a clock, the test hands in its own.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { NativeCallError } from '../../../core/phone/bridge.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { candidate, opened, receivedAsk, receivedFile } from '../../thread/scripted/records.ts';
import { confirmBiometric } from './biometric.ts';
import type { PhoneBridge } from './capabilities.ts';
import { rememberPeople, updateWidgets } from './home-screen.ts';
import { startLive, updateLive } from './live-activity.ts';
import { oneTapPick } from './one-tap.ts';
import { personHandle } from './person-handle.ts';
import { attachNativePreview, PREVIEW_MAX_BYTES, pickRecent, previewFile, takeOutbox } from './phone-files.ts';
import { redeemToken, refreshDrawerGrant, registerRichPush, takeDrawerCounts } from './phone-service.ts';
import { sendConfirmed } from './send-confirmed.ts';

// One test puts its own `localStorage` in place, which must not reach the next one.
afterEach(() => vi.unstubAllGlobals());

/**
 * It has to be a real UUID, since `startLive` and `updateLive` turn others away before they reach
 * the bridge.
 */
const ASK = '0b0c3c1e-8f5c-4a8e-9c39-0a4f6e1f2a11';

/** A phone that can do what it has an answer for; a function may refuse. */
function phone(answers: Record<string, unknown>) {
  const calls: [string, never][] = [];
  const bridge = {
    // Being listed is what counts, so a capability whose answer is an empty object is still there.
    has: (name: string) => name in answers,
    async call(name: string, args: never) {
      calls.push([name, args]);
      const answer = answers[name];
      // `call` is async, so a function that throws here gives a rejected promise, as a failing
      // phone would.
      return typeof answer === 'function' ? answer(args) : answer;
    },
  } as unknown as PhoneBridge;
  return { bridge, calls };
}

const fails = (code: 'cancelled' | 'failed') => () => {
  throw new NativeCallError(code);
};
const file = (name: string) => ({ name, mime: 'text/plain', dataBase64: 'aGk=' });

test('a phone that can’t, refuses or fails answers as one that has nothing, and nothing is thrown', async () => {
  // The first phone lists nothing, so the functions stop at `has`; the second lists what they need
  // and fails at the call. Both ways must end in the same answers.
  for (const { bridge } of [phone({}), phone(refusing())]) {
    expect(await confirmBiometric(bridge)).toBe(false);
    expect(await startLive(ASK, 'ben', bridge)).toBeNull();
    await updateLive(ASK, 'sending', 'ben', bridge);
    await updateWidgets({ needsYou: 1, arrived: 1 }, bridge);
    expect(await rememberPeople([{ userId: 'ben', displayName: 'Ben' }], bridge)).toBe(0);
    expect(await pickRecent('photo', bridge)).toEqual([]);
    expect(await previewFile(new Blob(['x']), 'x', bridge)).toBe(false);
    expect(await takeOutbox(bridge)).toEqual([]);
    expect(
      await registerRichPush(
        async () => ({ ok: true }),
        bridge,
        async () => {},
      ),
    ).toBe(false);
  }
});

function refusing(): Record<string, unknown> {
  // A name that is left out here would be tested as missing a second time and not as failing.
  // "liveActivity.end" isn't needed, because the test updates to "sending", which doesn't end
  // anything.
  const names = [
    'biometric.confirm',
    'liveActivity.start',
    'liveActivity.update',
    'widget.update',
    'people.remember',
    'files.pickRecent',
    'files.preview',
    'outbox.take',
    'push.status',
    'push.register',
  ];
  return Object.fromEntries(names.map((name) => [name, fails('failed')]));
}

// Between them the rows cover a count above the limit, one below zero, a fraction and a value that
// is no number.
test.each([
  [
    { needsYou: 150, arrived: -3 },
    { needsYou: 99, arrived: 0 },
  ],
  [
    { needsYou: 4.7, arrived: 'x' },
    { needsYou: 4, arrived: 0 },
  ],
])('widgets show %o as %o', async (counts, shown) => {
  const { bridge, calls } = phone({ 'widget.update': {} });
  await updateWidgets(counts, bridge);
  expect(calls).toEqual([['widget.update', shown]]);
});

test('at most 200 people are remembered, each once, by a handle and a clean name', async () => {
  const { bridge, calls } = phone({ 'people.remember': {} });
  // More people than the limit, with two spaces and a mark that turns the writing direction in
  // each name. Both must be gone from "Person 0" below.
  const people = Array.from({ length: 250 }, (_, at) => ({
    userId: `u${at}`,
    displayName: `Person  ${at}\u202e`,
  }));
  // The first person comes twice but takes one place, so the 200 are different people.
  expect(await rememberPeople([people[0]!, ...people, { userId: 'x', displayName: ' ' }], bridge)).toBe(200);
  const told = (calls[0]![1] as { people: object[] }).people;
  expect(told).toHaveLength(200);
  expect(told[0]).toEqual({ p: await personHandle('u0'), name: 'Person 0' });
  // Eight hex digits are what the phone gets in place of the user's id.
  expect(await personHandle('u0')).toMatch(/^[\da-f]{8}$/);
});

test('five files at hand are taken, photos of a day, others of three', async () => {
  const { bridge, calls } = phone({
    'files.pickRecent': { files: Array.from({ length: 8 }, () => file('a')) },
  });
  // The phone answers with eight files although it was told a maximum, so the page has to cut the
  // list itself.
  expect(await pickRecent('photo', bridge)).toHaveLength(5);
  await pickRecent('doc', bridge);
  expect(calls.map(([, args]) => (args as { sinceHours: number }).sinceHours)).toEqual([24, 72]);
});

test('the outbox tells for whom a file is; a file that can’t be read is left out', async () => {
  // The first handle is in capitals and comes back in small letters; "abc" is too short for a
  // handle and becomes null, while its item stays. The file without data is dropped, and the one
  // beside it is kept.
  const items = [
    { p: 'ABCDEF01', files: [file('a.txt'), { name: 'b' }] },
    { p: 'abc', files: [] },
  ];
  const [first, second] = await takeOutbox(phone({ 'outbox.take': { items } }).bridge);
  expect([first!.p, second!.p]).toEqual(['abcdef01', null]);
  expect(first!.files.map(({ name, type, size }) => [name, type, size])).toEqual([['a.txt', 'text/plain', 2]]);
});

test('the phone shows files up to 40 MiB; the host shows the others, and all of them afterwards', async () => {
  const { bridge, calls } = phone({ 'files.preview': {} });
  // A size of one byte over the limit is enough here, so no real 40 MiB are needed.
  const large = { size: PREVIEW_MAX_BYTES + 1, type: '' } as Blob;
  expect(await previewFile(large, 'large', bridge)).toBe(false);
  const own = vi.fn(async () => {});
  const host: Pick<TeammateHost, 'open'> = { open: own };
  // This replaces `open` on the host object itself and answers the way back. The test therefore
  // calls `host.open` anew each time and doesn't keep a reference to it.
  const undo = attachNativePreview(host, bridge);
  await host.open!({
    ...receivedFile('d1', 'Lease.txt'),
    canOpen: true,
    bytes: async () => new Uint8Array([104, 105]),
  });
  expect(calls).toEqual([
    ['files.preview', expect.objectContaining({ name: 'Lease.txt', dataBase64: 'aGk=' })],
  ]);
  // A file that can't be opened goes to the host's own `open`. That is its first call, which also
  // shows that Lease.txt didn't reach it.
  await host.open!({ ...receivedFile('d2', 'x.zip'), canOpen: false });
  expect(own).toHaveBeenCalledOnce();
  undo();
  // The very same function is back, not a wrapper around it.
  expect(host.open).toBe(own);
});

const clear = candidate('a', 'Lease.pdf', { preselect: true });
// All but the first row change something that rules out one tap. The last column is the
// candidate's ref when the pick succeeds and otherwise the reason for refusing.
test.each<[string, Partial<OfferPlaintext>, string]>([
  ['one file', { candidates: [clear] }, 'a'],
  ['nothing', { candidates: [] }, 'nothing'],
  ['a detail', { candidates: [clear], fieldAsk: { field: 'iban' } }, 'value'],
  ['a set', { candidates: [{ ...clear, role: 'item' }] }, 'set'],
  ['an unread file', { candidates: [clear], held: 'unread' }, 'reading'],
  ['two that fit', { candidates: [clear], held: 'close-call' }, 'close-call'],
  ['a file to be seen first', { candidates: [clear], held: 'look' }, 'held'],
  ['none suggested', { candidates: [candidate('b', 'x')] }, 'held'],
  ['half a file', { candidates: [{ ...clear, partial: true }] }, 'partial'],
  ['another year', { candidates: [{ ...clear, checks: [{ k: 'period', asked: {}, found: {} }] }] }, 'checks'],
])('one tap, and %s', (_what, offer, answer) => {
  // The row's offer is spread last, so its candidates replace the empty list.
  const verdict = oneTapPick({ v: 1, askId: 'a', targetId: 't', candidates: [], ...offer });
  expect(verdict.ok ? verdict.candidate.ref : verdict.reason).toBe(answer);
});

/**
 * Builds what a send needs around one candidate. Its device id is that of the one computer in
 * `myDevices`, which is offline; the sent result takes its name and state from there.
 */
function sending(more: Partial<OfferCandidate> = {}, decide: TeammateHost['decide'] = async () => 'done') {
  const ask = receivedAsk('lease', 'the lease');
  const row = candidate('a', 'Lease.pdf', { agentDeviceId: 'mac', ...more });
  const { offer } = opened(ask, [row]) as { offer: OfferPlaintext };
  const myDevices = async () => [{ id: 'mac', name: 'Mac', online: false }] as never;
  return { send: { ask, offer, candidate: row }, host: { decide: vi.fn(decide), myDevices } };
}

test('a private file goes only after the fingerprint, and the person may try again', async () => {
  const { send, host } = sending();
  // High risk together with `bioCheck` is what makes this send ask for the fingerprint.
  const risky = { ...send, risk: 'high', bioCheck: true } as const;
  const steps: string[] = [];
  const refused = phone({ 'biometric.confirm': fails('cancelled') }).bridge;
  const first = await sendConfirmed(risky, { host, bridge: refused, onStep: (step) => steps.push(step) });
  expect(first).toMatchObject({ step: 'confirm', reason: 'biometric-refused', bioCheck: true });
  // A refusal must stop the send before the host has decided anything.
  expect(host.decide).not.toHaveBeenCalled();
  const { bridge } = phone({ 'biometric.confirm': { ok: true } });
  // The refused result itself is the input of the second try, so it has to carry all that a send
  // needs. The old reason must not outlive the success.
  const second = await sendConfirmed(first, { host, bridge, onStep: (step) => steps.push(step) });
  expect(second).toMatchObject({ step: 'sent', computerOnline: false, computerName: 'Mac' });
  expect(second).not.toHaveProperty('reason');
  // Each try asks once, and "sending" comes only after the fingerprint was accepted.
  expect(steps).toEqual(['face-id', 'face-id', 'sending']);
});

test('what goes from the phone goes now, whatever time an earlier try was given', async () => {
  const { send, host } = sending();
  // The ask still has a time from an earlier try, though it isn't ready.
  const target = { ...send.ask.target, scheduled: { at: new Date().toISOString(), ready: false } };
  const schedule = vi.fn(async () => {});
  const ask = { ...send.ask, target };
  await sendConfirmed({ ...send, ask }, { host: { ...host, schedule }, bridge: phone({}).bridge });
  // Null takes that time away. It has to happen before `decide`, or the decision would be made
  // while the ask still had its old time.
  expect(schedule).toHaveBeenCalledExactlyOnceWith(ask, null);
  expect(schedule).toHaveBeenCalledBefore(host.decide);
});

// The first two reject and the third resolves with "stale", so an answer that arrives without an
// error isn't yet a success. Only the code "uv-required" sets the second apart from a plain error.
test.each([
  ['the service fails', () => Promise.reject(new Error('no')), 'error'],
  ['the device must be unlocked', () => Promise.reject({ code: 'uv-required' }), 'unlock-needed'],
  ['somebody was faster', async () => 'stale' as const, 'answered'],
])('nothing counts as sent when %s', async (_why, decide, reason) => {
  const { send, host } = sending({}, decide);
  expect(await sendConfirmed(send, { host, bridge: phone({}).bridge })).toMatchObject({
    step: 'failed',
    reason,
  });
});

test('a button’s token is redeemed; opening needs none', async () => {
  const api = vi.fn(async () => ({ ok: true }));
  const intent = { askId: ASK, token: 'a'.repeat(20) };
  // Opening answers false without a call to the service, so false doesn't mean here that a redeem
  // failed.
  expect(await redeemToken(api, { ...intent, action: 'open' })).toBe(false);
  expect(api).not.toHaveBeenCalled();
  expect(await redeemToken(api, { ...intent, action: 'send' }, 'phone-1')).toBe(true);
  const body = { token: intent.token, askId: ASK, action: 'send', device: 'phone-1' };
  expect(api).toHaveBeenCalledWith('POST', '/teammate/w3/phone/redeem', body);
});

test('the pass for the share sheet is handed over twice a day, and only a whole one', async () => {
  // Stands in for the page's storage, so that what one call keeps is there for the next.
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => kept.get(name) ?? null,
    setItem: (name: string, value: string) => kept.set(name, value),
  });
  const { bridge, calls } = phone({ 'shelf.grant': {} });
  const now = () => Date.UTC(2027, 0, 1, 8);
  const grant = (length: number, at = now) =>
    refreshDrawerGrant(async () => ({ token: 'x'.repeat(length), expiresAt: '' }), bridge, at);
  // 42 characters are too few and 43 are enough. The array runs in order: the refused token
  // doesn't use up the turn, so the second call goes through, and the third comes too soon after
  // it.
  expect([await grant(42), await grant(43), await grant(43)]).toEqual([false, true, false]);
  // Twelve hours later the next one is due, which makes two calls to the phone in all.
  expect(await grant(43, () => now() + 12 * 3600_000)).toBe(true);
  expect(calls).toHaveLength(2);
});

test('what was taken from the share sheet counts as use, unless nothing is counted', async () => {
  // The day holds null instead of counts, which must not throw.
  const { bridge, calls } = phone({ 'shelf.counts': { days: { '2027-01-01': null } } });
  await takeDrawerCounts(bridge);
  // A phone without the capability has to pass quietly. It records into its own list, so the
  // expectation below is about the first phone alone.
  await takeDrawerCounts(phone({}).bridge);
  // With nothing being counted the phone is still called, with `on` false, which makes it forget
  // what it has.
  expect(calls).toEqual([['shelf.counts', { on: false }]]);
});

test('notifications with buttons come only where all are allowed', async () => {
  const register = (permission: string) => {
    // Both phones would hand out a token, so the permission alone makes the difference.
    const answers = { 'push.status': { permission }, 'push.register': { token: 't' }, 'outbox.take': {} };
    return registerRichPush(
      async () => ({ ok: true }),
      phone(answers).bridge,
      async () => {},
    );
  };
  expect([await register('provisional'), await register('granted')]).toEqual([false, true]);
});
