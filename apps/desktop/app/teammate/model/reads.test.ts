/*
 * Checks the rules that decide when the service is read and which answers may change the screen.
 * Tickets, absence counts, merged jobs and the choice of a first space are tried on plain values.
 * Frames are fired by hand and the times are passed in, so no test waits for a real clock.
 */
import { expect, test } from 'vitest';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson, TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { createFrameScheduler, type FrameHost, mergeJobs, type ReadBatch } from './frame-scheduler.ts';
import { noteOnline } from './people-reads.ts';
import { AbsenceCounter, ReadOrder } from './read-order.ts';
import { pickStartSpace } from './start-space.ts';
import { warmLimiter } from './warm-limiter.ts';

test('an answer counts unless something newer was applied', () => {
  const order = new ReadOrder();
  // The tickets are 1 and 2. Taking 2 twice is fine, as only a lower ticket is refused; 1 then
  // comes too late.
  const [early, late] = [order.ticket(), order.ticket()];
  expect([order.take('a', late), order.take('a', late), order.take('a', early)]).toEqual([true, true, false]);
  // The stamp uses up ticket 3, so 2 is refused for `b` and the new 4 passes.
  order.stamp('b');
  expect([order.take('b', late), order.take('b', order.ticket())]).toEqual([false, true]);
  // Forgets what was applied but doesn't set the count back; ticket 1 passes because nothing is
  // noted for `a` any more.
  order.reset();
  expect(order.take('a', early)).toBe(true);
});

test('an ask goes after three reads in a row that miss it', () => {
  const absences = new AbsenceCounter();
  const read = (...ids: string[]) => absences.seen(['a', 'b'], new Set(ids));
  // Two misses of `a` are wiped out by the third read, which has it, so it takes three more to let
  // it go.
  expect([read('b'), read('b'), read('a', 'b'), read('b'), read('b'), read('b')]).toEqual([
    ...[[], [], [], [], []],
    ['a'],
  ]);
});

function frames(isHidden = false) {
  const armed: (() => void)[] = [];
  const page = { isHidden };
  const arm = (by: string) => (run: () => void) => {
    calls.push(by);
    // The handle is the place in `armed`.
    return armed.push(run) - 1;
  };
  const calls: string[] = [];
  const host: FrameHost = {
    raf: arm('frame'),
    task: arm('task'),
    // Leaves a hole instead of moving the others, whose handles would be wrong otherwise; `fire`
    // skips holes with `run?.()`.
    cancelRaf: (handle) => delete armed[handle],
    cancelTask: (handle) => delete armed[handle],
    hidden: () => page.isHidden,
  };
  return {
    host,
    page,
    calls,
    fire: () => {
      // Emptied before anything runs, so what is armed during a run waits for the next `fire`.
      for (const run of armed.splice(0)) run?.();
    },
  };
}

test('reads are gathered into one run for each frame, and run in the background, too', () => {
  const runs: ReadBatch[] = [];
  const { host, page, calls, fire } = frames();
  const scheduler = createFrameScheduler((batch) => runs.push(batch), host);
  scheduler.add({ kind: 'ask', askId: 'a', box: 'sent' });
  scheduler.add({ kind: 'people' });
  fire();
  scheduler.add({ kind: 'lists' });
  // The page is hidden while a frame is still awaited, so the next job has to arm a task as well.
  // Both jobs end in one run, where reading the lists makes the single ask needless.
  page.isHidden = true;
  scheduler.add({ kind: 'ask', askId: 'a' });
  fire();
  expect(runs).toEqual([
    { lists: false, people: true, asks: [{ askId: 'a', box: 'sent' }] },
    { lists: true, people: false, asks: [] },
  ]);
  expect(calls).toEqual(['frame', 'frame', 'task']);
  scheduler.add({ kind: 'people' });
  scheduler.dispose();
  fire();
  expect(runs).toHaveLength(2);
});

test('an ask that is wanted from two boxes is read from both', () => {
  const ask = { kind: 'ask', askId: 'a' } as const;
  const { asks } = mergeJobs([
    { ...ask, box: 'sent' },
    { kind: 'ask', askId: 'b' },
    { ...ask, box: 'received' },
  ]);
  // Without a `box` the ask is meant for both, and it keeps its first place.
  expect(asks).toEqual([{ askId: 'a' }, { askId: 'b' }]);
});

const space = (text: string): TeammateWorkspaceView => {
  // A third word, whatever it is, switches the space off.
  const [id, kind, off] = text.split(' ');
  return { id: id!, name: '', kind: kind === 'team' ? 'STANDARD' : 'PERSONAL', enabled: !off };
};

test.each([
  ['b', ['a team', 'b team off', 'c own'], 'b'],
  ['c', ['c own', 'a team off', 'b team'], 'b'],
  [null, ['a team off', 'c own'], 'c'],
  [null, ['c own off', 'a team off'], 'a'],
  [null, ['c own off'], 'c'],
  [null, [], undefined],
])('the first space, with %s wanted, of %j: %s', (wanted, spaces, chosen) => {
  expect(pickStartSpace(spaces.map(space), wanted)?.id).toBe(chosen);
});

test('a person is read anew now and then, and only a few are remembered', () => {
  let now = 0;
  const warm = warmLimiter({ everyMs: 100, now: () => now, max: 2 });
  expect(['ben', 'ben', '../x', null].map((id) => warm.take(id))).toEqual([true, false, false, false]);
  now = 50;
  // `ben` would have to wait until 100, but with room for two, `a` and `b` have pushed him out.
  expect([warm.take('a'), warm.take('b'), warm.take('ben')]).toEqual([true, true, true]);
});

test('who comes online after they were asked is noted once', () => {
  const target = { id: 't', ownerId: 'ben', status: 'waiting' };
  const ask = { id: 'a', scope: 'person', status: 'OPEN', targets: [target] } as TeammateAsk;
  const ben = (online: boolean) => [{ userId: 'ben', online }] as TeammatePerson[];
  const live = { a: { sentAt: 1, onlineAtAsk: false } };
  // `toBe` asks for the very same object, so that no change means no redraw.
  expect(noteOnline(live, [ask], ben(false), 'ada', 5)).toBe(live);
  const seen = noteOnline(live, [ask], ben(true), 'ada', 5);
  expect(seen.a).toEqual({ sentAt: 1, onlineAtAsk: false, onlineSeenAt: 5 });
  // The first sighting, 5, stays; 9 doesn't replace it.
  expect(noteOnline(seen, [ask], ben(true), 'ada', 9)).toBe(seen);
});
