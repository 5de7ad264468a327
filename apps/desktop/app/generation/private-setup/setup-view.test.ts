// Which step of the setup a computer is at, what it needs, and how long that takes.
import { expect, test } from 'vitest';
import type { PackState, PrivateSetupStatus, SetupRun } from '#shared/device-ai/device-states.ts';
import { progress, roomNeeded } from '#shared/device-ai/setup-progress.ts';
import { RateMeter, roughDuration } from './rate-meter.ts';
import { extras, installNotice, requirements, setupStep, sizeText, spaceRequired } from './setup-view.ts';

/**
 * Checks the plain functions behind the sheet with made-up computers and fixed times, so no bridge
 * and no real clock is needed. Most cases go through computer(), which turns a short text into a
 * full status; RateMeter and roughDuration() are fed with bare numbers. Sizes are in decimal
 * gigabytes, the unit that sizeText() uses too.
 */
const GB = 1e9;

/** "text:available:3" is a text model of 3 GB. What is free is given in GB, too. */
function computer(
  packs: string,
  freeGb: number | null = 100,
  run: object = { phase: 'idle' },
): PrivateSetupStatus {
  // Splitting an empty text gives one empty word; the filter drops it, so computer('') has no
  // packs.
  return {
    packs: packs
      .split(' ')
      .filter(Boolean)
      .map((pack) => {
        // What is left out counts as nothing: 'text:available:3' has 3 GB in all and 0 received,
        // 'pictures:available:2:1' has 1 of its 2 GB.
        const [id = '', state = '', size = '0', received = '0'] = pack.split(':');
        const bytes = { bytes: Number(size) * GB, received: Number(received) * GB };
        // A reason in place of a state means unsupported for that reason, so 'audio:os' has no
        // sizes.
        const is: PackState = /^(?:platform|cpu|memory|os)$/.test(state)
          ? { state: 'unsupported', reason: state }
          : { state, ...bytes };
        return { id, state: is };
      }),
    run: run as SetupRun,
    freeBytes: freeGb === null ? null : freeGb * GB,
  };
}

const TEXT = 'text:available:3';

// The 3 GB model needs 6 GB free, so 5 GB leads to 'space', while an unknown amount is let
// through. The last two cases are unchecked, yet the run decides before that is asked.
test.each([
  [null, true, 'check'],
  [computer(TEXT), false, 'check'],
  [computer(TEXT), true, 'choose'],
  [computer(TEXT, 5), true, 'space'],
  [computer(TEXT, null), true, 'choose'],
  [computer('text:memory'), true, 'unsupported'],
  [computer(''), true, 'unsupported'],
  [computer(TEXT, 100, { phase: 'failed', chosen: ['text'], error: 'x' }), false, 'install'],
  [computer('text:installed:3', 0, { phase: 'done', chosen: ['text'] }), false, 'ready'],
])('%#: the step is %3$s', (status, checked, expected) => {
  expect(setupStep(status, checked)).toBe(expected);
});

// An exclamation mark stands for a row that isn't met. With 0 GB free, space is still met where
// the model can't run anyway.
test.each([
  ['text:memory', 0, 'pc', 'computer memory! space'],
  ['text:cpu', 0, 'mac', 'computer! memory os space'],
  [TEXT, 5, 'mac', 'computer memory os space!'],
] as const)('%s with %i GB free on a %s: %s', (packs, free, platform, expected) => {
  const rows = requirements(computer(packs, free), platform);
  expect(rows.map(({ id, ok }) => id + (ok ? '' : '!')).join(' ')).toBe(expected);
});

// A single model needs twice its size, 3 GB thus 6. Of two, the first stays while the second
// comes: 1 + 2 × 5 = 11 GB.
test('room is counted as the models come, one after the other', () => {
  const status = computer(`${TEXT} pictures:available:2:1 audio:os`, 8);
  expect(roomNeeded(status, ['text'])).toBe(6 * GB);
  expect(roomNeeded(status, ['text', 'pictures'])).toBe(6 * GB);
  expect(roomNeeded(computer('text:available:1 pictures:available:5'), ['text', 'pictures'])).toBe(11 * GB);
  // 6 GB needed less 5 GB free leaves 1 GB to be freed.
  expect(spaceRequired(computer(TEXT, 5))).toBe(GB);
  expect(spaceRequired(status)).toBe(0);
  expect(extras(status, [])).toEqual([
    { id: 'pictures', offered: true, installed: false, bytes: GB, fits: true },
    { id: 'audio', offered: false, installed: false, bytes: 0, fits: true },
  ]);
  expect(extras(computer(`${TEXT} pictures:available:6`, 8), ['pictures'])[0]).toMatchObject({ fits: false });
});

// 3 GB and half of 1 GB are 3.5 of 4, or 87.5 percent; audio isn't chosen and doesn't count. An
// idle run has no choice, so only the text model is left.
test('progress is that of the chosen models, or of the text model alone', () => {
  const packs = 'text:installed:3 pictures:downloading:1:0.5 audio:available:4';
  const run = { phase: 'running', chosen: ['text', 'pictures'], current: 'pictures' };
  expect(progress(computer(packs, 100, run))).toEqual({
    total: 4 * GB,
    done: 3.5 * GB,
    pct: 87.5,
    packs: [
      { id: 'text', phase: 'done', pct: 100 },
      { id: 'pictures', phase: 'active', pct: 50 },
    ],
  });
  expect(progress(computer(packs)).packs).toHaveLength(1);
});

test.each([
  [{ phase: 'waiting', reason: 'offline', retryAt: null }, { kind: 'offline' }],
  [
    { phase: 'waiting', reason: 'retry', retryAt: 900 },
    { kind: 'retry', seconds: 0 },
  ],
  [
    { phase: 'waiting', reason: 'retry', retryAt: 3100, error: 'unavailable' },
    { kind: 'unavailable', seconds: 3 },
  ],
  [
    { phase: 'failed', error: 'space' },
    { kind: 'stopped', error: 'space' },
  ],
  [{ phase: 'running', current: 'text' }, null],
])('of the run %j the person hears %j', (run, expected) => {
  // It is 1000 here: a retry at 900 is already due and gives 0 seconds, and one at 3100 is 2.1 s
  // away, rounded up to 3.
  expect(installNotice(computer(TEXT, 100, run), 1000)).toEqual(expected);
});

test('a speed is told once it has settled, and anew after a break', () => {
  const meter = new RateMeter();
  const rates = [0, 1000, 2000, 3000, 4000].map((time) => {
    meter.add(time, time * 10);
    return meter.rate(time);
  });
  // Ten bytes a millisecond are 10,000 a second, told only after the 4000 ms of warming up.
  expect(rates).toEqual([null, null, null, null, 10_000]);
  expect(meter.secondsLeft(1, 4000)).toBe(1);
  expect(meter.secondsLeft(95_000, 4000)).toBe(10);
  // 9000 ms since the last sample is more than the gap of 8000, so the measuring starts again at
  // 13,000.
  meter.add(13_000, 50_000);
  expect(meter.rate(14_000)).toBeNull();
  meter.add(14_000, 60_000);
  // Fewer bytes than before also start it again. Without that, the speed would count as settled at
  // 19,000, 6000 ms after the break.
  meter.add(18_000, 55_000);
  expect(meter.rate(19_000)).toBeNull();
});

// From 57.5 s on it is minutes, and fewer than 5 minutes beyond the hour are dropped. 7190 s round
// to 120 minutes, which makes 2 hours and not 1 hour 60.
test.each([
  [0, '5 sec'],
  [52, '50 sec'],
  [59, '1 min'],
  [200, '3 min'],
  [3599, '1 hr'],
  [7190, '2 hr'],
  [7200, '2 hr'],
  [7500, '2 hr 5 min'],
])('%i s are about %s', (seconds, expected) => {
  expect(roughDuration(seconds, 'en')).toBe(expected);
});

test('sizes are told roughly', () => {
  expect([2.36 * GB, 512e6, 10].map((bytes) => sizeText(bytes, 'en'))).toEqual(['2.4 GB', '512 MB', '1 MB']);
});
