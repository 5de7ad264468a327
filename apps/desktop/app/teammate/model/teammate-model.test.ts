/*
 * Runs the teammate model against a service in memory, on fake timers, and checks what its state
 * shows. `world` builds the service, a host whose answers can be late or fail, and a model with
 * its outbox store; `started` starts it and lets the first reads finish. A test then changes the
 * service, sends events through `tell`, moves the clock and looks at `state()`. Answers come by
 * `setTimeout`, so nothing arrives until the clock is moved. To act out a closed tab, a test stops
 * the model and starts a second one on the same host and store.
 */
import process from 'node:process';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { requestIdOf } from '#shared/teammate/lifecycle/local-id.ts';
import type { ReceivedAsk, TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { fallbackStore, memoryStore } from '../../core/asks/key-value-store.ts';
import type { AskInput, TeammateHost } from '../hosts/teammate-host.ts';
import { createTeammateModel } from './teammate-model.ts';

/** `VITE_SEED=…` plays a run again. */
const SEED = Number(process.env.VITE_SEED) || 1 + (Date.now() % 1_000_000);
/**
 * Status 0 marks a service that wasn't reached. Refusals in these tests carry 404 instead, and the
 * two must end differently: one waits, the other is given back.
 */
const OFFLINE = Object.assign(new Error('You are offline.'), { status: 0, code: 'OFFLINE' });

// The fixed date lies a week before the `expiresAt` that `ask` gives, so asks are still open
// unless a test moves the clock that far.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-09T10:00:00Z') }));
afterEach(() => void vi.useRealTimers());

const target = (id: string, more: Partial<TeammateTarget> = {}): TeammateTarget => ({
  id,
  ownerId: 'ben',
  ownerName: 'Ben',
  ownerAvatarUrl: null,
  status: 'waiting',
  delivered: false,
  decidedAt: null,
  delivery: null,
  ...more,
});

/**
 * Spread over a waiting target, this makes it a delivered one. The delivery's id is the key under
 * `state().files`, while `landed` goes by the target's id. The default size is small enough to be
 * opened unasked; tests pass 10 ** 9 for a film that isn't.
 */
const arrived = (id: string, sizeBytes = 2048): Partial<TeammateTarget> => {
  const delivery = { id, sizeBytes, keys: {}, expiresAt: '', firstDownloadedAt: null };
  return { status: 'sent', delivered: true, delivery };
};

const ask = (id: string, more: Partial<TeammateAsk> = {}): TeammateAsk => ({
  id,
  workspaceId: 'team',
  scope: 'person',
  text: `words of ${id}`,
  reason: null,
  status: 'OPEN',
  createdAt: new Date().toISOString(),
  expiresAt: '2026-03-16T10:00:00Z',
  targets: [target(`t-${id}`)],
  ...more,
});

/**
 * Carries the prefix `r-` on its target, so that an ask in both boxes has different target ids on
 * its two sides. The cast is needed because the object isn't a complete `ReceivedAsk`.
 */
const askOfBen = (id: string, workspaceId = 'team') =>
  ({
    ...ask(id, { workspaceId }),
    requester: { userId: 'ben', displayName: 'Ben', avatarUrl: null, devices: [] },
    target: { id: `r-${id}`, status: 'PENDING', searchedAt: null, offers: [], decidedAt: null },
  }) as unknown as ReceivedAsk;

/** A service and this device's way to it; tests change what it holds and how long it takes. */
function world(more: Partial<TeammateHost> = {}) {
  const service = {
    sent: [] as TeammateAsk[],
    received: [] as ReceivedAsk[],
    asked: [] as AskInput[],
    cancelled: [] as string[],
    /** Of the next answers, one after the other. */
    delays: [] as number[],
    offline: false,
  };
  // Does nothing until the model subscribes, so an event told before the start is lost.
  let hear: (event: TeammateHostEvent) => void = () => {};
  /** What the service says is settled when the question reaches it; the answer may take long. */
  const answer = async <T>(read: () => T): Promise<T> => {
    // The connection is checked when the question is put. Going offline later doesn't stop an
    // answer that is already on its way.
    if (service.offline) throw OFFLINE;
    // The copy is taken before the wait, so a late answer holds old facts, as on a slow line.
    // Without it, later changes to `service` would show up in answers and even in the model's
    // state.
    const value = structuredClone(read());
    // Each answer uses up one delay, in the order of the questions; with none left it takes 1 ms.
    await new Promise((done) => setTimeout(done, service.delays.shift() ?? 1));
    return value;
  };
  const ben = { userId: 'ben', displayName: 'Ben', online: true, isMe: false, devices: [] };
  const host = {
    caps: { shareFolders: false },
    // Holds one listener: a second model that subscribes takes the events over from the first.
    // Unsubscribing does nothing here.
    subscribe(listener: typeof hear) {
      hear = listener;
      return () => {};
    },
    me: async () => ({ userId: 'ada', displayName: 'Ada', avatarUrl: null }),
    workspaces: async () =>
      ['team', 'other'].map((id) => ({ id, name: id, kind: 'STANDARD' as const, enabled: true })),
    ensureDevice: async () => ({ id: 'here', name: 'Browser', platform: 'web' }),
    people: async () => [ben as unknown as TeammatePerson],
    sent: (id: string) => answer(() => service.sent.filter(({ workspaceId }) => workspaceId === id)),
    received: (id: string) => answer(() => service.received.filter(({ workspaceId }) => workspaceId === id)),
    askById: (id: string, box: 'sent' | 'received') =>
      answer(() => [...service[box]].find((one) => one.id === id) ?? null),
    async ask(input: AskInput) {
      // Noted before the connection is checked, so failed tries count as well. Ids are made from
      // this length, which is why an ask that got through at the second try is `ask-2`.
      service.asked.push(input);
      if (service.offline) throw OFFLINE;
      const made = ask(`ask-${service.asked.length}`, {
        text: input.text.trim(),
        workspaceId: input.workspaceId,
      });
      service.sent.push(made);
      return made;
    },
    async cancel(id: string) {
      service.cancelled.push(id);
      service.sent = service.sent.map((one) => (one.id === id ? { ...one, status: 'CANCELLED' } : one));
    },
    // Unlike `cancel`, it fails while offline, and it changes no ask of the service.
    cancelRequest: async (id: string) => {
      if (service.offline) throw OFFLINE;
      service.cancelled.push(id);
      return null;
    },
    openOffer: async () => ({ state: 'none' }),
    receive: async (_: TeammateAsk, __: string, { deliveryId = '' } = {}) =>
      ({ deliveryId, name: 'lease.pdf' }) as ReceivedFile,
    decide: async () => 'done',
    myDevices: async () => [],
    keyWarnings: () => [],
    deviceNotices: () => [],
    ...more,
  } as unknown as TeammateHost;
  // One store for the whole world: a model made later with it finds what the first one left in its
  // outbox.
  const store = fallbackStore(memoryStore());
  const model = createTeammateModel(host, { outboxStore: () => store });
  return {
    service,
    model,
    store,
    host,
    // Wrapped in a function because `hear` is replaced on subscribing; handing out `hear` itself
    // would give the empty one from the beginning.
    tell: (event: TeammateHostEvent) => hear(event),
    state: model.store.get,
  };
}

/**
 * `before` runs ahead of the start, so what it puts into the service belongs to the model's first
 * look. What a test adds afterwards counts as new.
 */
async function started(more?: Partial<TeammateHost>, before?: (made: ReturnType<typeof world>) => void) {
  const made = world(more);
  before?.(made);
  const stop = made.model.start();
  // With 1 ms for an answer, 10 ms are enough for several reads that wait for each other.
  await vi.advanceTimersByTimeAsync(10);
  return { ...made, stop };
}

const update = (askId: string, status = 'waiting'): TeammateHostEvent => ({ type: 'update', askId, status });

test('what came before this page had its first connection is there with it', async () => {
  const { service, tell, state } = await started();
  // Added after the first reads and without an event of its own, so only the news of the
  // connection can make the model look again.
  service.received.push(askOfBen('early'));
  tell({ type: 'connection', connected: true });
  await vi.advanceTimersByTimeAsync(100);
  expect(state().received).toMatchObject([{ id: 'early' }]);
});

test('a device that is set up again after signing out has its line', async () => {
  const { model, tell, state } = await started({ signOutDevice: async () => {} });
  tell({ type: 'connection', connected: true });
  // The connection was up before and isn't told of again, so `connected` must outlive the clearing
  // of the state.
  await model.actions.signOutDevice();
  expect(state()).toMatchObject({ phase: 'signed-out', sent: [], connected: true });
});

// Plays 400 random steps in which asks only ever move forward in the service. A step back on the
// screen can therefore only come from an old answer that overwrote a newer one. The seed in each
// message lets a failed run be repeated.
test('however late answers come, no ask goes back, and in the end the screen shows what the service holds', async () => {
  let random = SEED;
  // The product stays below 2 ** 53, so it is exact and a seed gives the same run everywhere. A
  // seed of 0 would roll nothing but 0, which the fallback of `SEED` prevents.
  const dice = (sides: number) => (random = (random * 48271) % 2147483647) % sides;
  const { service, tell, state } = await started();
  // -1 for an ask that isn't there, 0 while it waits and 1 once its file was sent.
  const rank = (one: TeammateAsk | undefined) =>
    one ? ['waiting', 'sent'].indexOf(one.targets[0]!.status) : -1;
  const shown = new Map<string, number>();
  for (let step = 0; step < 400; step++) {
    // Answers take up to 299 ms but a step moves the clock by 59 at most, so several are under way
    // at once and overtake each other.
    service.delays = Array.from({ length: 4 }, () => dice(300));
    const id = `a${dice(12)}`;
    const known = service.sent.find((one) => one.id === id);
    // The first roll of an id creates its ask; later ones deliver its file one time in three. A
    // repeated delivery has the same id, so nothing is ever taken back.
    if (!known) service.sent.push(ask(id));
    else if (dice(3) === 0) known.targets = [target(`t-${id}`, arrived(`d-${id}`))];
    // Four events in five name one ask, the fifth asks for a fresh look at everything.
    tell(dice(5) ? update(id) : { type: 'resync', reason: 'gap' });
    await vi.advanceTimersByTimeAsync(dice(60));
    for (const one of state().sent) {
      expect(rank(one), `step ${step}: ${toldAgainBy(SEED)}`).toBeGreaterThanOrEqual(shown.get(one.id) ?? -1);
      shown.set(one.id, rank(one));
    }
  }
  // The leftover delays go first, so that the last look is quick and a second is enough for it and
  // all stragglers.
  service.delays = [];
  tell({ type: 'resync', reason: 'gap' });
  await vi.advanceTimersByTimeAsync(1000);
  // Sorted by id on both sides, because the screen may have an order of its own; `toSorted` leaves
  // the state untouched.
  const bare = (asks: readonly TeammateAsk[]) => asks.toSorted((a, b) => (a.id < b.id ? -1 : 1));
  expect(bare(state().sent), toldAgainBy(SEED)).toEqual(bare(service.sent));
});

test('an ask waits out a cut, also over a closed tab, and stands there once', async () => {
  const { service, model, store, state, stop, host } = await started();
  service.offline = true;
  // The try fails, yet the promise resolves: the caller gets a placeholder, with its words
  // trimmed, that waits for the connection.
  const placeholder = await model.actions.ask({ scope: 'person', toUserId: 'ben', text: ' the signed lease ' });
  expect(placeholder).toMatchObject({ text: 'the signed lease', outbox: 'connection' });
  expect(state().live[placeholder.id]?.onlineAtAsk).toBe(true);
  // Stands for the closed tab. From here on only the outbox store knows of the ask.
  stop();

  service.offline = false;
  const later = createTeammateModel(host, { outboxStore: () => store });
  // Slows the next two answers, so that the lists and the repeated send can cross without the ask
  // showing up twice.
  service.delays = [50, 50];
  later.start();
  await vi.advanceTimersByTimeAsync(10);
  await vi.advanceTimersByTimeAsync(500);
  expect(later.store.get().sent).toMatchObject([{ id: 'ask-2', text: 'the signed lease' }]);
  // Both tries carry the one request id that follows from the placeholder's, so a repeat can be
  // recognised as the same ask.
  expect(service.asked.map(({ clientRequestId }) => clientRequestId)).toEqual(
    Array(2).fill(requestIdOf(placeholder.id)),
  );
  // The placeholder's id still works after the ask got through; the service is told its real id.
  await later.actions.cancel(placeholder.id);
  expect(service.cancelled).toEqual(['ask-2']);
});

test('what was refused after a cut hides no ask of the same words that got through', async () => {
  const refused = Object.assign(new Error('No such person'), { status: 404 });
  const { service, model, store, stop, host } = await started();
  service.offline = true;
  const words = { scope: 'person', toUserId: 'ben', text: 'the signed lease' } as const;
  await model.actions.ask(words);
  const { ask: send } = host;
  // Replaced on the host itself, so the model's next try from the outbox meets a refusal where it
  // met a cut before.
  host.ask = () => Promise.reject(refused);
  // Long enough for the outbox to try again by itself; the ask then stays on the screen as
  // refused.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(model.store.get().sent).toMatchObject([{ outbox: 'refused' }]);
  service.offline = false;
  host.ask = send;
  await model.actions.ask(words);
  stop();
  const later = createTeammateModel(host, { outboxStore: () => store });
  later.start();
  await vi.advanceTimersByTimeAsync(500);
  const shown = later.store.get().sent.map(({ outbox, text }) => [outbox, text]);
  // Same person and same words, but two asks: matching them by text alone would hide one. The one
  // that got through has no `outbox`.
  expect(shown).toHaveLength(2);
  expect(shown).toContainEqual(['refused', words.text]);
  expect(shown).toContainEqual([undefined, words.text]);
});

test('a press that is refused gives the words back and leaves nothing behind', async () => {
  const refused = Object.assign(new Error('No such person'), { status: 404 });
  const { model, state } = await started({ ask: () => Promise.reject(refused) });
  // `toBe` asks for the very error of the host, not a wrapped one. The person is still at the
  // field, so the words go back there and not into the outbox.
  await expect(model.actions.ask({ scope: 'team', text: 'x' })).rejects.toBe(refused);
  // Not awaited, since the reads only finish once the clock moves. Going to another team and back
  // loads the list anew, which would bring out a leftover.
  void model.actions.setWorkspace('other');
  void model.actions.setWorkspace('team');
  await vi.advanceTimersByTimeAsync(20);
  expect([state().sent, state().live]).toEqual([[], {}]);
});

test('a press that is refused once its screen has gone stands nowhere else than in the field, either', async () => {
  const { promise, reject } = Promise.withResolvers<never>();
  const { model, store, stop, host } = await started({ ask: () => promise });
  // The expectation is attached before the promise is rejected; otherwise the rejection would be
  // without a handler for a moment.
  const outcome = expect(model.actions.ask({ scope: 'team', text: 'x' })).rejects.toThrow('No such person');
  // Moves no time but lets waiting promises run, so the send has begun before the model is
  // stopped.
  await vi.advanceTimersByTimeAsync(0);
  stop();
  reject(Object.assign(new Error('No such person'), { status: 404 }));
  await outcome;
  // A second model on the same store would show the ask if the refusal had left it in the outbox.
  const later = createTeammateModel(host, { outboxStore: () => store });
  later.start();
  await vi.advanceTimersByTimeAsync(500);
  expect(later.store.get().sent).toEqual([]);
});

test('cancelled while it was being sent, the new ask is cancelled, too', async () => {
  // Filled in once the model calls `ask`. Until `letGo` runs, the send stays open and the screen
  // has only the placeholder.
  let letGo = () => {};
  const made = ask('late');
  const { service, model, state } = await started({
    ask: () => new Promise((done) => void (letGo = () => done(made))),
  });
  const outcome = model.actions.ask({ scope: 'person', toUserId: 'ben', text: 'words of late' });
  await vi.advanceTimersByTimeAsync(0);
  // There is no id of the service yet, so this takes the placeholder's. The ask must go from the
  // screen at once, and the cancelling has to be made up for when the answer brings the id `late`.
  await model.actions.cancel(state().sent[0]!.id);
  expect(state().sent).toEqual([]);
  letGo();
  await outcome;
  expect(service.cancelled).toEqual(['late']);
  expect(state().sent).toEqual([]);
});

test("only what comes after the first look has landed, in each team's own list", async () => {
  const { service, model, tell, state } = await started(undefined, (made) => {
    // One small file in the open team, one in the other team and one film, all there before the
    // first look, so none of them may count as landed.
    made.service.sent = [
      ask('old', { targets: [target('t1', arrived('d1'))] }),
      ask('elsewhere', { workspaceId: 'other', targets: [target('t2', arrived('d2'))] }),
      ask('film', { targets: [target('t3', arrived('d3', 10 ** 9))] }),
    ];
  });
  expect(state()).toMatchObject({ phase: 'ready', loadedWorkspaceId: 'team', landed: {} });
  // `d2` belongs to a team that isn't loaded and `d3` is too large to be opened unasked.
  expect(Object.keys(state().files)).toEqual(['d1']);
  void model.actions.setWorkspace('other');
  await vi.advanceTimersByTimeAsync(20);
  // `d2` is new to the screen but not to its team: the first look at each team sets its own
  // starting point.
  expect(state().landed).toEqual({});
  service.sent.push(ask('new', { workspaceId: 'other', targets: [target('t4', arrived('d4'))] }));
  tell(update('new', 'sent'));
  await vi.advanceTimersByTimeAsync(50);
  expect(state().landed).toEqual({ t4: true });
  expect(state().files.d4).toMatchObject({ state: 'ready', file: { name: 'lease.pdf' } });
});

test('a film that the computer has no room for says so, until there is room', async () => {
  const { tell, state } = await started(undefined, (made) => {
    made.service.sent = [ask('film', { targets: [target('t', arrived('d', 10 ** 9))] })];
  });
  tell({ type: 'receive-problem', reason: 'no-room', needBytes: 10 ** 9, deliveryId: 'd' });
  expect(state().files.d).toEqual({ state: 'error', reason: 'RECEIVER_DISK_FULL' });
  // Names the ask, not the delivery, so the model has to find the error of `d` by way of the ask's
  // targets.
  tell({ type: 'received', file: { askId: 'film' }, who: 'Ben' });
  expect(state().files.d).toBeUndefined();
});

test('a film that the computer has taken in already can be opened, before it is only offered', async () => {
  let isHere = false;
  const { tell, state } = await started({ isHere: async () => isHere }, (made) => {
    made.service.sent = [ask('film', { targets: [target('t', arrived('d', 10 ** 9))] })];
  });
  // The film is too large to be opened unasked and isn't on the computer yet, so it has no entry.
  // After the event `isHere` says yes, and the same film is ready.
  expect(state().files.d).toBeUndefined();
  isHere = true;
  tell({ type: 'received', file: { askId: 'film' }, who: 'Ben' });
  await vi.advanceTimersByTimeAsync(20);
  expect(state().files.d).toMatchObject({ state: 'ready' });
});

test('of a large set, what is in sight is opened first, and its other files after everything else', async () => {
  const opened: string[] = [];
  const receive = async (_: TeammateAsk, __: string, { deliveryId = '' } = {}) => {
    opened.push(deliveryId);
    return { deliveryId, name: 'x.jpg', type: '', sizeBytes: 1 } as ReceivedFile;
  };
  await started({ receive }, (made) => {
    // All nine have the same time and batch, so time doesn't order them. The lease is a day older
    // and would come after the whole set if the set went in one piece.
    const photos = Array.from({ length: 9 }, (_, at) =>
      ask(`p${at}`, {
        batchId: 'trip',
        createdAt: '2026-03-09',
        targets: [target(`t${at}`, arrived(`d${at}`))],
      }),
    );
    const lease = ask('lease', { createdAt: '2026-03-08', targets: [target('t', arrived('lease'))] });
    made.service.sent = [...photos.toReversed(), lease];
  });
  await vi.advanceTimersByTimeAsync(100);
  // Six photos go ahead, then the older lease, and only then the remaining three of the set.
  expect(opened.join()).toBe('d5,d4,d3,d2,d1,d0,lease,d6,d7,d8');
});

test('a decision stands against reads that began before it', async () => {
  const { service, model, tell, state } = await started(undefined, (made) => {
    made.service.received = [askOfBen('q')];
  });
  // The answer to the next read is late by half a second and still holds the status from before
  // the decision.
  service.delays = [500];
  tell(update('q', 'OFFERED'));
  await vi.advanceTimersByTimeAsync(20);
  // Changed in the service only; the model holds a copy and has to learn of it through `decide` or
  // a read.
  service.received[0]!.target.status = 'DECLINED';
  expect(await model.actions.decide(state().received[0]!, 'decline')).toBe('done');
  // Ten looks over one second cover the moment at which the late answer comes in.
  for (let look = 0; look < 10; look++) {
    expect(state().received[0]!.target.status).toBe('DECLINED');
    await vi.advanceTimersByTimeAsync(100);
  }
});

test("an offer that comes with an event is opened, and an older one's late answer is dropped", async () => {
  const answers: ((name: string) => void)[] = [];
  const { tell, state } = await started(
    {
      // Keeps each answer back in `answers`, so the test decides which offer is opened first.
      openOffer: () =>
        new Promise((done) =>
          answers.push((name) => done({ state: 'opened', offer: { name } as never, computers: 1 })),
        ),
    },
    (made) => {
      made.service.received = [askOfBen('q')];
    },
  );
  // There is no offer yet, so this state stands without any answer having been let go.
  expect(state().offers['r-q']).toEqual({ state: 'none' });
  for (const searchedAt of ['1', '2']) {
    const sealed = { agentDeviceId: 'pc', agentName: 'Studio', offer: {}, searchedAt };
    tell({ type: 'update', askId: 'q', targetId: 'r-q', status: 'OFFERED', sealed });
  }
  // No time has passed since the events, so status and offer come from the events themselves. The
  // newer search has replaced the older one.
  expect(state().received[0]!.target).toMatchObject({ status: 'OFFERED', offers: [{ searchedAt: '2' }] });
  answers[1]!('second');
  await vi.advanceTimersByTimeAsync(1);
  // The answer for the first search comes last and must not push out the second.
  answers[0]!('first');
  await vi.advanceTimersByTimeAsync(1);
  expect(state().offers['r-q']).toMatchObject({ state: 'opened', offer: { name: 'second' } });
});

test('what was found is opened once it is sealed for this device, too', async () => {
  const { service, tell, state } = await started({
    openOffer: async ({ target: { offers } }) =>
      offers[0]?.offer.here ? { state: 'opened', offer: {} as never, computers: 1 } : { state: 'other-device' },
  });
  // `searchedAt` stays the same on purpose: only the devices differ between the two offers, and
  // that alone has to lead to another try at opening. `here` is the id that `ensureDevice` gives.
  const offered = (...devices: string[]) => {
    const offer = Object.fromEntries(devices.map((id) => [id, {} as never]));
    return { agentDeviceId: 'pc', agentName: 'Studio', offer, searchedAt: '1' };
  };
  service.received = [askOfBen('q')];
  service.received[0]!.target.offers = [offered('pc')];
  tell({ type: 'resync', reason: 'gap' });
  await vi.advanceTimersByTimeAsync(50);
  expect(state().offers['r-q']).toEqual({ state: 'other-device' });
  tell({ type: 'update', askId: 'q', targetId: 'r-q', status: 'OFFERED', sealed: offered('pc', 'here') });
  await vi.advanceTimersByTimeAsync(50);
  expect(state().offers['r-q']).toMatchObject({ state: 'opened' });
});

test('one event tells both sides of an ask to oneself', async () => {
  const { service, tell, state } = await started(undefined, (made) => {
    // The same id lies in both boxes, and the event below doesn't say which side it means. Were it
    // taken for the received side only, the sent ask would stay waiting.
    Object.assign(made.service, { sent: [ask('own')], received: [askOfBen('own')] });
  });
  service.sent = [ask('own', { status: 'DONE', targets: [target('t-own', arrived('file'))] })];
  tell(update('own', 'SENT'));
  await vi.advanceTimersByTimeAsync(50);
  expect(state().sent[0]).toMatchObject({ status: 'DONE', targets: [{ status: 'sent' }] });
});

test('an ask of another team stays while it is told of, and one of somebody hidden goes', async () => {
  const { service, model, tell, state } = await started();
  // Belongs to `other` while `team` is open, so the reads of the open team don't contain it.
  service.received = [askOfBen('q', 'other')];
  tell({ type: 'ask', askId: 'q', targetId: 'r-q', workspaceId: 'other' });
  // Each resync brings a list without this ask; it must not be taken for gone because of that.
  for (let read = 0; read < 5; read++) {
    await vi.advanceTimersByTimeAsync(20);
    tell({ type: 'resync', reason: 'gap' });
  }
  expect(state().received).toHaveLength(1);
  model.actions.hideAsksFrom('ben');
  // An event about a hidden person's ask must not bring it back.
  tell(update('q', 'OFFERED'));
  await vi.advanceTimersByTimeAsync(20);
  expect(state().received).toEqual([]);
});

test.each([
  ['a device that was removed', { ensureDevice: 'DEVICE_WIPED' }, 'wiped'],
  ['no service for it', { workspaces: 404 }, 'off'],
  ['a service that is away', { workspaces: 503 }, 'error'],
  ['no space', { workspaces: null }, 'no-space'],
])('the start says what is wrong: %s', async (_, fault, phase) => {
  // The key names the host's method that fails. A string is an error's code, a number its status,
  // and null stands for an empty list instead of an error.
  const [[name, said]] = Object.entries(fault) as [[string, string | number | null]];
  const failing = async () => {
    if (said === null) return [];
    throw Object.assign(new Error('x'), typeof said === 'number' ? { status: said } : { code: said });
  };
  const { state } = await started({ [name]: failing });
  expect(state().phase).toBe(phase);
});

test('access to a folder is changed by the smallest step, and a key that changed again shows its newest code', async () => {
  const rule = { path: '/papers', name: 'papers', mode: 'ask', audience: 'team', workspaceIds: ['team'] };
  const calls: unknown[] = [];
  let code = 'first';
  const { model, state } = await started({
    folders: async () => [rule as never],
    updateFolder: async (path, patch) => {
      calls.push([path, patch]);
      return { ...rule, ...patch } as never;
    },
    removeFolder: async (path) => void calls.push(path),
    keyWarnings: () => [{ userId: 'ben', deviceId: 'd', pinnedCode: '', currentCode: code }],
    // Fails as it would if the key changed between the look and the press: the new code is there
    // by the time of the error.
    trustKey: async () => {
      code = 'second';
      throw new Error('KEY_CHANGED_AGAIN');
    },
  });
  const { actions } = model;
  // This team is in the rule already, so no call goes out; `calls` holds just the second change
  // and the removal.
  await actions.setAccess('/papers', { kind: 'addTeam', teamId: 'team' });
  await actions.setAccess('/papers', { kind: 'addTeam', teamId: 'other' });
  expect(state().folders).toMatchObject([{ workspaceIds: ['team', 'other'] }]);
  await actions.setAccess('/papers', { kind: 'stop' });
  expect(calls).toEqual([['/papers', { workspaceIds: ['team', 'other'] }], '/papers']);

  await expect(actions.trustKey('d', 'first')).rejects.toThrow('KEY_CHANGED_AGAIN');
  // Although the action failed, the warnings were read again, so the person compares the newest
  // code and not the one just refused.
  expect(state().keyWarnings).toMatchObject([{ currentCode: 'second' }]);
});

test('while nothing waits, whoever comes online is still seen to be there', async () => {
  const ben = { userId: 'ben', displayName: 'Ben', online: false, isMe: false, devices: [] };
  // Hands out a copy each time, so the change to `ben` reaches the state only by another read.
  const { state } = await started({ people: async () => [{ ...ben } as unknown as TeammatePerson] });
  expect(state().people[0]?.online).toBe(false);
  ben.online = true;
  // No event is told and no ask is open, so only a read that the model makes by itself within
  // these 90 seconds can bring the change.
  await vi.advanceTimersByTimeAsync(90_000);
  expect(state().people[0]?.online).toBe(true);
});
