/** How still, how long and how near: what makes a touch a tap, two taps a double tap, and a hold a long press. */

/** A finger that goes further than this scrolls or drags. */
export const TOUCH_MOVE_THRESHOLD_PX = 10;
export const TOUCH_DOUBLE_TAP_MS = 320;
export const TOUCH_DOUBLE_TAP_PX = 30;
export const TOUCH_LONG_PRESS_MS = 480;
/** A finger that goes so far draws a rectangle, while that is armed. */
export const TOUCH_MARQUEE_START_PX = 12;

export interface Tap {
  time: number;
  x: number;
  y: number;
}

/** Whether a tap follows another so soon and so near that the two are one. */
export function isDoubleTap(before: Tap | null, now: Tap): boolean {
  if (!before) return false;
  const after = now.time - before.time;
  const away = Math.hypot(now.x - before.x, now.y - before.y);
  // A clock that was set back makes no double tap.
  return after >= 0 && after <= TOUCH_DOUBLE_TAP_MS && away <= TOUCH_DOUBLE_TAP_PX;
}
