// Tells from the boxes of a container's children how a page arranges them: below each other, side by side, or in a grid.
// A band is what stands beside each other: indices into the list of boxes, from left to right.
import type { Box } from './box.ts';

export type Band = number[];

export type Arrangement =
  | { kind: 'stack'; order: number[] }
  | { kind: 'row'; order: Band }
  | { kind: 'grid'; rows: Band[] }
  | { kind: 'overlap' };

/** So many pixels may boxes overlap and still stand apart. */
export const SEPARATION_TOLERANCE_PX = 2;

export function classifyArrangement(boxes: readonly Box[], tolerance = SEPARATION_TOLERANCE_PX): Arrangement {
  const bands = bandsOf(boxes, tolerance);
  if (bands.every((band) => band.length === 1)) return { kind: 'stack', order: bands.flat() };
  if (!bands.every((band) => separatedHorizontally(boxes, band, tolerance))) return { kind: 'overlap' };
  return bands.length === 1 ? { kind: 'row', order: bands[0]! } : { kind: 'grid', rows: bands };
}

/** From top to bottom. */
export function bandsOf(boxes: readonly Box[], tolerance = SEPARATION_TOLERANCE_PX): Band[] {
  const order = boxes
    .map((_, index) => index)
    .sort((a, b) => boxes[a]!.y - boxes[b]!.y || boxes[a]!.x - boxes[b]!.x);
  const bands: Band[] = [];
  let bottom = Number.NEGATIVE_INFINITY;
  for (const index of order) {
    const box = boxes[index]!;
    if (bands.length && box.y < bottom - tolerance) {
      bands.at(-1)!.push(index);
      bottom = Math.max(bottom, rectBottom(box));
    } else {
      bands.push([index]);
      bottom = rectBottom(box);
    }
  }
  return bands.map((band) => band.sort((a, b) => boxes[a]!.x - boxes[b]!.x));
}

export function separatedHorizontally(
  boxes: readonly Box[],
  band: Band,
  tolerance = SEPARATION_TOLERANCE_PX,
): boolean {
  return band.every((one, at) =>
    band.slice(at + 1).every((other) => !overlapsHorizontally(boxes[one]!, boxes[other]!, tolerance)),
  );
}

/** Whether the two share some of the page's width, by more than the tolerance. */
export function overlapsHorizontally(a: Box, b: Box, tolerance = 0): boolean {
  return a.x < rectRight(b) - tolerance && b.x < rectRight(a) - tolerance;
}

/** The same for its height. */
export function overlapsVertically(a: Box, b: Box, tolerance = 0): boolean {
  return a.y < rectBottom(b) - tolerance && b.y < rectBottom(a) - tolerance;
}

export function rectRight({ x, w }: Box): number {
  return x + w;
}

export function rectBottom({ y, h }: Box): number {
  return y + h;
}
