// Places on a canvas, in percent of its width and height. Lengths and angles are measured as they are seen: one unit is a
// hundredth of the canvas's height in both directions.
import type { CanvasPoint, Site } from '../page/format/drawing-values.ts';
import { SITES } from '../page/format/drawing-values.ts';

export interface CanvasRect {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Width by height, where nobody knows better. */
export const DEFAULT_ASPECT = 16 / 9;

export function visualDistance(a: CanvasPoint, b: CanvasPoint, aspect: number): number {
  return Math.hypot((a.x - b.x) * aspect, a.y - b.y);
}

export function siteCentre({ left, top, width, height }: CanvasRect, site: Site | undefined): CanvasPoint {
  if (site === 'n') return { x: left + width / 2, y: top };
  if (site === 's') return { x: left + width / 2, y: top + height };
  return { x: site === 'w' ? left : left + width, y: top + height / 2 };
}

/** Points out of the shape. */
export function siteNormal(site: Site): CanvasPoint {
  return NORMALS[site];
}

/** Whether a line leaves the site to the left or the right; undefined for an end without a site. */
export function horizontalExit(site: Site | undefined): boolean | undefined {
  return site && (site === 'e' || site === 'w');
}

export function sitesOf(rect: CanvasRect): { site: Site; at: CanvasPoint }[] {
  return SITES.map((site) => ({ site, at: siteCentre(rect, site) }));
}

export function nearestSite(
  rect: CanvasRect,
  point: CanvasPoint,
  aspect = DEFAULT_ASPECT,
): { site: Site; at: CanvasPoint; distance: number } {
  return sitesOf(rect)
    .map((found) => ({ ...found, distance: visualDistance(found.at, point, aspect) }))
    .reduce((best, next) => (next.distance < best.distance ? next : best));
}

const NORMALS: Record<Site, CanvasPoint> = {
  n: { x: 0, y: -1 },
  e: { x: 1, y: 0 },
  s: { x: 0, y: 1 },
  w: { x: -1, y: 0 },
};
