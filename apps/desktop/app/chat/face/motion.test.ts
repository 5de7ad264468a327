// How a face moves: laws that hold for every gesture and spring, and the poses of the work it does.
import { expect, test } from 'vitest';
import { type FaceGesture, GESTURE_MS, gesturesAt, transitionGesture } from './gestures.ts';
import { IDLE_BEAT_CAP, idlePlan } from './plans.ts';
import {
  basePose,
  clampPose,
  type FaceActivity,
  type FacePose,
  type MessageTone,
  POSE_KEYS,
  REST,
} from './pose.ts';
import { procedural, targetPose } from './procedural.ts';
import { hasSettled, springsAt, stepFace } from './springs.ts';

/**
 * Fixes everything but activity, tone and direction, so two targets can differ only through those.
 * The result has gone through clampPose, which basePose alone has not.
 */
const target = (activity: FaceActivity, tone: MessageTone = 'neutral', d: 1 | -1 = 1) =>
  targetPose({ activity, tone, d, time: 0, seed: 3, rate: 0, look: null, isHovered: false });

/** How far a number may go in a millisecond. */
const STEEPEST: Partial<Record<keyof FacePose, number>> = { tilt: 0.16, lean: 0.16, bob: 0.06 };

// The names come from the keys of GESTURE_MS, so a gesture added there is held to these laws too.
test.each(Object.keys(GESTURE_MS) as FaceGesture[])('%s ends where it began, without a jump', (name) => {
  const at = (now: number) => gesturesAt([{ name, start: 0, side: 1 }], now);
  const ms = GESTURE_MS[name];
  // One pose per millisecond from −5 to ms + 4, so index 5 is the moment of the start and the last
  // entry lies after the end.
  const moments = Array.from({ length: ms + 10 }, (_, now) => at(now - 5));
  for (const key of POSE_KEYS) {
    const values = moments.map((pose) => pose[key] ?? 0);
    // A wake may begin away from rest; it still has to end there.
    if (name !== 'wake') expect(values[5]).toBeCloseTo(0);
    expect(values.at(-1)).toBeCloseTo(0);
    const steps = values.slice(1).map((value, i) => Math.abs(value - values[i]!));
    // Neighbours are a millisecond apart, so each difference is a speed. Tilt and lean count in
    // degrees and may go faster; the key as message tells which number jumped.
    expect(Math.max(...steps), key).toBeLessThan(STEEPEST[key] ?? 0.035);
  }
});

test('a late frame takes a face where many early ones would have, and at the end it rests', () => {
  const to = target('error');
  // One step of 0.05 s against ten of 0.005 s: the same 50 ms, compared to two decimals.
  const late = stepFace(springsAt(REST), to, 0.05, false);
  let early = springsAt(REST);
  for (let frame = 0; frame < 10; frame += 1) early = stepFace(early, to, 0.005, false);
  for (const key of POSE_KEYS) expect(late.pose[key]).toBeCloseTo(early.pose[key], 2);
  for (let frame = 0; frame < 120; frame += 1) early = stepFace(early, to, 1 / 60, false);
  expect(hasSettled(early, to)).toBe(true);
});

test('where people read from right to left, Vyr looks and leans the other way', () => {
  expect(basePose('writing', -1).gx).toBe(-0.62);
  expect(basePose('recalling', -1).tilt).toBe(3);
  // Thinking has no tilt of its own, so the −4 is the question's 4 times the direction.
  expect(target('thinking', 'question', -1).tilt).toBe(-4);
});

test('the tone of a message shows while Vyr works on it, but not while a page is built', () => {
  // The lean is 2 from thinking plus 1.5 from the question.
  expect(target('thinking', 'question')).toMatchObject({ tilt: 4, lean: 3.5 });
  expect(target('building', 'question')).toEqual(target('building'));
  expect(target('idle', 'question')).toEqual(target('idle'));
});

test('reading goes down five lines and begins again', () => {
  const at = (line: number) => procedural('reading', line * 560, 1, 1, 0);
  // The sixth line has 5 % 5 = 0 and so the height of the first, (0 − 2) × 0.09 = −0.18.
  expect([0, 1, 2, 3, 4, 5].map((line) => at(line).gy)).toEqual([-0.18, -0.09, 0, 0.09, 0.18, -0.18]);
  expect(at(0.8).gx).toBeGreaterThan(at(0).gx! + 1);
});

test('building taps ever more softly', () => {
  // Looks through 12 seconds in steps of 4 ms. Gaps last at most 1300 ms, so several whole taps
  // fall within.
  const hardest = (from: number) =>
    Math.max(...Array.from({ length: 3000 }, (_, i) => procedural('building', from + i * 4, 5, 1, 0).bob!));
  expect(hardest(2000)).toBeCloseTo(0.4, 2);
  // By 80 seconds the fading energy would be 0, and its floor of 0.35 holds.
  expect(hardest(80_000)).toBeCloseTo(0.4 * 0.35, 2);
});

// Undefined stands for a change that brings no gesture: an error makes a writing face wince, but
// not an idle one.
test.each([
  ['thinking', 'writing', 'blink'],
  ['writing', 'error', 'wince'],
  ['idle', 'error', undefined],
  ['thinking', 'searching', 'perk'],
  ['idle', 'listening', 'perk'],
  ['done', 'listening', undefined],
  ['writing', 'making', 'nod'],
  ['writing', 'done', 'happy'],
  ['making', 'proud', 'proud'],
] as const)('from %s to %s: %s', (before, next, gesture) => {
  expect(transitionGesture(before, next)).toBe(gesture);
});

test('a face with nothing to do stirs less and less, and within three minutes no more', () => {
  for (let seed = 1; seed < 200; seed += 1) {
    const beats = idlePlan(seed, 'idle');
    expect(beats).toHaveLength(IDLE_BEAT_CAP);
    // Beats are in order of time, so the last is the latest. Gaps grow by 8 to 20 percent each;
    // with middling draws the twelfth beat comes after about 113 seconds.
    expect(beats.at(-1)!.at).toBeLessThan(180_000);
  }
});

test('a pose stays what a face can do', () => {
  const wild = Object.fromEntries(POSE_KEYS.map((key) => [key, 99])) as unknown as typeof REST;
  expect(clampPose(wild).open).toBeLessThan(2);
});
