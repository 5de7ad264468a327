// How things begin and end to move.

export const RAD = Math.PI / 180;

export function clamp(x: number, least: number, most: number): number {
  return Math.max(least, Math.min(most, x));
}

export function lerp(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}

/** 0 below `a`, 1 above `b`, and a smooth step between. */
export function sstep(a: number, b: number, x: number): number {
  const t = clamp((x - a) / (b - a), 0, 1);
  return t * t * (3 - 2 * t);
}

export type Ease = (share: number) => number;

export const easeOut: Ease = (x) => 1 - (1 - x) ** 3;

export const easeInOut: Ease = (x) => (x < 0.5 ? 4 * x ** 3 : 1 - (2 - 2 * x) ** 3 / 2);

/** With this damping, a spring of that stiffness comes to rest soonest without passing its target. */
export function crit(stiffness: number): number {
  return 2 * Math.sqrt(stiffness);
}

/** With less than that, it passes the target once, and further the lower the ratio. */
export function bouncy(stiffness: number, ratio: number): number {
  return ratio * crit(stiffness);
}
