/*
 * Follows an arrival from bytes to what a row shows: the painter turns frames into paints, the
 * host tap publishes them on the bus, and the reducer folds the bus events into one state. Other
 * cases cover which host owns the arrivals and how a fan of files is laid out. Fake timers run
 * throughout, since the bus, the owner and the painter each put work off with a timer. The bus is
 * shared by the whole module, so it is emptied after each case.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { ArrivalPaint, TeammateHost } from '../../hosts/teammate-host.ts';
import { arrivalInfo, rememberAsks } from './arrival-index.ts';
import { type ArrivalEvent, publishArrival, resetArrivalBus, subscribeArrival } from './bus.ts';
import { fanLayout } from './fan-layout.ts';
import { installWowArrivals } from './host-tap.ts';
import { claimArrivals } from './owner.ts';
import { paintFrames } from './paint-frames.ts';
import { reduceArrival, WAITING } from './reduce-arrival.ts';

beforeEach(() => vi.useFakeTimers());
// The bus is emptied while the timers are still fake, because it clears pending timers that the
// fake clock handed out.
afterEach(() => {
  resetArrivalBus();
  vi.useRealTimers();
});

/**
 * Without changes this is 50 of 100 bytes of the first file, hence the progress of 0.5 that the
 * failure case still shows.
 */
const paint = (more: Partial<ArrivalPaint> = {}): ArrivalEvent => ({
  is: 'paint',
  at: 7,
  paint: { entry: 0, kind: 'image', dataUrl: 'a', bytes: 50, total: 100, type: 'image/jpeg', ...more },
});
const header = (type: string, entries = 1, kind = 'file'): ArrivalEvent => ({
  is: 'header',
  at: 5,
  type,
  entries,
  kind,
});
const verified: ArrivalEvent = { is: 'verified', at: 9 };
const failed: ArrivalEvent = { is: 'failed', at: 9 };

// Each row folds its events from WAITING, and only the fields it names are compared. For "another
// file", places count from 0, so a paint for entry 2 means at least 3 files. For "all bytes", 100
// / 100 is held at 0.99 because nothing is verified yet, and the later 20 / 100 doesn't take the
// progress back.
test.for<[name: string, events: ArrivalEvent[], state: object]>([
  ['a PDF', [header('Application/PDF; x=1')], { phase: 'unfolding', kind: 'pdf', entries: 1, headerAt: 5 }],
  ['a value', [header('application/json', 1, 'answer')], { kind: 'number' }],
  ['a set', [header('image/png', 3)], { kind: 'set', entries: 3 }],
  ['a text', [header('text/csv')], { kind: 'text' }],
  ['a late header', [paint(), header('application/pdf')], { phase: 'painting', kind: 'image', headerAt: 7 }],
  ['another file', [paint(), paint({ entry: 2 })], { kind: 'set', entries: 3 }],
  ['all bytes', [paint({ bytes: 100 }), paint({ bytes: 20 })], { progress: 0.99, firstPaintAt: 7 }],
  ['no known length', [paint({ total: 0 })], { progress: 0 }],
  [
    'a landing',
    [paint(), verified, failed],
    { phase: 'landed', progress: 1, previews: { 0: { dataUrl: 'a' } } },
  ],
  ['a failure', [paint(), failed, verified], { phase: 'failed', progress: 0.5, previews: {} }],
])('%s', ([, events, state]) => {
  expect(events.reduce(reduceArrival, WAITING)).toMatchObject(state);
});

test('whoever comes later hears of the last event, and of an end for half a minute', () => {
  const heard: string[] = [];
  // Subscribed while nothing has been published, so it throws only inside publishArrival, which
  // has to go on to the next hearer.
  subscribeArrival('a', () => {
    throw new Error('a row that fails');
  });
  const stop = subscribeArrival('a', ({ is }) => heard.push(is));
  publishArrival('a', paint());
  stop();
  publishArrival('a', verified);
  vi.advanceTimersByTime(29_000);
  subscribeArrival('a', ({ is }) => heard.push(`late ${is}`));
  // 29,000 + 1001 ms is just past the 30,000 ms for which the bus keeps an end, so the next
  // subscriber is told nothing.
  vi.advanceTimersByTime(1001);
  subscribeArrival('a', ({ is }) => heard.push(`too late ${is}`));
  expect(heard).toEqual(['paint', 'late verified']);
});

test('a host is listened to once, works as before, and is left as it was', async () => {
  const receive = vi.fn(async (_ask, targetId: string, options) => {
    // Called without a check: the tap hands over its own onPaint even where the caller gave no
    // options, as the "lost" call below does.
    options.onPaint({ entry: 0 });
    if (targetId === 'lost') throw new Error('gone');
    return { name: 'Lease.pdf' };
  });
  const host = { receive } as unknown as TeammateHost;
  const heard: string[] = [];
  subscribeArrival('t', ({ is }) => heard.push(is));
  subscribeArrival('lost', ({ is }) => heard.push(`lost ${is}`));
  const undo = installWowArrivals(host)!;
  // The receive now in place carries the tap's mark, so a second tap is refused; with two, each
  // event would be published twice.
  expect(installWowArrivals(host)).toBeNull();
  const onPaint = vi.fn(() => {
    throw new Error('a painter that fails');
  });
  expect(await host.receive({} as TeammateAsk, 't', { onPaint })).toEqual({ name: 'Lease.pdf' });
  await expect(host.receive({} as TeammateAsk, 'lost')).rejects.toThrow('gone');
  // The painter that throws costs neither its own paint event nor the file, and a rejected receive
  // is published as failed before the error goes on to the caller.
  expect(heard).toEqual(['paint', 'verified', 'lost paint', 'lost failed']);
  expect(onPaint).toHaveBeenCalledOnce();
  undo();
  // The very same function is back, not the bound copy that the tap calls, because undo restores
  // the saved property.
  expect(host.receive).toBe(receive);
});

test('a screen that comes again at once keeps its arrivals; one of another host doesn’t', () => {
  const [first, second] = [{}, {}] as TeammateHost[];
  const remember = () =>
    rememberAsks([
      { createdAt: '', scope: 'person', targets: [{ id: 'a', ownerName: 'Ben Okafor' }] },
    ] as never);
  let release = claimArrivals(first!);
  remember();
  release();
  // Claimed before the timers run: release only sets a timer of 0 ms, and the new claim clears it,
  // so nothing is forgotten.
  release = claimArrivals(first!);
  vi.runAllTimers();
  expect(arrivalInfo('a')?.who).toBe('Ben');
  // Another host doesn't wait for a timer; claiming forgets the first one's arrivals at once.
  const releaseSecond = claimArrivals(second!);
  expect(arrivalInfo('a')).toBeNull();
  remember();
  // This release comes too late to matter, as the owner is already the second host; without that
  // check it would wipe the second one's arrivals.
  release();
  vi.runAllTimers();
  expect(arrivalInfo('a')).not.toBeNull();
  releaseSecond();
  vi.runAllTimers();
  expect(arrivalInfo('a')).toBeNull();
});

test('several files lie as a fan', () => {
  // Hidden cards are told by a word only, since their numbers are all 0.
  const shape = (count: number, width: number) =>
    fanLayout(count, width).map(({ rotation, x, y, delay, hidden }) =>
      hidden ? 'hidden' : [rotation, x, y, delay],
    );
  expect(shape(3, 800)).toEqual([
    [0, 0, 0, 140],
    [8, 44, 6, 70],
    [-8, -44, 6, 0],
  ]);
  expect(shape(2, 479)).toEqual([
    [0, 0, 0, 70],
    [6, 26, 6, 0],
  ]);
  // The fifth card, at place 4, lies two steps to the left: -2 × 8 = -16 degrees, -2 × 44 = -88
  // pixels, 2 × 6 = 12 down. Cards after the fifth are hidden but still counted.
  expect(shape(7, 800).slice(4)).toEqual([[-16, -88, 12, 0], 'hidden', 'hidden']);
  expect(shape(-1, 800)).toEqual([]);
});

test('bytes become pictures and first lines, a few times a second', () => {
  const paints: ArrivalPaint[] = [];
  const painter = paintFrames({ total: 100, onPaint: (one) => paints.push(one) });
  const type = (name: string) => ({ role: 'file', name, type: name });
  painter.onHeader({
    kind: 'bundle',
    name: '',
    type: '',
    entries: [type('image/png'), type('text/csv'), type('image/svg+xml')],
  });
  const frame = (entry: number, text: string) =>
    painter.onFrame({ entry, data: new TextEncoder().encode(text) });
  // The first frame of an entry is painted at once. "lower" follows within 200 ms, so it isn't
  // painted but its bytes are kept; "last" then paints 5 + 5 + 4 = 14 bytes.
  frame(0, 'upper');
  frame(0, 'lower');
  vi.advanceTimersByTime(200);
  frame(0, 'last');
  // Bytes are counted over all entries together: 14 + 17 = 31 here, and 55 after the next frame.
  // The SVG gives neither picture nor text, only progress.
  frame(1, 'name;sum\nrent;900');
  frame(2, '<svg onload="alert(1)"/>');
  painter.end();
  expect(
    paints.map(({ entry, kind, dataUrl, text, bytes }) => [entry, kind, dataUrl?.slice(0, 5) ?? text, bytes]),
  ).toEqual([
    [0, 'image', 'blob:', 5],
    [0, 'image', 'blob:', 14],
    [1, 'text', 'name;sum\nrent;900', 31],
    [2, 'text', undefined, 55],
  ]);
});
