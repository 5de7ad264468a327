// How people go from card to card.

/** Between the end of a scene and the next card, which comes by itself until somebody turns one. */
export const INTRO_AUTOPLAY_GAP_MS = 2600;
const SWIPE_PX = 48;

export function clampCard(at: number, count: number): number {
  return Math.min(Math.max(at, 0), Math.max(0, count - 1));
}

/** 1 goes on, -1 goes back, 0 was no swipe. */
export function swipeDirection(dx: number, dy: number, rtl: boolean): -1 | 0 | 1 {
  if (Math.abs(dx) < SWIPE_PX || Math.abs(dx) < 2 * Math.abs(dy)) return 0;
  return dx < 0 !== rtl ? 1 : -1;
}
