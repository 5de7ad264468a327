// How a face gets from one pose to the next: every number on a spring of its own that comes to rest without swinging,
// solved exactly, so that a late frame lands where many early ones would have.

import { type FacePose, POSE_KEYS, REST } from './pose.ts';

export interface SpringState {
  pose: FacePose;
  velocity: FacePose;
}

/** How stiff each spring is, in radians a second. */
export const OMEGA: Readonly<Record<keyof FacePose, number>> = {
  gx: 20,
  gy: 20,
  open: 20,
  width: 18,
  lean: 13,
  tilt: 10,
  bob: 38,
  squash: 38,
  smile: 20,
  wink: 24,
  spread: 16,
};

/** The gaze of a searching face snaps from place to place. */
export const OMEGA_DART = 42;

const NEAR = 0.0008;
const SLOW = 0.02;

export function springsAt(pose: FacePose): SpringState {
  return { pose: { ...pose }, velocity: { ...REST, open: 0, width: 0 } };
}

export function stepFace(state: SpringState, target: FacePose, seconds: number, darts: boolean): SpringState {
  const next: SpringState = { pose: { ...state.pose }, velocity: { ...state.velocity } };
  for (const key of POSE_KEYS) {
    const omega = darts && (key === 'gx' || key === 'gy') ? OMEGA_DART : OMEGA[key];
    const [value, velocity] = springStep(state.pose[key], state.velocity[key], target[key], omega, seconds);
    next.pose[key] = value;
    next.velocity[key] = velocity;
  }
  return next;
}

/** The value and its velocity after a time. What is nearly there is there. */
export function springStep(
  value: number,
  velocity: number,
  target: number,
  omega: number,
  seconds: number,
): [value: number, velocity: number] {
  const away = value - target;
  const drive = (velocity + omega * away) * seconds;
  const fade = Math.exp(-omega * seconds);
  const nextAway = (away + drive) * fade;
  const nextVelocity = (velocity - omega * drive) * fade;
  if (Math.abs(nextAway) < NEAR && Math.abs(nextVelocity) < SLOW) return [target, 0];
  return [target + nextAway, nextVelocity];
}

export function hasSettled(state: SpringState, target: FacePose): boolean {
  return POSE_KEYS.every((key) => state.pose[key] === target[key] && state.velocity[key] === 0);
}
