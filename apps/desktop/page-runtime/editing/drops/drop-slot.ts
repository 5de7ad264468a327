/** Between which boxes something is dropped: at the nearest one, on the side where the pointer is. */

export interface DropBox {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export interface DropSlot {
  /** Of the nearest box. */
  index: number;
  insertBefore: boolean;
  /** "x" among boxes in a row, "y" among boxes below each other. */
  axis: 'x' | 'y';
}

/** Null when there are no boxes. */
export function dropSlot(x: number, y: number, boxes: readonly DropBox[]): DropSlot | null {
  let index = -1;
  for (const [i, box] of boxes.entries()) {
    const best = boxes[index];
    const nearer = best ? distanceTo(best, x, y) - distanceTo(box, x, y) : Number.POSITIVE_INFINITY;
    const isLevel =
      best && Math.abs(nearer) <= SAME_PX && centreDistance(box, x, y) < centreDistance(best, x, y);
    if (nearer > SAME_PX || isLevel) index = i;
  }
  const box = boxes[index];
  if (!box) return null;
  const sharesRow = boxes.some((other, i) => i !== index && other.top < box.bottom && other.bottom > box.top);
  const insertBefore = sharesRow ? x < (box.left + box.right) / 2 : y < (box.top + box.bottom) / 2;
  return { index, insertBefore, axis: sharesRow ? 'x' : 'y' };
}

const SAME_PX = 0.5;

function distanceTo({ left, right, top, bottom }: DropBox, x: number, y: number): number {
  return Math.hypot(Math.max(left - x, x - right, 0), Math.max(top - y, y - bottom, 0));
}

function centreDistance({ left, right, top, bottom }: DropBox, x: number, y: number): number {
  return Math.hypot((left + right) / 2 - x, (top + bottom) / 2 - y);
}
