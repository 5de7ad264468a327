// The demo's people and computers, without a screen. Time is played.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
// Loaded with the first answer otherwise, which takes no played time.
import '../library/library-file-body.ts';
import { createMockHost } from '../mock-host.ts';
import { BEN, DANA, HERE, MAC, manyTeams, PC, WS } from './cast.ts';
import { deliver, deliverAnswer } from './deliver.ts';
import { sentAsk } from './make-asks.ts';
import { makeWorld } from './make-world.ts';
import { titleOf } from './self-ask.ts';

// Set before a host is made, so that the world's timers and Date run on played time from the
// start.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A host, with what it tells. */
function play(query = '') {
  // A host for each call, so nothing that one test does reaches another.
  const host = createMockHost({ query: new URLSearchParams(query) });
  const told: TeammateHostEvent[] = [];
  host.subscribe((event) => told.push(event));
  /** What a call answers once its time has passed. */
  const later = async <T>(call: Promise<T>, ms = 1000): Promise<T> => {
    // The error is caught before time moves on. Otherwise a call that fails while the clock is
    // played would count as an unhandled rejection; it is thrown again once the time has passed.
    const settled = call.catch((error) => error);
    await vi.advanceTimersByTimeAsync(ms);
    const answer = await settled;
    if (answer instanceof Error) throw answer;
    return answer;
  };
  // askById waits for no timer here, so these two can be awaited without playing time. Each call
  // gives a fresh copy, which is why the tests read again after each step.
  const mine = async (askId: string): Promise<TeammateAsk> =>
    (await host.askById!(askId, 'sent')) as TeammateAsk;
  const toMe = async (askId: string): Promise<ReceivedAsk> =>
    (await host.askById!(askId, 'received')) as ReceivedAsk;
  return { host, told, later, mine, toMe };
}

/**
 * "as const" keeps the scope as the literal "person" and not just a string.
 */
const ask = (text: string, toUserId = BEN) => ({ workspaceId: WS, scope: 'person', toUserId, text }) as const;

test('whoever is asked for a file that they have sends it, whoever hasn’t says so, and whose computer is off stays silent', async () => {
  // mockFresh=1 leaves out the past and Ben's own later ask, so what is told comes from these
  // three asks.
  const { host, later, mine, told } = play('mockFresh=1');
  // Each ask plays a second before the next one starts. The lease thus has about six seconds
  // behind it when it is read below, and the tickets about nine when their turn comes.
  const [lease, tickets, dana] = [
    await later(host.ask(ask('the signed lease'))),
    await later(host.ask(ask('two cinema tickets'))),
    await later(host.ask(ask('the holidays', DANA))),
  ];
  await vi.advanceTimersByTimeAsync(3000);
  const [{ delivery }] = (await mine(lease.id)).targets as [TeammateAsk['targets'][0]];
  expect(delivery).toMatchObject({ keys: { [HERE]: { v: 1 } } });
  // Updates about the other two asks, and events of other types, become empty lists and vanish, so
  // the statuses can be compared in their exact order.
  const statuses = told.flatMap((event) =>
    event.type === 'update' && event.askId === lease.id ? event.status : [],
  );
  expect(statuses).toEqual(['waiting', 'arriving', 'sent']);
  await vi.advanceTimersByTimeAsync(4000);
  expect(await mine(tickets.id)).toMatchObject({ status: 'DECLINED', targets: [{ status: 'declined' }] });
  // Silence isn't a refusal: the ask stays open, and "delivered: false" tells that no computer has
  // got it.
  expect(await mine(dana.id)).toMatchObject({
    status: 'OPEN',
    targets: [{ status: 'waiting', delivered: false }],
  });
});

test('a cancelled ask gets no answer any more', async () => {
  const { host, later, mine } = play('mockFresh=1');
  // Only 200 ms, so that the cancelling comes before the answer.
  const { id } = await later(host.ask(ask('the signed lease')), 200);
  await later(host.cancel(id));
  // Nine seconds are well beyond the time in which the same lease is sent when nobody cancels, so
  // an answer that still came would show.
  await vi.advanceTimersByTimeAsync(9000);
  expect(await mine(id)).toMatchObject({
    status: 'CANCELLED',
    targets: [{ status: 'cancelled', delivery: null }],
  });
});

test('what the person sets for their devices stays set', async () => {
  const { host, later } = play('mockFresh=1');
  // The spaces around the name are there to show that they are trimmed off.
  await later(host.setSettings({ ownReach: 'off', deviceName: ' Desk ' }));
  // Names one setting only; the reach and the name set before must survive it.
  await later(host.setSettings({ ownUnlock: false }));
  expect(await host.settings!()).toMatchObject({ ownReach: 'off', ownUnlock: false, deviceName: 'Desk' });
});

// A number above the limit is cut to 40. A word, or nothing, gives an empty list, whose last team
// is undefined.
test.each([
  ['12', 12, 'Northlight Film 2'],
  ['100', 40, 'Winter Market 4'],
  ['many', 0, undefined],
  [null, 0, undefined],
])('manyTeams=%s gives %i teams', (wanted, count, last) => {
  const teams = manyTeams(wanted);
  expect([teams.length, teams.at(-1)]).toEqual([count, last]);
});

// Sixty letters are cut to 48, the capital and 47 more. In the third row the colon becomes a space
// beside the one already there, hence two.
test.each([
  ['the ', 'Notes'],
  ['my gym schedule', 'Gym schedule'],
  ['plans: a/b?', 'Plans  a b'],
  ['x'.repeat(60), `X${'x'.repeat(47)}`],
])('“%s” is about “%s”', (text, title) => expect(titleOf(text)).toBe(title));

test('one’s own computers answer one after the other; what was declined in between gets no further list', async () => {
  // The web variant is needed for a second computer: without it only the PC would have a list.
  const { host, later, toMe } = play('mockFresh=1&mockVariant=web');
  const own = await later(host.ask({ workspaceId: WS, scope: 'self', text: 'the gym schedule' }), 150);
  // About 1,350 ms have now passed: after the first list at 1,100 and before the second at 2,400,
  // so only the PC has answered.
  await vi.advanceTimersByTimeAsync(1200);
  const first = await toMe(own.id);
  expect(first.target).toMatchObject({ status: 'OFFERED', offers: [{ agentDeviceId: PC }] });
  await later(host.decide(first, 'decline'), 300);
  // Plays past the second list's time. Its timer does fire, but finds DECLINED, which isn't an
  // open status, and adds nothing.
  await vi.advanceTimersByTimeAsync(3000);
  expect((await toMe(own.id)).target).toMatchObject({ status: 'DECLINED', offers: [{ agentDeviceId: PC }] });

  const again = await later(host.ask({ workspaceId: WS, scope: 'self', text: 'our EIN' }), 150);
  // Long enough for both lists, as nothing is decided in between. The PC stands first because it
  // answered first.
  await vi.advanceTimersByTimeAsync(4000);
  const asked = await toMe(again.id);
  expect(asked.target.offers.map(({ agentDeviceId }) => agentDeviceId)).toEqual([PC, MAC]);
  const opened = await host.openOffer(asked);
  // Both lists open as one offer, and the value that only the first one carried is still in it.
  expect(opened).toMatchObject({ state: 'opened', computers: 2, offer: { fieldAsk: { field: 'us.ein' } } });
});

test.each([
  ['mockSelf=none', { status: 400, code: 'NoComputers' }],
  ['mockSelf=unconfirmed', { status: 403, code: 'DeviceNotConfirmed' }],
])('with %s, nobody can be asked', async (query, refusal) => {
  // Not awaited here, so that the rejection reaches the expectation below. The refusal is matched
  // by status and code, not by its words.
  const { host, later } = play(query);
  const asked = later(host.ask({ workspaceId: WS, scope: 'self', text: 'the lease' }));
  await expect(asked).rejects.toMatchObject(refusal);
});

test('a large delivery is told as one, and a value keeps its size', () => {
  // A world without a host: deliver and deliverAnswer do their work at once, so no time has to be
  // played.
  const world = makeWorld(new URLSearchParams('mockBig=1'));
  const one = sentAsk(world, 'notes', [BEN]);
  // A thousand bytes are handed over, yet 30 MiB are told, which is 31,457,280 bytes. Only the
  // size that is shown grows.
  deliver(world, one, one.targets[0]!, { name: 'a.txt', type: 'text/plain', bytes: new Uint8Array(1000) });
  expect(one).toMatchObject({ status: 'DONE', targets: [{ delivery: { sizeBytes: 30 * 1024 ** 2 } }] });
  const other = sentAsk(world, 'the total', [BEN]);
  const source = { name: 'Bill.pdf' };
  deliverAnswer(world, other, other.targets[0]!, {
    fieldId: 'total',
    value: '€ 12.00',
    edited: false,
    validated: true,
    source,
    agreeing: 1,
  });
  // An upper bound and not an exact size: it is enough to tell a small value from the 30 MiB that
  // a file gets in the same world.
  expect(other.targets[0]!.delivery!.sizeBytes).toBeLessThan(20_000);
});

test('what waits is sent once, now or later, and refused afterwards', async () => {
  // Needs the past, which holds the ask from Ben that waits here. The seven calls below play a
  // second each, so his second ask, due after twelve, doesn't come in between and isn't found in
  // its place.
  const { host, later } = play();
  // Read anew each time, because received() gives copies and an older one wouldn't show what has
  // changed.
  const open = async () => (await host.received(WS)).find(({ requester }) => requester.userId === BEN)!;
  // Counts from the played clock, so minus one hour is in the past for the host, too.
  const at = (hours: number) => new Date(Date.now() + hours * 3600_000).toISOString();
  await expect(later(host.schedule!(await open(), at(-1)))).rejects.toMatchObject({ status: 400 });
  const tonight = at(3);
  await later(host.schedule!(await open(), tonight));
  expect((await open()).target.scheduled).toEqual({ at: tonight, ready: false });
  // Null takes the plan back and leaves the ask open, or the decision below would be refused.
  await later(host.schedule!(await open(), null));

  const { id } = (await open()).target;
  const offer = await host.openOffer(await open());
  // If the offer didn't open, the list is empty and the next line fails with a clear count.
  const refs = offer.state === 'opened' ? offer.offer.candidates.map(({ ref }) => ref) : [];
  expect(refs).toHaveLength(3);
  await later(host.decideMany!(id, refs.slice(0, 2), 'item', 1));
  expect((await open()).target.status).toBe('SENT');
  await expect(later(host.decideMany!(id, refs, 'item', 1))).rejects.toMatchObject({ status: 409 });
  // One entry and not two: the refused call throws before anything is noted.
  expect(host.records.wave2Decisions).toEqual([{ targetId: id, refs: refs.slice(0, 2), mode: 'item' }]);
  await expect(later(host.schedule!(await open(), at(3)))).rejects.toMatchObject({ status: 409 });
  // Here a late decision resolves to "stale", whereas schedule and decideMany reject.
  expect(await later(host.decide(await open(), 'decline'))).toBe('stale');
});

test('a blocked person’s asks are hidden until they aren’t blocked any more', async () => {
  const { host, later } = play();
  // Looks at the list as a screen gets it. Blocking only filters what is read and deletes no ask,
  // so unblocking brings Ben's back.
  const fromBen = async () => (await host.received(WS)).some(({ requester }) => requester.userId === BEN);
  expect(await fromBen()).toBe(true);
  await later(host.blockPerson!(BEN, null));
  expect(await fromBen()).toBe(false);
  await later(host.unblockPerson!(BEN));
  expect(await fromBen()).toBe(true);
});

test('twelve seconds after the first look, Ben asks, too', async () => {
  const { host, told } = play();
  // This first read starts the twelve seconds; without it, no timer would be set.
  await host.received(WS);
  // A tenth of a second more than the timer needs.
  await vi.advanceTimersByTimeAsync(12_100);
  const asked = told.find(({ type }) => type === 'ask');
  expect(asked).toMatchObject({ workspaceId: WS });
  // The new ask leads the list, ahead of the one that Ben sent in the past.
  const [first] = await host.received(WS);
  expect(first).toMatchObject({
    text: 'the signed lease',
    target: { status: 'OFFERED', offers: [{ agentDeviceId: MAC }] },
  });
});

test('two hundred and forty pictures come as one set, the newest first', async () => {
  // Without the past, the sent list holds the gifts alone, so it can be counted exactly. The read
  // waits until they are ready, and no time needs to be played.
  const { host } = play('mockFresh=1&mockGift=set');
  const gifts = await host.sent(WS);
  expect(gifts).toHaveLength(240);
  // One batch id for all of them is what makes them a single set.
  expect(new Set(gifts.map(({ batchId }) => batchId)).size).toBe(1);
});
