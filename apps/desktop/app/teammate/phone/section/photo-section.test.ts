/*
 * Checks the rules behind the photo section without drawing it: drag gestures, thumbnail loading,
 * sending, and the search from words to hits. The gesture cases feed events one by one through
 * step, while drag plays the section's part and carries the gesture and the picks from one event
 * to the next. The other cases hand in fakes for loading, exporting, sending, searching and
 * reading the words, so no phone is needed. They then compare the calls those fakes received with
 * the value that came back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { PhoneAsk } from '../asks/read-phone-ask.ts';
import type { PhoneAskWire, PhoneHit } from '../native/photo-records.ts';
import { type Gesture, type GestureContext, type GestureEvent, IDLE, step } from './drag-select.ts';
import { ASK_MAX, runPhotoSearch } from './run-photo-search.ts';
import { type SendLine, sendPicks } from './send-picks.ts';
import { tileThumbs } from './tile-thumbs.ts';

afterEach(() => void vi.restoreAllMocks());

const ORDER = ['1', '2', '3', '4', '5', '6', '7', '8'];
/**
 * Tiles stand in one row, 100 apart: tile 3 is at x 300, y 50. Only the case of a finger that
 * scrolls leaves y 50.
 */
const at = (id: string): { id: string; x: number; y: number } => ({ id, x: Number(id) * 100, y: 50 });

/** Applies the picks as the section does, and answers them with everything else that was done. */
function drag(events: GestureEvent[], context: Partial<GestureContext> = {}): [picked: string, done: string] {
  let gesture: Gesture = IDLE;
  const now = {
    selecting: true,
    picked: [] as readonly string[],
    // Tile 4 can't be taken unless a case says otherwise, so runs across it show that it is passed
    // over.
    canTake: (id: string) => id !== '4',
    order: ORDER,
    ...context,
  };
  // A set keeps each kind of effect once, in the order of its first appearance, so the expected
  // text doesn't depend on how many moves repeat it.
  const done = new Set<string>();
  for (const event of events) {
    const { g, fx } = step(gesture, event, now);
    gesture = g;
    for (const effect of fx) {
      // Picks are written back before the next event, because step must see the context the
      // section would have by then.
      if (effect.do === 'set') now.picked = effect.ids;
      else done.add(effect.do);
      if (effect.do === 'select-on') now.selecting = true;
    }
  }
  // Each case has to end at rest; a gesture left open would colour the next touch.
  expect(gesture).toEqual(IDLE);
  return [now.picked.join(''), [...done].join(' ')];
}
const down = (id: string): GestureEvent => ({ type: 'down', ...at(id) });
const move = (id: string): GestureEvent => ({ type: 'move', ...at(id) });
const up: GestureEvent = { type: 'up' };
const hold: GestureEvent = { type: 'hold' };

// The columns are the name, the events, changes to the context, the picks at the end and the other
// effects. In the first case 8 is already picked and the finger goes from 3 to 7 and back to 5.
// The run ends as 3 to 5, 4 is passed over without a refusal, and 835 remains. In the second, the
// first tile touched is already picked, so the run takes 2 and 3 out and leaves 1.
test.each<[string, GestureEvent[], Partial<GestureContext>, string, string]>([
  [
    'there and back',
    [down('3'), move('7'), move('5'), up],
    { picked: ['8'] },
    '835',
    'hold-scroll swallow-click',
  ],
  [
    'a run over picked ones puts them back',
    [down('2'), move('3'), up],
    { picked: ['1', '2', '3'] },
    '1',
    'hold-scroll swallow-click',
  ],
  ['a drag while nothing is being picked scrolls', [down('3'), move('7'), up], { selecting: false }, '', ''],
  ['a tap is the tile’s own', [down('3'), up], {}, '', ''],
  ['a finger that moves along scrolls', [down('3'), { type: 'move', x: 300, y: 90, id: '6' }, up], {}, '', ''],
  [
    'a rest begins to pick',
    [down('3'), hold, move('2'), up],
    { selecting: false },
    '23',
    'select-on haptic swallow-click hold-scroll',
  ],
  ['what can’t be picked says so', [down('4'), hold, up], {}, '', 'haptic swallow-click refused'],
  [
    'without runs, a rest adds only the first',
    [down('3'), hold, move('5'), up],
    { noRuns: true },
    '',
    'haptic swallow-click',
  ],
])('%s', (_, events, context, picked, done) => {
  expect(drag(events, context)).toEqual([picked, done]);
});

test('a picture that doesn’t come is asked for three times, and only while its tile is wanted', async () => {
  // An empty string stands for a picture that didn't come; the load itself doesn't fail.
  const load = vi.fn(async (id: string) => (id === 'good' ? 'AA' : ''));
  const onLoaded = vi.fn();
  const warn = vi.fn();
  const thumbs = tileThumbs({ load, onLoaded, log: { debug() {}, warn } });
  for (let times = 0; times < 5; times++) {
    thumbs.want(['good', 'bad']);
    thumbs.want(['bad']);
    // Lets the pending loads settle, so that the next round begins with their outcome known.
    await new Promise((resolve) => setTimeout(resolve));
  }
  // Five rounds make four loads: "good" is loaded once and not asked for again, "bad" stops after
  // its third try. Sorting keeps the order of loading out of the check.
  expect(load.mock.calls.flat().sort()).toEqual(['bad', 'bad', 'bad', 'good']);
  expect(onLoaded.mock.calls).toEqual([['good', 'AA']]);
  expect(warn.mock.lastCall![1]).toMatchObject({ tries: 3, giveUp: true });
  thumbs.want(['late']);
  thumbs.close();
  await new Promise((resolve) => setTimeout(resolve));
  expect(onLoaded).toHaveBeenCalledOnce();
});

const file = { name: 'a.jpg', mime: 'image/jpeg', dataBase64: 'AAAA' };

// The columns are how many photos, the last line shown, the number of sends and the fake export.
// Two photos go out in one send. An export that fails with too_big gets its own line, and one that
// returns no data counts as failed.
test.each([
  [101, 'tooMany', 0, async () => file],
  [2, 'sent', 1, async () => file],
  [2, 'tooBig', 0, () => Promise.reject(new Error('failed: too_big'))],
  [1, 'failed', 0, async () => ({ ...file, dataBase64: '' })],
])('%i photos to send: the last word is “%s”', async (count, last, sends, take) => {
  const lines: SendLine['kind'][] = [];
  const send = vi.fn(async (_: File[]) => {});
  const ids = Array.from({ length: count }, (_, place) => String(place));
  const isGone = await sendPicks(ids, { export: take }, { send }, ({ kind }) => lines.push(kind));
  // The answer is true only after "sent"; PickBar relies on that to decide whether the picks may
  // go.
  expect([lines.at(-1), send.mock.calls.length, isGone]).toEqual([last, sends, last === 'sent']);
});

function phone({ readsFilters = true, hits = [] as PhoneHit[] } = {}) {
  const search = vi.fn(async (_text: string, _max: number, _ask?: PhoneAskWire) => hits);
  const can = { ask: () => readsFilters, send: () => true, understood: () => false, info: () => true };
  return { can, search };
}
const ask = (more: Partial<PhoneAsk>): PhoneAsk => ({
  text: 'dog',
  wire: {},
  primary: [],
  count: null,
  ...more,
});
/**
 * The query stays "dog" and the reading of the words is handed in, so each case decides by itself
 * what was understood.
 */
const run = (photos: ReturnType<typeof phone>, read: PhoneAsk | null, isAlive = () => true) =>
  runPhotoSearch({
    photos,
    query: 'dog',
    locale: 'en',
    max: 200,
    platform: 'ios',
    lane: null,
    isAlive,
    readAsk: async () => read,
  });

test('the phone gets filters where it reads them, and words where it doesn’t', async () => {
  // An occasion calls for a second search with no words, limited to its windows; the wire filters
  // go along in both.
  const occasion: [number, number][] = [[0, 9]];
  const fresh = phone();
  await run(fresh, ask({ wire: { kinds: ['photo'] }, occasion }));
  expect(fresh.search.mock.calls).toEqual([
    ['dog', ASK_MAX, { kinds: ['photo'] }],
    ['', ASK_MAX, { kinds: ['photo'], windows: occasion }],
  ]);
  // An older phone loses the occasion. In the first run nothing else is left of the ask, so the
  // plain query goes out with the full 200. In the second the kind remains, so the search takes
  // the older phone's path with its lower cap, 60 here.
  const old = phone({ readsFilters: false });
  await run(old, ask({ occasion }));
  await run(old, ask({ wire: { kinds: ['video'] }, occasion }));
  expect(old.search.mock.calls).toEqual([
    ['dog', 200],
    ['dog', 60],
  ]);
});

test('whoever types on ends the search before, and a failure is the phone’s own', async () => {
  // Overtaken right after the words are read, so the answer is null and not an empty result.
  expect(await run(phone(), ask({}), () => false)).toBeNull();
  const broken = phone();
  broken.search.mockRejectedValue(new Error('busy'));
  await expect(run(broken, ask({}))).rejects.toThrow('busy');
});

test('the nearest kind isn’t filtered out again', async () => {
  // The only hit is a plain photo though screenshots were asked for. The gate reports the miss,
  // and the kind has to be dropped from the filters or this photo would be removed too. The answer
  // is whole because 1 hit is below ASK_MAX and no count was asked for.
  const hits: PhoneHit[] = [{ id: 'a', kind: 'photo', takenAt: 1, why: ['text'], score: 1 }];
  const photos = phone({ hits });
  const search = { photos, query: 'train screenshots', locale: 'en', max: 200, platform: 'ios', lane: null };
  const read = async () => ask({ text: 'train', wire: { kinds: ['screenshot'] } });
  const answer = await runPhotoSearch({ ...search, isAlive: () => true, readAsk: read });
  expect(answer).toMatchObject({ missed: 'screenshot', hits: [{ id: 'a' }], read: { whole: true } });
});
