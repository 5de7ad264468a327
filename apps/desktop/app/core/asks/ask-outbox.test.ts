/*
 * Checks how the outbox sends, keeps, retries and takes back presses, against a scripted service,
 * a store in memory and a faked clock. `outbox` builds a box that plays one tab; boxes that share
 * a store play two tabs, or one tab before and after a reload. What a box asks of the service and
 * tells its caller goes into `heard`, in order, and tests compare that log with what the store
 * holds. A seeded random run then mixes presses, cancels and closed tabs over a failing line.
 */
import process from 'node:process';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { classifyAskFailure } from './ask-failure.ts';
import { type AskOutboxOptions, createAskOutbox, type NewPress } from './ask-outbox.ts';
import {
  type AskOutboxEntry,
  type KeptPresses,
  livingOutboxes,
  OUTBOX_KEY,
  OUTBOX_MAX_AGE_MS,
} from './kept-presses.ts';
import { fallbackStore, type KeyValueStore, memoryStore } from './key-value-store.ts';

/** `VITE_SEED=…` plays a run again. */
const SEED = Number(process.env.VITE_SEED) || 1 + (Date.now() % 1_000_000);
const KEY = `${OUTBOX_KEY}ada`;
const OFFLINE = Object.assign(new Error('You are offline.'), { status: 0, code: 'OFFLINE' });
const REFUSED = Object.assign(new Error('No such workspace'), { status: 404 });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function press(clientId = 'local:1'): NewPress {
  const input = { scope: 'team', text: 'the signed lease' } as const;
  return { clientId, workspaceId: 'w', input, createdAt: Date.now() };
}

/** A service that answers as `answers` says, one for each send, and then takes everything. */
function outbox(
  answers: ('ok' | Error)[],
  store: KeyValueStore = memoryStore(),
  more?: Partial<AskOutboxOptions>,
) {
  const heard: string[] = [];
  let letGo: (() => void) | null = null;
  const box = createAskOutbox({
    userId: 'ada',
    store,
    async send({ clientId }) {
      const answer = answers.shift() ?? 'ok';
      heard.push(`send ${clientId}`);
      // Each held send puts its own resolver into `letGo`, so the release reaches the latest one
      // only. The answer was drawn before the wait and doesn't change during it.
      if (letGo) await new Promise<void>((done) => void (letGo = done));
      if (answer !== 'ok') throw answer;
      return { id: `ask of ${clientId}` } as TeammateAsk;
    },
    onSent: (_, ask, cancelled) => heard.push(`${ask.id}${cancelled ? ', cancelled' : ''}`),
    onStage: (_, stage) => heard.push(stage),
    onRefused: (_, __, first) => heard.push(first ? 'refused at first' : 'refused later'),
    cancelRemote: async () => {
      const answer = answers.shift() ?? 'ok';
      heard.push('withdraw');
      if (answer !== 'ok') throw answer;
      return { askId: 'ask 9' };
    },
    onWithdrawn: (_, askId) => heard.push(`withdrawn ${askId}`),
    onGone: (_, mark) => heard.push(`gone ${mark?.why}`),
    ...more,
  });
  return {
    box,
    heard,
    /** From now on sends wait for the function that this answers. */
    hold() {
      letGo = () => {};
      return () => letGo?.();
    },
  };
}

const record = async (store: KeyValueStore) => (await store.get(KEY)) as KeptPresses | undefined;

test('a press is kept until the service has taken it, through cuts and a closed tab', async () => {
  const store = memoryStore();
  const first = outbox([OFFLINE, OFFLINE], store);
  expect(await first.box.add(press())).toEqual({ kind: 'waiting' });
  // The first wait is 750 to 1250 ms and the second at least 1500, so a third send can't come
  // before 2250 ms: two seconds see exactly two.
  await vi.advanceTimersByTimeAsync(2000);
  expect(first.heard).toEqual(['send local:1', 'connection', 'send local:1', 'connection']);
  first.box.dispose();

  const second = outbox([], store);
  expect(await second.box.load()).toMatchObject([{ clientId: 'local:1', stage: 'connection', attempts: 2 }]);
  await vi.advanceTimersByTimeAsync(0);
  expect(second.heard).toEqual(['send local:1', 'ask of local:1']);
  expect(await record(store)).toMatchObject({
    entries: [],
    gone: { 'local:1': { why: 'sent', askId: 'ask of local:1' } },
  });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(first.heard).toHaveLength(4);
});

test('a refusal ends it, at first or later', async () => {
  const now = outbox([REFUSED]);
  expect(await now.box.add(press())).toEqual({ kind: 'refused', err: REFUSED });
  const later = outbox([OFFLINE, REFUSED]);
  await later.box.add(press());
  await vi.advanceTimersByTimeAsync(600_000);
  expect([...now.heard, ...later.heard]).toEqual([
    'send local:1',
    'refused at first',
    'send local:1',
    'connection',
    'send local:1',
    'refused later',
  ]);
});

test('what was refused later is there with its words after a reload, until the person removes it', async () => {
  const store = memoryStore();
  const first = outbox([OFFLINE, REFUSED], store);
  await first.box.add(press());
  await vi.advanceTimersByTimeAsync(60_000);
  first.box.dispose();
  const second = outbox([], store);
  // The words come from the press kept inside the 'refused' mark, since its entry has left the
  // list by then. `cancel` deletes the press from the mark, and a third box finds nothing.
  expect(await second.box.load()).toMatchObject([{ stage: 'refused', input: { text: 'the signed lease' } }]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(second.heard).toEqual([]);
  await second.box.cancel('local:1');
  expect(await outbox([], store).box.load()).toEqual([]);
});

test('cancelled on its way, the new ask is told to be cancelled, or taken back once there is a line', async () => {
  const through = outbox([]);
  const letGo = through.hold();
  const outcome = through.box.add(press());
  // Lets the store finish, so that the send is under way. Cancelled sooner, the press would end
  // before its first send and the service would hear nothing.
  await vi.advanceTimersByTimeAsync(0);
  expect(await through.box.cancel('local:1')).toBe('in-flight');
  letGo();
  expect((await outcome).kind).toBe('sent');
  expect(through.heard.at(-1)).toBe('ask of local:1, cancelled');

  const cut = outbox([OFFLINE, OFFLINE]);
  const cutNow = cut.hold();
  const other = cut.box.add(press());
  await vi.advanceTimersByTimeAsync(0);
  await cut.box.cancel('local:1');
  cutNow();
  expect((await other).kind).toBe('waiting');
  await vi.advanceTimersByTimeAsync(60_000);
  // The first OFFLINE cuts the send, the second the first withdrawal. After the cut the box no
  // longer sends, as the press may have landed, but only takes it back.
  expect(cut.heard).toEqual(['send local:1', 'connection', 'withdraw', 'withdraw', 'withdrawn ask 9']);
});

// Columns: what the stored entry has, the service's answers, what `cancel` answers, what is heard.
// Without an attempt nothing can be at the service, so it isn't asked. A refused withdrawal isn't
// repeated and `onWithdrawn` stays silent, yet the press ends as cancelled.
test.each<[string, Partial<AskOutboxEntry> | null, (Error | 'ok')[], string, string[]]>([
  ['never tried', { attempts: 0 }, [], 'removed', []],
  ['tried before', { attempts: 1 }, [], 'withdrawing', ['withdraw', 'withdrawn ask 9']],
  ['the service refuses to take it back', { attempts: 1 }, [REFUSED], 'withdrawing', ['withdraw']],
  ['unknown', null, [], 'unknown', []],
])('cancelling a kept press: %s', async (_, kept, answers, answer, heard) => {
  const entry = kept && { ...press(), stage: 'connection', nextAt: 0, ...kept };
  const store = memoryStore({ [KEY]: { entries: entry ? [entry] : [], gone: {} } });
  const one = outbox(answers, store);
  expect(await one.box.cancel('local:1')).toBe(answer);
  await vi.advanceTimersByTimeAsync(0);
  expect(one.heard).toEqual(heard);
  expect((await record(store))?.gone['local:1']?.why).toBe(entry ? 'cancelled' : undefined);
});

test('two tabs send a press once, and both know how it ended', async () => {
  const store = memoryStore();
  const [here, there] = [outbox([OFFLINE], store), outbox([OFFLINE], store)];
  await here.box.add(press());
  await there.box.load();
  await vi.advanceTimersByTimeAsync(60_000);
  const all = [...here.heard, ...there.heard];
  expect(all.filter((line) => line === 'ask of local:1')).toHaveLength(1);
  expect(all).toContain('gone sent');
});

test('a store that gives up in the middle loses no press', async () => {
  let works = true;
  const primary = memoryStore();
  const breaking: KeyValueStore = {
    get: (key) => (works ? primary.get(key) : Promise.reject(new Error('closed'))),
    set: (key, value) => (works ? primary.set(key, value) : Promise.reject(new Error('closed'))),
    delete: (key) => primary.delete(key),
  };
  const refused: string[] = [];
  const store = fallbackStore(breaking, { onRefused: (message) => refused.push(message) });
  const one = outbox([OFFLINE], store);
  await Promise.all([one.box.add(press()), vi.advanceTimersByTimeAsync(0)]);
  // From here the first store fails while the press still waits for its second try. `isStillMine`
  // heeds `degraded`, so that a press missing from such a store isn't taken for one that another
  // tab has ended.
  works = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(one.heard).toEqual(['send local:1', 'connection', 'send local:1', 'ask of local:1']);
  expect([store.degraded, refused]).toEqual([true, ['closed']]);
});

test('what is damaged or a week old is left out', async () => {
  const old = { ...press('local:old'), attempts: 1, nextAt: 0, createdAt: Date.now() - OUTBOX_MAX_AGE_MS - 1 };
  const store = memoryStore({ [KEY]: { entries: [old, null, { clientId: 'local:x' }], gone: 'no' } });
  expect(await outbox([], store).box.load()).toEqual([]);
  await vi.advanceTimersByTimeAsync(0);
  expect(store.dump()).toEqual({});
});

test('whatever the line and the tabs do, each press is one ask, and a cancelled one none', async () => {
  let random = SEED;
  // A Lehmer generator: its states times 48271 stay below 2^53, so the products are exact. A seed
  // of zero would stay zero for ever; `SEED` falls back to the clock instead.
  const dice = (sides: number) => (random = (random * 48271) % 2147483647) % sides;
  // The jitter of the waits has to follow the seed too, or a failing run couldn't be played again.
  vi.spyOn(Math, 'random').mockImplementation(() => dice(1000) / 1000);
  const store = memoryStore();
  const asks = new Map<string, 'alive' | 'cancelled'>();
  let cuts = true;
  /** A cut may come before the service has heard, or before its answer is here. */
  const overLine = async <T>(work: () => T): Promise<T> => {
    await new Promise((done) => setTimeout(done, dice(3000)));
    if (cuts && dice(3) === 0) throw OFFLINE;
    const answer = work();
    await new Promise((done) => setTimeout(done, dice(3000)));
    // The work is already done here: the ask lives while the box believes itself cut off and sends
    // again. The second send sets the same id, so it stays one ask.
    if (cuts && dice(3) === 0) throw OFFLINE;
    return answer;
  };
  const tab = () =>
    createAskOutbox({
      userId: 'ada',
      store,
      send: ({ clientId }) =>
        overLine(() => {
          // A send that lands after its withdrawal is refused, otherwise it would bring the ask
          // back to life.
          if (asks.get(clientId) === 'cancelled') throw REFUSED;
          asks.set(clientId, 'alive');
          return { id: clientId } as TeammateAsk;
        }),
      onSent: (_, { id }, wasCancelled) =>
        wasCancelled ? overLine(() => asks.set(id, 'cancelled')) : undefined,
      onStage() {},
      onRefused() {},
      cancelRemote: ({ clientId }) =>
        overLine(() => {
          // Noted even when no send has arrived yet, so that a late one meets the refusal above.
          asks.set(clientId, 'cancelled');
          return { askId: null };
        }),
    });
  const pressed: string[] = [];
  const cancelled = new Set<string>();
  let tabs = [tab(), tab()];
  for (let step = 0; step < 1000; step++) {
    const one = tabs[dice(tabs.length)]!;
    const what = dice(10);
    if (what < 4) {
      pressed.push(`local:${step}`);
      void one.add(press(`local:${step}`));
    } else if (what < 6 && pressed.length > 0) {
      const id = pressed[Math.max(0, pressed.length - 1 - dice(5))]!;
      const holder = tabs.find((other) => other.has(id));
      if (holder && (await Promise.all([holder.cancel(id), vi.advanceTimersByTimeAsync(0)]))[0] !== 'unknown') {
        cancelled.add(id);
      }
    } else if (what === 6) {
      one.dispose();
      const next = tab();
      tabs = tabs.map((other) => (other === one ? next : other));
      void next.load();
    }
    await vi.advanceTimersByTimeAsync(dice(2000));
  }
  cuts = false;
  for (const one of tabs) void one.load();
  // No wait exceeds 75 seconds (60 × 1.25), and a call over the line takes less than six, so ten
  // minutes leave room for several tries of what still waits.
  await vi.advanceTimersByTimeAsync(600_000);
  // Alive though cancelled is wrong (true === true), and so is a press that was never cancelled
  // and isn't alive (false === false).
  const wrong = pressed.filter((id) => (asks.get(id) === 'alive') === cancelled.has(id));
  expect(wrong, toldAgainBy(SEED)).toEqual([]);
  expect((await record(store))?.entries).toEqual([]);
});

test('signing out ends what runs, and nothing of it is kept again', async () => {
  const store = memoryStore();
  const one = outbox([OFFLINE], store);
  const letGo = one.hold();
  void one.box.add(press());
  await vi.advanceTimersByTimeAsync(0);
  // The boxes are closed before the store is emptied; the other way round, a write still under way
  // could put the press back.
  await Promise.all([...livingOutboxes].map((end) => end()));
  await store.deletePrefix(OUTBOX_KEY);
  // The held send fails only now. The box is disposed, so it tells no stage and plans no retry,
  // and the waiting press must not reach the store again.
  letGo();
  await vi.advanceTimersByTimeAsync(600_000);
  expect([one.heard, store.dump()]).toEqual([['send local:1'], {}]);
});

// The portal check comes first, so a status of 200 doesn't matter there. 502 leaves open whether
// the ask was taken; 429 is a plain no. 'Failed to fetch' has neither code nor status and is left
// to `classifyNetworkError`.
test.each([
  [OFFLINE, 'connection'],
  [Object.assign(new Error('Bad gateway'), { status: 502 }), 'connection'],
  [new TypeError('Failed to fetch'), 'connection'],
  [new Error('service: NOT_JSON (200)'), 'portal'],
  [Object.assign(new Error('x'), { status: 200, data: { interstitial: true } }), 'portal'],
  [REFUSED, 'refused'],
  [Object.assign(new Error('Too many'), { status: 429 }), 'refused'],
])('%s: %s', (error, failure) => expect(classifyAskFailure(error)).toBe(failure));
