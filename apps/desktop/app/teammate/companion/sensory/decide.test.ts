/*
 * Runs decide() over a table of cases, each a moment and what differs from a calm page on which
 * everything is allowed. The reasons for sound and haptic are compared word for word, and the
 * decision itself must then agree with them. Since decide() takes the time and the last plays as
 * plain values, no clock or page is needed.
 */
import { expect, test } from 'vitest';
import { decide, type SensoryEnvironment, type SensoryMoment } from './decide.ts';

const CALM: SensoryEnvironment = {
  enabled: true,
  muted: false,
  systemMuted: false,
  background: false,
  gestureSeen: true,
  canVibrate: true,
  hostHaptics: false,
  nowMs: 100_000,
  last: null,
  lastAt: {},
};

/**
 * Sets `last` and `lastAt` together, as the kit does after a play. A negative `ago` puts the play
 * in the future, like a clock that went back.
 */
const played = (moment: SensoryMoment, ago: number): Partial<SensoryEnvironment> => ({
  last: { moment, atMs: CALM.nowMs - ago },
  lastAt: { [moment]: CALM.nowMs - ago },
});

// The pairs 999/1000 and 399/400 sit on both sides of a limit. 'found' 399 ms after 'landed' has
// no earlier play of its own, but priority 5 beats 3 inside 400 ms: 'collision'.
test.for<[moment: SensoryMoment, Partial<SensoryEnvironment>, sound: string, haptic: string]>([
  ['landed', {}, 'ok', 'ok'],
  ['landed', { enabled: false }, 'off', 'off'],
  ['landed', { background: true }, 'background', 'background'],
  ['landed', { muted: true }, 'muted', 'ok'],
  ['landed', { systemMuted: true }, 'systemMuted', 'ok'],
  ['landed', { gestureSeen: false }, 'noGesture', 'noGesture'],
  ['landed', { gestureSeen: false, hostHaptics: true }, 'noGesture', 'ok'],
  ['landed', { canVibrate: false }, 'ok', 'unsupported'],
  ['autoSent', {}, 'ok', 'none'],
  ['landed', played('landed', 999), 'repeat', 'repeat'],
  ['landed', played('landed', 1000), 'cooldown', 'cooldown'],
  ['landed', played('landed', 4000), 'ok', 'ok'],
  ['landed', played('landed', -50), 'ok', 'ok'],
  ['found', played('landed', 399), 'collision', 'collision'],
  ['found', played('landed', 400), 'ok', 'ok'],
  ['landed', played('found', 10), 'ok', 'ok'],
])('%s with %o: %s, %s', ([moment, about, sound, haptic]) => {
  const { why, ...decision } = decide(moment, { ...CALM, ...about });
  expect(why).toEqual({ sound, haptic });
  expect(decision.sound).toBe(sound === 'ok');
  expect(decision.haptic !== null).toBe(haptic === 'ok');
});
