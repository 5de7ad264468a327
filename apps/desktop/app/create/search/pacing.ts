// When the sheets of the reel change, and how quickly. They begin one after the other, briskly, and grow calmer.

/** For each sheet, the time of its first change. */
export const REEL_START_MS = [700, 1000, 1300];
/** Nobody waits longer for a design that doesn't draw. */
export const REEL_LAND_DRAW_CAP_MS = 2200;
export const REEL_LAND_STAGGER_MS = 180;
export const REEL_LAND_MS = 460;

/** Pages are laid out in a window of this size, and then made smaller. */
export const PREVIEW_W = 960;
export const DECK_H = 540;
export const PAGE_MIN_H = 560;

const FIRST_MS = 900;
const LAST_MS = 1700;
const CALM_AFTER_MS = 6000;
/** So that the sheets don't change in step. */
const APART_MS = 110;

export function reelInterval(sinceMs: number, sheet: number): number {
  const way = Math.min(1, Math.max(0, sinceMs) / CALM_AFTER_MS);
  return Math.round(FIRST_MS + (LAST_MS - FIRST_MS) * way + APART_MS * sheet);
}

export function reelDuration(intervalMs: number): number {
  return Math.min(420, Math.round(intervalMs * 0.4));
}

/** How many faces of a sheet are prepared by now: one more than have been tried, so that they come one by one. */
export function reelMountCount(tried: number, faces: number): number {
  return Math.min(faces, tried + 1);
}
