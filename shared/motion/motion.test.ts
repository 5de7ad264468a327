/*
 * Checks the text forms of steps and transitions, the order in which a slide's steps play, and the
 * effects on offer. Steps are parsed from text in most tests and then handed on, so a change in
 * the parser can also fail the tests of sequence and builds. Expected values are written out by
 * hand.
 */
import { expect, test } from 'vitest';
import { buildsOf, delaysOf, endOfClick } from './builds.ts';
import { miniEffect } from './effect-frames.ts';
import { familyOf, MOTION_EFFECTS, MOTION_GROUPS } from './effects.ts';
import { type MotionStep, parseMotionSteps, serializeMotionSteps, slideMotionSequence } from './steps.ts';
import { parseMotionTransition, serializeMotionTransition } from './transitions.ts';

const STEP: MotionStep = {
  effect: 'fade-in',
  start: 'click',
  duration: 500,
  order: null,
  byParagraph: false,
  sound: null,
};

// Rows name only what differs from STEP, so {} is a step with all defaults and [] is no step. Of
// two starts or durations the last counts, and 20ms and 12s end at the limits, 100 and 5000.
test.each([
  ['fade-in with 1.5s #2 by-paragraph', [{ start: 'with', duration: 1500, order: 2, byParagraph: true }]],
  ['FADE-IN AFTER 250MS', [{ start: 'after', duration: 250 }]],
  ['no-such-effect click; fade-in', [{}]],
  [';;  ; ', []],
  ['fade-in click after', [{ start: 'after' }]],
  ['fade-in 2s 300ms', [{ duration: 300 }]],
  ['fade-in 20ms; fade-in 12s; fade-in 5.s; fade-in .5s', [{ duration: 100 }, { duration: 5000 }, {}, {}]],
  ['fade-in #x #-1 sound:bang', [{}]],
  ['fade-in #0 sound:pop', [{ order: 0, sound: 'pop' }]],
])('the steps "%s"', (text, steps) => {
  const read = parseMotionSteps(text);
  expect(read).toEqual(steps.map((step) => ({ ...STEP, ...step })));
  // Writing and reading again must lose nothing.
  expect(parseMotionSteps(serializeMotionSteps(read))).toEqual(read);
});

test.each([
  ['push 800ms', 'slide-right 800ms'],
  ['magic', 'morph 600ms'],
  ['cube sound:chime 1s', 'cube 1000ms sound:chime'],
  ['none 2s', ''],
  ['constructor', ''],
  ['', ''],
])('the transition "%s" is "%s"', (text, written) => {
  expect(serializeMotionTransition(parseMotionTransition(text))).toBe(written);
});

test('numbered steps play first, the others as they stand', () => {
  const boxes = [
    { key: 'A', steps: parseMotionSteps('fade-in #2; pulse') },
    { key: 'B', steps: parseMotionSteps('fade-in #1; pulse') },
  ];
  // B0 has #1 and A0 has #2; the unnumbered A1 and B1 follow in box order.
  expect(slideMotionSequence(boxes).map(({ key, stepIndex }) => key + stepIndex)).toEqual([
    'B0',
    'A0',
    'A1',
    'B1',
  ]);
});

test('builds without a click of their own belong to the one before, and wait for each other', () => {
  const steps = parseMotionSteps(
    'fade-in with 400ms; pulse after 200ms; fade-in click 300ms by-paragraph; spin with',
  );
  const sequence = steps.map((step, key) => ({ key, step }));
  const builds = buildsOf(sequence, () => 3);
  // By paragraph, step 2 splits into the three parts that the callback reports: "20", "21" and
  // "22" are key and part.
  expect(builds.map(({ key, part }) => `${key}${part ?? ''}`)).toEqual(['0', '1', '20', '21', '22', '3']);
  const clicks: number[][] = [];
  // Ends only if endOfClick moves past `from` each time.
  for (let from = 0; from < builds.length; from = endOfClick(builds, from)) {
    clicks.push(delaysOf(builds.slice(from, endOfClick(builds, from))));
  }
  // The pulse waits out the 400ms before it; the spin starts with the last paragraph.
  expect(clicks).toEqual([[0, 400], [0], [0], [0, 0]]);
});

test('every effect can be seen, and of a family only one is offered', () => {
  for (const { id } of MOTION_EFFECTS) expect(miniEffect(id).frames.length, id).toBeGreaterThan(1);
  const offered = MOTION_GROUPS.flatMap(({ ids }) => ids);
  expect(offered.filter((id) => familyOf(id))).toEqual(['fly-in-left', 'wipe-in-left', 'fly-out-left']);
  expect(familyOf('no-such-left')).toBeUndefined();
});
