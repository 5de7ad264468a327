// Which sides of two shapes a link joins, so that it takes a short way and crosses nothing.
import { type CanvasPoint, SITES, type Site } from '../page/format/drawing-values.ts';
import { type CanvasRect, DEFAULT_ASPECT, siteCentre, visualDistance } from './canvas-geometry.ts';
import { elbowWaypoints } from './connector.ts';

export interface DrawnLink {
  points: CanvasPoint[];
  /** Both ends as "ELEMENT ID:SITE". */
  ends: [string, string];
}

export interface LinkRoute {
  from: Site;
  to: Site;
  points: CanvasPoint[];
}

/** The sides that naturally face each other. */
export function facingSites(a: CanvasRect, b: CanvasRect, aspect = DEFAULT_ASPECT): { from: Site; to: Site } {
  const dx = (b.left + b.width / 2 - a.left - a.width / 2) * aspect;
  const dy = b.top + b.height / 2 - a.top - a.height / 2;
  const overlap = (start: 'left' | 'top', size: 'width' | 'height') =>
    Math.min(a[start] + a[size], b[start] + b[size]) - Math.max(a[start], b[start]);
  if (overlap('top', 'height') > 0) return dx >= 0 ? { from: 'e', to: 'w' } : { from: 'w', to: 'e' };
  if (overlap('left', 'width') > 0) return dy >= 0 ? { from: 's', to: 'n' } : { from: 'n', to: 's' };
  return { from: dx >= 0 ? 'e' : 'w', to: dy >= 0 ? 'n' : 's' };
}

/** The cheapest of all routes; `drawn` holds the links that have been drawn before it. */
export function bestSites(
  a: CanvasRect,
  b: CanvasRect,
  others: readonly CanvasRect[],
  drawn: readonly DrawnLink[],
  aspect: number,
  ids: { from?: string; to?: string } = {},
): LinkRoute {
  const facing = facingSites(a, b, aspect);
  const taken = new Set(drawn.flatMap(({ ends }) => ends));
  const drawnLegs = drawn.flatMap(({ points }) => legsOf(points));
  /** Of the end at a shape: whether it is on the side that faces the other one, and free. */
  const endCost = (id: string | undefined, site: Site, natural: Site): number =>
    (site === natural ? 0 : UNNATURAL) + (id && taken.has(`${id}:${site}`) ? SHARED_END : 0);
  let best: (LinkRoute & { cost: number }) | null = null;
  for (const from of SITES) {
    for (const to of SITES) {
      const points = elbowWaypoints(
        { at: siteCentre(a, from), site: from },
        { at: siteCentre(b, to), site: to },
      );
      const legs = legsOf(points);
      const length = legs.reduce((sum, [p, q]) => sum + visualDistance(p, q, aspect), 0);
      const cost =
        length +
        legs.length * BEND +
        endCost(ids.from, from, facing.from) +
        endCost(ids.to, to, facing.to) +
        legs.reduce((sum, leg) => sum + costInTheWay(leg, [a, b], others, drawnLegs), 0);
      if (!best || cost < best.cost) best = { from, to, points, cost };
    }
  }
  const { from, to, points } = best!;
  return { from, to, points };
}

/** Of what one leg of a route meets: its own two shapes, the others, and the links that are there. */
function costInTheWay(
  leg: Leg,
  ends: readonly CanvasRect[],
  others: readonly CanvasRect[],
  drawn: readonly Leg[],
): number {
  const crossed = [...ends, ...others].filter((rect) => crosses(...leg, rect)).length;
  const hugged = others.filter((rect) => hugs(...leg, rect)).length;
  const covered = drawn.filter((other) => runsAlong(...leg, ...other)).length;
  return crossed * THROUGH_A_SHAPE + hugged * ALONG_AN_EDGE + covered * ALONG_A_LINK;
}

function legsOf(points: readonly CanvasPoint[]): Leg[] {
  return points.slice(1).map((point, at) => [points[at]!, point]);
}

/** Whether the line from p to q passes through the inside of a shape. */
export function crosses(p: CanvasPoint, q: CanvasPoint, rect: CanvasRect): boolean {
  const { left, top, width, height } = rect;
  if (width <= 2 * SKIN || height <= 2 * SKIN) return false;
  const through = (
    at: number,
    from: number,
    to: number,
    low: number,
    high: number,
    start: number,
    end: number,
  ) =>
    low + SKIN < at && at < high - SKIN && Math.max(from, to) > start + SKIN && Math.min(from, to) < end - SKIN;
  if (isLevel(p, q)) return through(p.y, p.x, q.x, top, top + height, left, left + width);
  return isUpright(p, q) && through(p.x, p.y, q.y, left, left + width, top, top + height);
}

/** Whether two lines lie on each other for a stretch. */
export function runsAlong(p: CanvasPoint, q: CanvasPoint, u: CanvasPoint, v: CanvasPoint): boolean {
  if (isLevel(p, q) && isLevel(u, v)) return Math.abs(p.y - u.y) < NEAR && shared(p.x, q.x, u.x, v.x) > NEAR;
  if (isUpright(p, q) && isUpright(u, v))
    return Math.abs(p.x - u.x) < NEAR && shared(p.y, q.y, u.y, v.y) > NEAR;
  return false;
}

/** Whether a line runs along an edge of a shape. */
export function hugs(p: CanvasPoint, q: CanvasPoint, { left, top, width, height }: CanvasRect): boolean {
  const [right, bottom] = [left + width, top + height];
  const isNear = (at: number, ...edges: number[]) => edges.some((edge) => Math.abs(at - edge) <= NEAR);
  if (isLevel(p, q)) return isNear(p.y, top, bottom) && shared(p.x, q.x, left, right) > NEAR;
  return isUpright(p, q) && isNear(p.x, left, right) && shared(p.y, q.y, top, bottom) > NEAR;
}

type Leg = [CanvasPoint, CanvasPoint];

/** How much a shape is smaller than it looks, and what counts as beside. */
const SKIN = 0.6;
const NEAR = 0.4;

const BEND = 6;
const UNNATURAL = 10;
const SHARED_END = 14;
const ALONG_AN_EDGE = 60;
const ALONG_A_LINK = 80;
const THROUGH_A_SHAPE = 400;

function isLevel(p: CanvasPoint, q: CanvasPoint): boolean {
  return Math.abs(p.y - q.y) < 1e-6;
}

function isUpright(p: CanvasPoint, q: CanvasPoint): boolean {
  return Math.abs(p.x - q.x) < 1e-6;
}

function shared(a: number, b: number, c: number, d: number): number {
  return Math.min(Math.max(a, b), Math.max(c, d)) - Math.max(Math.min(a, b), Math.min(c, d));
}
