/*
 * Feeds made-up readings of a job through reduceExport and checks the view that comes out, then
 * tries the helpers that derive time left, subtitle address and error words from it. Nothing here
 * waits or touches the network: the clock is passed in as a number, so each expected value can be
 * worked out by hand.
 */
import { expect, test } from 'vitest';
import type { ExportReading } from '#shared/service/explainers.ts';
import {
  captionsUrl,
  type ExportView,
  exportErrorKey,
  IDLE,
  reduceExport,
  secondsLeft,
} from './export-view.ts';

/**
 * The reading at index n is heard at n * stepMs, so the first one is always at 0.
 */
const after = (readings: (ExportReading | null)[], stepMs = 1000): ExportView =>
  readings.reduce<ExportView>((view, reading, at) => reduceExport(view, reading, { now: at * stepMs }), IDLE);
const frames = (done: number | string, total: number | string = 1000) => ({
  state: 'running',
  phase: 'frames',
  done,
  total,
});

test.each<[string, (ExportReading | null)[], Partial<ExportView>]>([
  ['an end that is told once', [{ state: 'done' }], { stage: 'idle', pending: 'done' }],
  ['an end that is taken back', [{ state: 'done' }, frames(10)], { stage: 'running', pending: null }],
  ['an end, a lost answer, the end again', [{ state: 'done' }, null, { state: 'done' }], { stage: 'done' }],
  ['two ends of another kind', [{ state: 'done' }, { state: 'failed' }], { stage: 'idle', pending: 'failed' }],
  ['a failure without a reason', [{ state: 'failed' }, { state: 'failed' }], { code: 'render_failed' }],
  ['frames after encoding', [{ state: 'running', phase: 'encode' }, frames(10)], { fraction: 0.93 }],
  ['counts as texts', [frames('500', '1000')], { fraction: 0.47 }],
  ['counts that are none', [frames('many')], { fraction: 0.04 }],
])('%s', (_, readings, expected) => {
  // Only the named fields are compared. 500 of 1000 frames gives 0.04 + 0.86 * 0.5 = 0.47, and
  // "many" counts as 0 and leaves 0.04. Ten frames after encoding would give about 0.05, but the
  // fraction never falls below the 0.93 already reached.
  expect(after(readings)).toMatchObject(expected);
});

test('the time that is left is told once enough is drawn, in steps of five seconds', () => {
  const view = after([frames(0), frames(200)], 10_000);
  // 200 frames in 10 s make 20 a second. The other 800 need 40 s, and finishing adds 3 + 40 / 20 =
  // 5.
  expect(secondsLeft(view, 10_000)).toBe(45);
  // Long after the last reading no frames are reckoned to be left, and 5 is the lowest answer.
  expect(secondsLeft(view, 500_000)).toBe(5);
  // 3 s is under the 4 s that an estimate needs.
  expect(secondsLeft(after([frames(0), frames(200)], 3000), 3000)).toBeNull();
  // 25 frames are fewer than 3 percent of 1000, which is 30.
  expect(secondsLeft(after([frames(0), frames(25)], 10_000), 10_000)).toBeNull();
  expect(secondsLeft({ ...view, phase: 'encode' }, 10_000)).toBeNull();
});

test.each([
  ['/api/v1/motion/exports/0a1b2c3d-4e/file', '/api/v1/motion/exports/0a1b2c3d-4e/captions?format=srt'],
  ['/api/v1/motion/exports/abc/file', null],
  ['/api/v1/motion/exports/download?k=1', '/api/v1/motion/exports/captions?k=1&format=srt'],
  ['/api/v1/slides-video/jobs/0a1b2c3d/file', null],
])('the subtitles of %s', (address, captions) => {
  expect(captionsUrl(address)).toBe(captions);
});

test('a reason that a table inherits is no reason of ours', () => {
  expect(exportErrorKey('export_too_long')).toBe('motionExport.errorTooLong');
  // A plain object would find the inherited "constructor" here; a Map knows just the keys put into
  // it.
  expect(exportErrorKey('constructor')).toBe('motionExport.errorGeneric');
});
