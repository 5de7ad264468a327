/*
 * Plays a host's events to the companion of a window and compares, as one short line of text, what
 * it would show after each. Most tests build a fake host with page(), which retains a real
 * companion on it; they then change the host's lists, send events and move a faked clock. Events
 * take effect at once, but the lists are read asynchronously, so a test has to advance the clock
 * before it can expect anything that comes from them. The last tests check the timers, the sharing
 * between screens and the counting of asks by themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import { waitingAsks } from '../../../core/asks/waiting-asks.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { webOpenNeeds } from './open-needs.ts';
import { companionTitleKey } from './titles.ts';
import { noteArrived, retainWebCompanion, WebCompanion } from './web-companion.ts';

// The companion takes its time from Date.now and wakes itself with setTimeout, so both have to run
// on the same faked clock.
beforeEach(() => vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => vi.useRealTimers());

/**
 * The target's id is derived from the ask's, which is how update() and partOf() address the same
 * ask without looking it up.
 */
const received = (id: string, who: string, status = 'OFFERED', scope = 'person') => ({
  id,
  scope,
  requesterDeviceId: 'other',
  expiresAt: '2999-01-01',
  requester: { displayName: who },
  target: { id: `${id}-target`, status },
});

const partOf = (targetId: string, bytesDone = 40) =>
  ({ type: 'transfer-progress', progress: { targetId, bytesDone, bytesTotal: 100 } }) as TeammateHostEvent;

/**
 * The lists are looked up anew at each call, so a test that replaces lists.w changes what the next
 * reading finds. Each page has a host of its own and thus, as companions are kept by host, a
 * companion of its own.
 */
function page(lists: Record<string, unknown[]>, searchesHere = true) {
  let hear: ((event: TeammateHostEvent) => void) | null = null;
  const host = {
    caps: { searchesHere },
    subscribe(heard: typeof hear) {
      hear = heard;
      return () => {
        hear = null;
      };
    },
    workspaces: async () => Object.keys(lists).map((id) => ({ id })),
    ensureDevice: async () => ({ id: 'here' }),
    received: vi.fn(async (id: string) => lists[id]),
    // Finds one ask in whatever list holds it, without counting as a call of received. That
    // difference lets a test tell the reading of one ask from that of all lists.
    askById: async (id: string) =>
      Object.values(lists)
        .flat()
        .find((ask) => (ask as { id: string }).id === id) ?? null,
    myDevices: async () => [],
  } as unknown as TeammateHost;
  const held = retainWebCompanion(host);
  const update = (status: string, askId = 'a') =>
    hear!({ type: 'update', askId, targetId: `${askId}-target`, status });
  // Puts icon, badge, key and parameters in a row, such as "found 1 asking Ben"; without a title
  // just the first two are left, as in "idle 0".
  const shown = () => {
    const { icon, title, badge } = held.companion.view();
    const { key = '', params = {} } = title ? companionTitleKey(title) : {};
    return [icon, badge, key, ...Object.values(params)].join(' ').trim();
  };
  return {
    host,
    held,
    update,
    shown,
    tell: (event: TeammateHostEvent) => hear!(event),
    isHeard: () => hear !== null,
  };
}

test('an ask is looked for, waits, and goes', async () => {
  const lists = { w: [] as unknown[] };
  const { tell, update, shown } = page(lists);
  // Moves no time, but lets the promises of the first reading settle.
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toBe('idle 0');
  lists.w = [received('a', 'Ben Fischer', 'PENDING')];
  tell({ type: 'ask', askId: 'a', targetId: 'a-target', workspaceId: 'w' });
  expect(shown()).toBe('looking 1 lookingStart');
  await vi.advanceTimersByTimeAsync(1200);
  // The icon plays 8 frames of 60 ms, so after 480 ms it is back to waiting while the title goes
  // on counting the look.
  expect(shown()).toBe('waiting 1 looking 1.2');
  update('OFFERED');
  expect(shown()).toBe('found 1 asking Ben');
  await vi.advanceTimersByTimeAsync(6000);
  expect(shown()).toBe('waiting 1');
  expect(waitingAsks.get()).toBe(1);
  update('APPROVED');
  tell(partOf('a-target'));
  expect(shown()).toBe('idle 0 sending 40');
  update('SENT');
  expect(shown()).toBe('idle 0 sent Ben');
  expect(waitingAsks.get()).toBe(0);
  // A last part that is told after SENT must not start the send again. A send lasts up to ten
  // minutes unless it is ended, so it would still be seen after these six seconds.
  tell(partOf('a-target', 100));
  await vi.advanceTimersByTimeAsync(6000);
  expect(shown()).toBe('idle 0');
});

test('where no computer looks, somebody asks at once, and soon has a name', async () => {
  const lists = { w: [] as unknown[] };
  const { tell, shown } = page(lists, false);
  await vi.advanceTimersByTimeAsync(0);
  lists.w = [received('a', 'Ben Fischer', 'PENDING')];
  tell({ type: 'ask', askId: 'a', targetId: 'a-target', workspaceId: 'w' });
  // Nothing will look for the file, so the ask is announced in the same step as it arrives. Its
  // name is known only once the ask has been read, hence the Anon text until then.
  expect(shown()).toBe('waiting 1 askingAnon');
  await vi.advanceTimersByTimeAsync(700);
  expect(shown()).toBe('waiting 1 asking Ben');
});

test.each([
  ['SEARCHED', true, 'waiting 2 askingMany 2'],
  ['PENDING', false, 'waiting 2 askingMany 2'],
  ['PENDING', true, 'waiting 2'],
])(
  'who asked (%s, looked for: %s) while nobody heard it here is told of once',
  async (status, searches, seen) => {
    // One millisecond after the page's start, because a Date drops fractions: an origin of 1000.7
    // gives 1001, which is still later, whereas without the addition it would give 1000 and count
    // as older than the page.
    const createdAt = new Date(performance.timeOrigin + 1).toISOString();
    const lists = { w: [{ ...received('a', 'Ben Fischer', status), createdAt }] as unknown[] };
    // Older than the page, so it is counted in the badge but doesn't bring up a title by itself.
    lists.w.push({ ...received('old', 'Dana'), createdAt: '1970-01-01' });
    const { tell, update, shown } = page(lists, searches);
    await vi.advanceTimersByTimeAsync(0);
    expect(shown()).toBe(seen);
    await vi.advanceTimersByTimeAsync(6000);
    // Has the lists read once more. The ask was told of already or still waits for its look, so
    // this reading must not bring up a title.
    tell({ type: 'resync', reason: 'gap' });
    await vi.advanceTimersByTimeAsync(700);
    expect(shown()).toBe('waiting 2');
    update('SEARCHED');
    expect(shown()).toBe('waiting 2 askingMany 2');
  },
);

test('what the person asks for is looked for until it comes', async () => {
  const { host, tell, update, shown } = page({ w: [] });
  // The same status without the gift flag starts a look two lines further on.
  tell({ type: 'update', askId: 'gift', status: 'waiting', gift: true });
  expect(shown()).toBe('idle 0');
  update('waiting');
  await vi.advanceTimersByTimeAsync(500);
  update('arriving');
  expect(shown()).toBe('idle 0 looking 0.5');
  // The name goes in whole and comes out as Ben, since the companion shortens it on the way.
  noteArrived(host, 'a', 'Ben Fischer');
  expect(shown()).toBe('found 0 from Ben');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(shown()).toBe('idle 0');
  update('waiting', 'b');
  expect(shown()).toBe('looking 0 lookingStart');
  update('declined', 'b');
  expect(shown()).toBe('idle 0');
  // A value comes without a file.
  update('waiting', 'c');
  update('sent', 'c');
  expect(shown()).toBe('idle 0');
});

test('a list that was read before an answer doesn’t bring the ask back', async () => {
  const lists = { w: [received('a', 'Ben')] as unknown[] };
  const { host, tell, update, shown } = page(lists);
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toBe('waiting 1');
  // Holds back the second reading, so that the answer can fall between its start and its end.
  const old = Promise.withResolvers<never>();
  vi.mocked(host.received).mockReturnValueOnce(old.promise);
  tell({ type: 'resync', reason: 'gap' });
  await vi.advanceTimersByTimeAsync(700);
  // Makes sure that the reading is under way before the answer comes; otherwise the test would
  // prove nothing.
  expect(host.received).toHaveBeenCalledTimes(2);
  update('SENT');
  const before = lists.w;
  lists.w = [];
  // Delivers the list as it was before the answer, with the ask still open in it. The target was
  // noted as decided, and that has to outweigh the list.
  old.resolve(before as never);
  await vi.advanceTimersByTimeAsync(6000);
  expect(shown()).toBe('idle 0');
});

// Each reading of all lists calls received twice, once for v and once for w. Two calls are thus
// the first reading alone, and four mean that one more was made.
test('of many asks, only those that come are read', async () => {
  const brief = { ...received('old', 'Dana'), expiresAt: new Date(Date.now() + 5000).toISOString() };
  const lists = { v: [brief] as unknown[], w: [received('a', 'Ben')] as unknown[] };
  const { host, held, tell, update, shown } = page(lists);
  const waiting = async () => (await held.needs()).map(({ askId }) => askId);
  await vi.advanceTimersByTimeAsync(0);
  for (const id of ['b', 'c']) {
    lists.w.unshift(received(id, 'Chiara'));
    tell({ type: 'ask', askId: id, targetId: `${id}-target`, workspaceId: 'w' });
  }
  await vi.advanceTimersByTimeAsync(700);
  expect(await waiting()).toEqual(['c', 'b', 'old', 'a']);
  update('DECLINED', 'b');
  await vi.advanceTimersByTimeAsync(5000);
  // The old ask ran out 5,000 ms after the start, and 5,700 have passed; it goes without an event
  // or a new reading.
  expect(await waiting()).toEqual(['c', 'a']);
  expect(host.received).toHaveBeenCalledTimes(2);
  // What one’s own list alone can tell is read from it.
  tell({ type: 'ask', askId: 'unknown', targetId: 'unknown-target', workspaceId: 'w' });
  lists.v = [];
  lists.w = [received('a', 'Ben')];
  await vi.advanceTimersByTimeAsync(60_000);
  expect(host.received).toHaveBeenCalledTimes(4);
  expect(shown()).toBe('waiting 1');
});

test('an ask waits again when its file couldn’t go', async () => {
  const lists = { w: [received('a', 'Ben')] as unknown[] };
  const { tell, update, shown } = page(lists);
  await vi.advanceTimersByTimeAsync(0);
  update('APPROVED');
  tell(partOf('a-target'));
  expect(shown()).toBe('idle 0 sending 40');
  // The ask was decided before, so being offered again makes the companion read the lists, where
  // it still stands as open. The six seconds leave room for that reading and for the title to end.
  update('OFFERED');
  await vi.advanceTimersByTimeAsync(6000);
  expect(shown()).toBe('waiting 1');
});

test.for(['sent', 'failed', 'stopped'] as const)(
  'a file that nobody has asked for is on its way until it is %s',
  (stage) => {
    const { tell, shown } = page({});
    tell(partOf('gift'));
    tell({ type: 'mine-send-status', status: { clientRequestId: 'g', stage: 'sending' } });
    expect(shown()).toBe('idle 0 sending 40');
    tell({ type: 'mine-send-status', status: { clientRequestId: 'g', stage } });
    expect(shown()).toBe('idle 0');
  },
);

// Runs without a host, so that the timers counted are the companion's own.
test('one timer at a time, and none at rest', async () => {
  const companion = new WebCompanion();
  const views = vi.fn();
  companion.subscribe(views);
  const at = Date.now();
  companion.dispatch({ type: 'arrived', at, askId: null, who: null });
  companion.dispatch({ type: 'needs', at, needs: [] });
  // Both events have the same time, and the second must not replace the timer that the first one
  // set.
  expect(companion.timersSet).toBe(1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(vi.getTimerCount()).toBe(0);
  expect(views.mock.lastCall![0]).toMatchObject({ icon: 'idle', nextAt: null });
});

test('screens share a companion, which ends with the last of them', () => {
  const { host, held, isHeard } = page({});
  const other = retainWebCompanion(host);
  expect(other.companion).toBe(held.companion);
  held.release();
  // Letting go twice counts once. Otherwise the second call would use up the other screen's hold
  // and end the companion under it.
  held.release();
  expect(isHeard()).toBe(true);
  other.release();
  expect(isHeard()).toBe(false);
});

test('the asks that wait are counted once each, and wholly or not at all', async () => {
  const own = received('own', 'Ada', 'OFFERED', 'self');
  // Ask a is in two lists, one ask is already sent, one is the person's own, one entry is empty
  // and x isn't a list at all. What is left is a and b, and b's empty name becomes null.
  const lists: Record<string, unknown> = {
    v: [received('a', 'Ben'), received('gone', 'Ben', 'SENT'), own],
    w: [received('a', 'Ben'), received('b', ''), {}],
    x: 'no list',
  };
  const reader = {
    workspaces: async () => [{ id: 'v' }, { id: '' }, { id: 'w' }, { id: 'x' }],
    deviceId: async () => Promise.reject(new Error('none')),
    received: async (id: string) => lists[id] as never,
  };
  expect(await webOpenNeeds(reader, 0)).toMatchObject([
    { targetId: 'a-target', askId: 'a', who: 'Ben' },
    { targetId: 'b-target', askId: 'b', who: null },
  ]);
  // A list that can't be read makes the whole answer null, which a caller can tell from an empty
  // list, where nobody waits.
  const broken = { ...reader, received: async () => Promise.reject(new Error('offline')) };
  expect(await webOpenNeeds(broken, 0)).toBeNull();
});
