// Where the eyes are drawn: to the pointer, to the caret while somebody types, to a point of attention.

import type { Look } from './procedural.ts';

export const CARET_HOLD_MS = 1400;
export const ATTENTION_HOLD_MS = 1200;
export const POINTER_HOLD_MS = 1800;

export interface Point {
  x: number;
  y: number;
}

export interface SeenPoint extends Point {
  /** The frame time at which it was there. */
  at: number;
}

export interface Surroundings {
  now: number;
  /** The face's own centre on the screen, measured only when there is something to look at. */
  findCentre: () => Point | null;
  reach: number;
  /** Under the pointer, or with something dragged about. */
  isHovered: boolean;
  isWorking: boolean;
  follows: boolean;
  pointer: SeenPoint | null;
  caret: SeenPoint | null;
  attention: SeenPoint | null;
}

/** The pointer draws a glance from this many reaches away. */
const POINTER_REACHES = 1.5;

export function lookTarget(around: Surroundings): Look | null {
  const { now, reach, pointer, caret, attention, isWorking } = around;
  const toward = (point: Point, weightAt: (away: number) => number) => {
    const centre = around.findCentre();
    const weight = centre ? weightAt(distance(point, centre)) : 0;
    if (!centre || weight <= 0.03) return null;
    return { ...gazeToward({ x: point.x - centre.x, y: point.y - centre.y }, reach), weight };
  };
  if (around.isHovered) return pointer && toward(pointer, () => 1);
  if (attention && now - attention.at < ATTENTION_HOLD_MS) return toward(attention, () => 1);
  if (caret && now - caret.at < CARET_HOLD_MS) return toward(caret, () => (isWorking ? 0.45 : 0.95));
  if (!around.follows || isWorking || !pointer || now - pointer.at >= POINTER_HOLD_MS) return null;
  return toward(pointer, (away) => 0.75 * Math.max(0, 1 - away / (POINTER_REACHES * reach)) ** 0.8);
}

/** How far a face of a size notices things, in pixels. */
export function reachOf(size: number): number {
  return 100 + 4 * size;
}

/** A gaze toward an offset from the face: soft when it is near, never beyond what eyes can do. */
export function gazeToward(offset: Point, reach: number): Point {
  const far = Math.hypot(offset.x, offset.y);
  if (far < 0.5) return { x: 0, y: 0 };
  const strength = (1.15 * Math.tanh(far / (0.4 * reach))) / far;
  return { x: offset.x * strength, y: offset.y * strength };
}

export function distance(one: Point, other: Point): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}
