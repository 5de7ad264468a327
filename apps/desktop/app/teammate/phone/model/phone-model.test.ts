/*
 * Checks the picture model from the inside out: first the plain decisions over a table of facts,
 * then which published files and flags are accepted, and last a whole keeper on a scripted bridge.
 * The table lays its changes over one shared set of facts, so a row shows what those changes alone
 * decide. The keeper looks again by timeout, so its test moves a fake clock and reads the view
 * between the steps.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PhoneBridge, PhoneCapabilities } from '../native/capabilities.ts';
import type { PhoneMediaConfig } from '../search/media-config.ts';
import {
  MODEL_HELD_POLL_MS,
  MODEL_POLL_MS,
  modelLine,
  modelLineKey,
  nextModelAction,
  type PhoneModelFacts,
} from './model-facts.ts';
import {
  applyPhoneEngine,
  type EngineGlobal,
  engineFlagsAt,
  PHONE_MODEL_FILES,
  phoneModelFiles,
} from './model-files.ts';
import { modelKeeper } from './model-keeper.ts';

/**
 * A phone with nothing in the way, for which the next action is a start. `now` is fixed, so that
 * the rows with failures can be reckoned against it.
 */
const FACTS: PhoneModelFacts = {
  canModel: true,
  published: true,
  photosOn: true,
  meaning: 'none',
  inFlight: false,
  wait: null,
  answers: {},
  fails: 0,
  lastFailAt: null,
  now: 100_000,
};
const held = { do: 'wait', recheckMs: MODEL_HELD_POLL_MS };
const soon = { do: 'wait', recheckMs: MODEL_POLL_MS };
const progress = (pct: number | null, more = {}) => ({ kind: 'progress', pct, ...more });

// Two failures mean a pause of 10,000 ms from the last one: with 97,000 against a `now` of
// 100,000, 3,000 have passed and 7,000 remain; with 80,000 the pause is over and the start is due.
// Progress is cut and not rounded, so 0.999 gives 99. A yes to low data lets cellular through as
// well.
test.each<[Partial<PhoneModelFacts>, object, object | null, string?]>([
  [{ photosOn: false }, { do: 'none' }, null],
  [{ meaning: 'ready' }, { do: 'none' }, null],
  [{}, { do: 'start' }, progress(null), 'ready.getting'],
  [{ meaning: 'downloading', progress: 0.999 }, soon, progress(99), 'ready.gettingPct'],
  [{ meaning: 'downloading', progress: 0 }, soon, progress(0), 'ready.gettingPct'],
  [{ meaning: 'loading', progress: 0.5 }, soon, progress(null), 'ready.getting'],
  [{ wait: 'cellular' }, held, { kind: 'ask', why: 'cellular' }, 'ready.askCellular'],
  [
    { wait: 'cellular', answers: { cellular: 'no' } },
    held,
    progress(null, { held: 'wifi', change: 'cellular' }),
    'ready.heldWifi',
  ],
  [
    { wait: 'lowData', answers: { lowData: 'yes' } },
    { do: 'start', allowCellular: true, allowLowData: true },
    progress(null, { held: 'lowData' }),
    'ready.heldLowData',
  ],
  [{ wait: 'storageFull' }, held, progress(null, { held: 'space' }), 'ready.heldSpace'],
  [{ wait: 'hot' }, held, progress(null), 'ready.getting'],
  [{ fails: 2, lastFailAt: 97_000 }, { do: 'wait', recheckMs: 7000 }, progress(null), 'ready.getting'],
  [{ fails: 2, lastFailAt: 80_000 }, { do: 'start' }, progress(null), 'ready.getting'],
])('%o', (change, action, line, key) => {
  const facts = { ...FACTS, ...change };
  expect(nextModelAction(facts)).toEqual(action);
  const said = modelLine(facts);
  expect(said).toEqual(line);
  // Rows without a line have no fourth value either, so both sides are undefined there.
  expect(said ? modelLineKey(said) : undefined).toBe(key);
});

/**
 * The hashes are in capitals here and expected in small letters below. Three files of 2 bytes make
 * the 6 that are expected as the sum.
 */
const files = PHONE_MODEL_FILES.map((path) => ({ path, sha256: 'AB'.repeat(32), bytes: 2 }));
const config = (image2: object): PhoneMediaConfig => ({ models: { extra: { image2 } } });
/**
 * Published in reverse, so the expected first path shows that the order comes from
 * PHONE_MODEL_FILES and not from the config.
 */
const PUBLISHED = config({ name: 'lx-teammate-image-v2', files: files.toReversed() });

test('a model is taken whole, or not at all', () => {
  expect(phoneModelFiles(PUBLISHED)).toMatchObject({
    bytes: 6,
    files: [{ path: PHONE_MODEL_FILES[0], sha256: 'ab'.repeat(32) }, {}, {}],
  });
  expect(phoneModelFiles(config({ name: 'another', files }))).toBeNull();
  expect(phoneModelFiles(config({ name: 'lx-teammate-image-v2', files: files.slice(1) }))).toBeNull();
});

test('flags that are published no more go, unless somebody else has changed them', () => {
  // Two of the four get through, as the count of 2 below shows: PATH has another kind of name, and
  // LX_PHOTO_C is a number instead of a string.
  const flags = { LX_PHOTO_A: '1', LX_PHOTO_B: '2', PATH: '/', LX_PHOTO_C: 3 };
  const read = engineFlagsAt({ models: { extra: { phoneEngine: { flags: flags as never } } } }, 'phoneEngine');
  const page: EngineGlobal = {};
  expect(applyPhoneEngine({}, page)).toBe(0);
  expect('lxPhotoEngine' in page).toBe(false);
  expect(applyPhoneEngine(read, page)).toBe(2);
  // The flags are on the page by now, but as a property that doesn't show when its keys are
  // listed.
  expect(Object.keys(page)).toEqual([]);
  page.lxPhotoEngine!.LX_PHOTO_B = 'mine';
  // LX_PHOTO_A still has the value that was applied, so it goes; LX_PHOTO_B has been changed since
  // and stays.
  expect(applyPhoneEngine({}, page)).toBe(0);
  expect(page.lxPhotoEngine).toEqual({ LX_PHOTO_B: 'mine' });
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the download waits for the person, and for nobody who has gone', async () => {
  const starts: object[] = [];
  // The bridge answers with whatever this holds at that moment, so changing it changes what the
  // keeper's next look finds.
  let told: PhoneCapabilities['photos.model']['answers'] = { can: true, meaning: null, wait: 'cellular' };
  const call = async (name: string, args: { start?: object } | null) => {
    if (name === 'photos.status') return { access: 'authorized' };
    if (args?.start) {
      starts.push(args.start);
      told = { can: true, meaning: 'downloading', progress: 0.4 };
    }
    return told;
  };
  const bridge = { has: () => true, call } as unknown as PhoneBridge;
  // Without storage the answers live in this keeper alone.
  const keeper = modelKeeper(bridge, async () => PUBLISHED, null);
  const leave = keeper.keep();
  await vi.advanceTimersByTimeAsync(MODEL_HELD_POLL_MS);
  expect(keeper.view.get()).toMatchObject({ coming: true, line: { kind: 'ask', why: 'cellular' }, bytes: 6 });
  expect(starts).toEqual([]);
  // An answer makes the keeper look at once, and that look starts the download. The look one
  // MODEL_POLL_MS later reads the progress of 0.4 as 40.
  keeper.answer('cellular', 'yes');
  await vi.advanceTimersByTimeAsync(MODEL_POLL_MS);
  expect(starts).toMatchObject([{ allowCellular: true }]);
  expect(keeper.view.get().line).toEqual(progress(40));
  // The phone is ready from here on, but the last keeper leaves before the next look. Its timer is
  // cleared, so the view stays at "downloading".
  told = { can: true, meaning: 'ready', onPhone: 6 };
  leave();
  await vi.advanceTimersByTimeAsync(MODEL_HELD_POLL_MS);
  expect(keeper.view.get().meaning).toBe('downloading');
});
