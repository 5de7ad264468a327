// Where the menu of a place in a sentence opens: under it, or above it where the window ends soon.

const WIDTH = 320;
const EDGE = 12;
const GAP = 6;
const LEAST_BELOW = 150;

export type SlotPlace = { left: number; top: number } | { left: number; bottom: number };

export function placeFor({ left: start, right, top, bottom }: DOMRect): SlotPlace {
  const wanted = isRightToLeft() ? right - WIDTH : start;
  const left = Math.max(EDGE, Math.min(wanted, innerWidth - WIDTH - EDGE));
  const isRoomBelow = innerHeight - bottom > LEAST_BELOW;
  return isRoomBelow ? { left, top: bottom + GAP } : { left, bottom: innerHeight - top + GAP };
}

function isRightToLeft(): boolean {
  return document.documentElement.dir === 'rtl' || getComputedStyle(document.body).direction === 'rtl';
}
