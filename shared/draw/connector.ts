// A line between two points or shapes, with the box that it fills and what is drawn in it.
import type { CanvasPoint, CapKind, LineKind, Site } from '../page/format/drawing-values.ts';
import {
  type CanvasRect,
  DEFAULT_ASPECT,
  horizontalExit,
  siteNormal,
  visualDistance,
} from './canvas-geometry.ts';
import { rounded } from './shape-paths.ts';

export interface ConnectorEnd {
  at: CanvasPoint;
  /** The side that it leaves or reaches; alone it only gives the direction. */
  site?: Site;
  /** The element id of the shape that it follows. */
  el?: string;
}

export interface Connector {
  kind: LineKind;
  from: ConnectorEnd;
  to: ConnectorEnd;
  startCap: CapKind;
  endCap: CapKind;
}

/** The points count in percent of the box. */
export interface ConnectorLayout {
  box: CanvasRect;
  points: CanvasPoint[];
  curve?: { c1: CanvasPoint; c2: CanvasPoint };
}

/**
 * In percent of the canvas. It also keeps intoBox from dividing by zero when a line is exactly
 * level or upright.
 */
export const MIN_BOX_THICKNESS = 0.5;

/** The kinds of line that people choose from. */
export const CONN_KINDS = ['arrow', 'line', 'elbow', 'curve'] as const;
export type ConnKind = (typeof CONN_KINDS)[number];

/** What a line of this kind is. */
export function lineOfKind(kind: ConnKind): Pick<Connector, 'kind' | 'endCap'> {
  // An arrow is no line kind of its own but a straight line with a cap; of the four, only 'line'
  // ends without one.
  return { kind: kind === 'arrow' ? 'line' : kind, endCap: kind === 'line' ? 'none' : 'fill-arrow' };
}

export function layout({ kind, from, to }: Connector, aspect = DEFAULT_ASPECT): ConnectorLayout {
  if (kind === 'curve') {
    const { c1, c2 } = curveControls(from, to, aspect);
    // A Bézier curve stays within the hull of its ends and controls, so a box round these four
    // points holds all of it, though it may be larger than the curve.
    const box = boundsOf([from.at, to.at, c1, c2]);
    return {
      box,
      points: [intoBox(from.at, box), intoBox(to.at, box)],
      curve: { c1: intoBox(c1, box), c2: intoBox(c2, box) },
    };
  }
  const points = kind === 'elbow' ? elbowWaypoints(from, to) : [from.at, to.at];
  const box = boundsOf(points);
  return { box, points: points.map((point) => intoBox(point, box)) };
}

export function intoBox({ x, y }: CanvasPoint, { left, top, width, height }: CanvasRect): CanvasPoint {
  return { x: ((x - left) / width) * 100, y: ((y - top) / height) * 100 };
}

/** Never thinner than a line can be grasped. */
export function boundsOf(points: readonly CanvasPoint[]): CanvasRect {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  const [width, height] = [Math.max(...xs) - left, Math.max(...ys) - top];
  const [w, h] = [Math.max(width, MIN_BOX_THICKNESS), Math.max(height, MIN_BOX_THICKNESS)];
  // The added thickness is split evenly, so the line stays in the middle: a level line at y 30
  // gets top 29.75 and height 0.5, and intoBox puts it at 50.
  return { left: left - (w - width) / 2, top: top - (h - height) / 2, width: w, height: h };
}

export function pathData({ points, curve }: Pick<ConnectorLayout, 'points' | 'curve'>): string {
  const [first, ...others] = points;
  if (!first) return '';
  const written = ({ x, y }: CanvasPoint) => `${rounded(x, 1000)} ${rounded(y, 1000)}`;
  if (curve) {
    return `M ${written(first)} C ${written(curve.c1)} ${written(curve.c2)} ${written(others.at(-1) ?? first)}`;
  }
  return [`M ${written(first)}`, ...others.map((point) => `L ${written(point)}`)].join(' ');
}

/** Legs that run level and upright, leaving and reaching shapes by their sites. */
export function elbowWaypoints(from: ConnectorEnd, to: ConnectorEnd): CanvasPoint[] {
  const [a, b] = [from.at, to.at];
  const [dx, dy] = [b.x - a.x, b.y - a.y];
  // Has to come before the straight case: two shapes at the same height that are both left by 'e'
  // would otherwise be joined by a line through the second one.
  if (from.site && from.site === to.site) return aroundOneSide(a, b, from.site);
  if (Math.abs(dx) < 1e-6 || Math.abs(dy) < 1e-6) return [a, b];
  const startsLevel = horizontalExit(from.site) ?? levelWithout(to.site, dx, dy);
  const endsLevel = horizontalExit(to.site);
  const faces = (site: Site | undefined) =>
    site !== undefined && siteNormal(site).x * dx + siteNormal(site).y * dy > 0;
  // True when the side at the end looks back against the way of travel, so that a last leg can
  // come in from outside. From 20,30 to the 'n' side at 60,70 the product is -40, so it is
  // entered.
  const isEntered = to.site !== undefined && !faces(to.site);
  if (horizontalExit(from.site) === true && endsLevel === false && faces(from.site) && isEntered) {
    return [a, { x: b.x, y: a.y }, b];
  }
  if (horizontalExit(from.site) === false && endsLevel === true && faces(from.site) && isEntered) {
    return [a, { x: a.x, y: b.y }, b];
  }
  // Whatever can't be done with one corner gets two, halfway along: from x 20 to x 60 the route
  // turns at 40.
  if (startsLevel) {
    const x = a.x + dx / 2;
    return [a, { x, y: a.y }, { x, y: b.y }, b];
  }
  const y = a.y + dy / 2;
  return [a, { x: a.x, y }, { x: b.x, y }, b];
}

export function curveControls(
  from: ConnectorEnd,
  to: ConnectorEnd,
  aspect = DEFAULT_ASPECT,
): { c1: CanvasPoint; c2: CanvasPoint } {
  // A third of the distance as it is seen, at least 4. From 20,30 to 60,70 at aspect 2 that is
  // 89.44 / 3 = 29.81; sideways it is divided by the aspect again, so a control leaving by 'e'
  // lies at x 34.91.
  const reach = Math.max(visualDistance(from.at, to.at, aspect) / 3, 4);
  const control = (end: ConnectorEnd, other: ConnectorEnd) => {
    const way = end.site ? siteNormal(end.site) : towards(end.at, other.at, aspect);
    return { x: end.at.x + (way.x * reach) / aspect, y: end.at.y + way.y * reach };
  };
  return { c1: control(from, to), c2: control(to, from) };
}

/** How far a route goes out before it turns. */
const STUB = 3;

/**
 * For a start without a site: it sets off across the direction in which the end is reached, or
 * along the longer way, in plain percent, if the end has no site either.
 */
function levelWithout(endSite: Site | undefined, dx: number, dy: number): boolean {
  const endsLevel = horizontalExit(endSite);
  return endsLevel === undefined ? Math.abs(dx) >= Math.abs(dy) : !endsLevel;
}

/**
 * Goes out past whichever end lies further out, so both shapes are left and reached from outside:
 * 'n' sides at y 30 and 70 are joined at y 27.
 */
function aroundOneSide(a: CanvasPoint, b: CanvasPoint, site: Site): CanvasPoint[] {
  if (horizontalExit(site)) {
    const x = site === 'e' ? Math.max(a.x, b.x) + STUB : Math.min(a.x, b.x) - STUB;
    return [a, { x, y: a.y }, { x, y: b.y }, b];
  }
  const y = site === 's' ? Math.max(a.y, b.y) + STUB : Math.min(a.y, b.y) - STUB;
  return [a, { x: a.x, y }, { x: b.x, y }, b];
}

/**
 * One of the four directions, along the longer way as it is seen. Equal points give the right, so
 * the result is never zero.
 */
function towards(from: CanvasPoint, to: CanvasPoint, aspect: number): CanvasPoint {
  const [dx, dy] = [(to.x - from.x) * aspect, to.y - from.y];
  return Math.abs(dx) >= Math.abs(dy) ? { x: dx < 0 ? -1 : 1, y: 0 } : { x: 0, y: dy < 0 ? -1 : 1 };
}
