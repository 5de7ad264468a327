// Where the zoom pill floats: in the lower right corner of the page's canvas, beside or above whatever floats there
// already. Where people read from right to left, everything here is mirrored.
import { overlap, type Rect } from './stage-reserve.ts';

export const PILL_W = 132;
export const PILL_H = 36;
/** The least distance to the edges of the canvas and of the window. */
export const INSET = 16;

/** Distances from the window's right and lower edges. */
export interface PillPlace {
  right: number;
  bottom: number;
}

/** Beside another control it keeps this much apart. */
const APART = 10;
/** Controls whose centres are this near stand in one line. */
const IN_LINE = 28;
const MOST_TRIES = 4;

/** Null when the canvas has no room for a pill. */
export function placeFloatingPill(
  canvas: Rect,
  floaters: readonly Rect[],
  viewWidth: number,
  viewHeight: number,
): PillPlace | null {
  if (canvas.width < PILL_W + 2 * INSET) return null;
  const rectAt = ({ right, bottom }: PillPlace): Rect => ({
    left: viewWidth - right - PILL_W,
    top: viewHeight - bottom - PILL_H,
    right: viewWidth - right,
    bottom: viewHeight - bottom,
    width: PILL_W,
    height: PILL_H,
  });
  const hitAt = (place: PillPlace) => floaters.filter((floater) => overlap(rectAt(place), floater));
  const isFree = (place: PillPlace) => hitAt(place).length === 0;
  const inLineWith = (floater: Rect) =>
    Math.max(INSET, Math.round(viewHeight - centreOf(floater) - PILL_H / 2));

  const home: PillPlace = {
    right: Math.max(INSET, viewWidth - canvas.right + INSET),
    bottom: Math.max(INSET, viewHeight - canvas.bottom + INSET),
  };
  const blocking = hitAt(home);
  if (!blocking.length) {
    const centre = viewHeight - home.bottom - PILL_H / 2;
    const neighbour = floaters.find((floater) => Math.abs(centreOf(floater) - centre) <= IN_LINE);
    const aligned = neighbour && { right: home.right, bottom: inLineWith(neighbour) };
    return aligned && isFree(aligned) ? aligned : home;
  }

  const first = blocking.reduce((a, b) => (b.left < a.left ? b : a));
  const beside = { right: viewWidth - first.left + APART, bottom: inLineWith(first) };
  if (rectAt(beside).left >= canvas.left + INSET && isFree(beside)) return beside;

  let { bottom } = home;
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const hit = hitAt({ right: home.right, bottom });
    if (!hit.length) break;
    bottom = viewHeight - Math.min(...hit.map((floater) => floater.top)) + APART;
  }
  return { right: home.right, bottom };
}

/** A box as it would stand in a window that is read the other way. */
export function mirrored({ left, right, top, bottom, width, height }: Rect, viewWidth: number): Rect {
  return { left: viewWidth - right, right: viewWidth - left, top, bottom, width, height };
}

function centreOf(rect: Rect): number {
  return rect.top + rect.height / 2;
}
