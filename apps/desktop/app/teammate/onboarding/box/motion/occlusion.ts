// How much of each card can be seen past the card before it. A browser would draw the rest all the same.
import { RAD } from './curves.ts';
import {
  type CardPose,
  type ClipCard,
  type ClipView,
  type Point,
  planeOf,
  pointOn,
  seenOn,
  side,
} from './projection.ts';

/** Rows are rounded up to whole steps, so that a clip seldom changes. */
const STEP = 16;
const SAME_LEAN = 0.5;
const HALVINGS = 14;
const TOLERANCE = 0.25;

/** For each pose, the front card first: how many rows of the card, from its top, can be seen. */
export function visibleRows(view: ClipView, card: ClipCard, poses: readonly CardPose[], step = STEP): number[] {
  const rows = poses.map(() => card.h);
  const distances = poses.map((pose) => planeFromEye(view, card, pose));
  for (const [i, pose] of poses.entries()) {
    if (!pose.clippable) continue;
    for (let j = i - 1; j >= 0; j--) {
      const before = poses[j]!;
      if (!before.opaque || Math.abs(before.lean - pose.lean) > SAME_LEAN) continue;
      const row = hiddenFrom(view, card, pose, before, distances[i]!, distances[j]!);
      if (row !== null) rows[i] = Math.min(card.h, Math.ceil(row / step) * step);
      break;
    }
  }
  return rows;
}

/** The first row of card i below which card j hides all of it; null where it doesn't. */
export function hiddenFrom(
  view: ClipView,
  card: ClipCard,
  i: CardPose,
  j: CardPose,
  di: number,
  dj: number,
): number | null {
  const { w, h, faceTop, radius } = card;
  if (di * dj <= 0 || Math.abs(dj) >= Math.abs(di)) return null;
  // So close that they may cross.
  if (Math.abs(di) - Math.abs(dj) <= h * Math.abs(i.lean - j.lean) * RAD + 1) return null;
  const [behind, before] = [planeOf(view, card, i), planeOf(view, card, j)];
  const [tl, tr] = [seenOn(view, before, 0, faceTop), seenOn(view, before, w, faceTop)];
  const [br, bl] = [seenOn(view, before, w, h), seenOn(view, before, 0, h)];
  const below = Math.sign(side(tl, tr, bl));
  const isBelow = (x: number, y: number): boolean =>
    Math.sign(side(tl, tr, seenOn(view, behind, x, y))) === below;
  const left = firstRowBelow(h, (y) => isBelow(0, y));
  const right = firstRowBelow(h, (y) => isBelow(w, y));
  if (left === null || right === null) return null;
  const row = Math.max(left, right) + radius + 2;
  if (row >= h) return null;
  const face = [tl, tr, br, bl];
  const isInside = (x: number, y: number): boolean => inQuad(face, seenOn(view, behind, x, y), TOLERANCE);
  return isInside(0, row) && isInside(w, row) && isInside(w, h) && isInside(0, h) ? row : null;
}

function firstRowBelow(h: number, isBelow: (y: number) => boolean): number | null {
  if (!isBelow(h)) return null;
  if (isBelow(0)) return 0;
  let [above, below] = [0, h];
  for (let halving = 0; halving < HALVINGS; halving++) {
    const middle = (above + below) / 2;
    if (isBelow(middle)) below = middle;
    else above = middle;
  }
  return below;
}

/** The distance of the eye from the card's plane, with a sign for its side. */
export function planeFromEye(view: ClipView, card: ClipCard, pose: CardPose): number {
  const plane = planeOf(view, card, pose);
  const o = pointOn(plane, card.w / 2, card.h);
  const a = pointOn(plane, card.w, card.h);
  const b = pointOn(plane, card.w / 2, 0);
  const [e1x, e1y, e1z] = [a.x - o.x, a.y - o.y, a.z - o.z];
  const [e2x, e2y, e2z] = [b.x - o.x, b.y - o.y, b.z - o.z];
  const nx = e1y * e2z - e1z * e2y;
  const ny = e1z * e2x - e1x * e2z;
  const nz = e1x * e2y - e1y * e2x;
  const eye = { x: view.vw / 2 - o.x, y: view.vh / 2 - o.y, z: view.persp - o.z };
  return (eye.x * nx + eye.y * ny + eye.z * nz) / (Math.hypot(nx, ny, nz) || 1);
}

/** Whether the point lies in the quadrilateral, whose corners turn one way; its edges are as wide as the tolerance. */
export function inQuad(quad: readonly Point[], point: Point, tolerance: number): boolean {
  let inner = 0;
  let a = quad.at(-1)!;
  for (const b of quad) {
    const distance = side(a, b, point) / (Math.hypot(b.x - a.x, b.y - a.y) || 1);
    a = b;
    if (Math.abs(distance) <= tolerance) continue;
    inner ||= Math.sign(distance);
    if (Math.sign(distance) !== inner) return false;
  }
  return true;
}
