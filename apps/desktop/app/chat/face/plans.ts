// When a face that has nothing to do blinks, looks about or tilts its head. The plan is made at once and thins out, until
// a forgotten face asks for nothing more.

import type { FaceGesture } from './gestures.ts';
import { rng } from './noise.ts';
import type { Direction } from './pose.ts';

export interface Beat {
  /** Milliseconds after the activity began. */
  at: number;
  kind: Extract<FaceGesture, 'blink' | 'doubleBlink' | 'glance' | 'lookAround' | 'curious'>;
  side: Direction;
}

export const IDLE_BEAT_CAP = 12;

const IDLE_KINDS: [above: number, kind: Beat['kind']][] = [
  [0.93, 'curious'],
  [0.84, 'lookAround'],
  [0.68, 'glance'],
  [0.58, 'doubleBlink'],
];
const OTHER_KINDS: typeof IDLE_KINDS = [[0.8, 'doubleBlink']];

export function idlePlan(seed: number, mode: string, count = IDLE_BEAT_CAP): Beat[] {
  const next = rng(seed);
  const kinds = mode === 'idle' ? IDLE_KINDS : OTHER_KINDS;
  const beats: Beat[] = [];
  let at = 1800 + 2200 * next();
  let gap = 4200;
  while (beats.length < count) {
    const x = next();
    const kind = kinds.find(([above]) => x > above)?.[1] ?? 'blink';
    beats.push({ at: Math.round(at), kind, side: next() < 0.5 ? -1 : 1 });
    gap *= 1.08 + 0.12 * next();
    at += gap * (0.75 + 0.5 * next());
  }
  return beats;
}

/** Blinks of a face at work, in ms after the work began. */
export function workBlinkPlan(seed: number, count: number): number[] {
  const next = rng(seed);
  let at = 900 + 1800 * next();
  return Array.from({ length: count }, () => {
    const blink = Math.round(at);
    at += 2300 + 3100 * next();
    return blink;
  });
}
