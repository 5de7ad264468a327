/** The shape that may come next in a drawing: where there is room for it, and how it is joined to the one before. */
import { bestSites } from '#shared/draw/best-sites.ts';
import { type CanvasRect, siteCentre } from '#shared/draw/canvas-geometry.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { aspectOf, rectOf, shapesOf } from './canvas-places.ts';
import { insertElbow } from './links.ts';
import { buildDrawShape, labelOf } from './shape-boxes.ts';

export interface NextShape {
  label: string;
  /** The shape's id. */
  shape: string;
}

export const GHOST_KIND = 'draw-ghost';

/** The first free place to the right, below, to the left or above. */
export function placeNext(canvas: Element, picked: Element): CanvasRect | null {
  // A canvas under 8 pixels either way gives no place, which also keeps the division below from a
  // size of zero.
  const { width, height } = canvas.getBoundingClientRect();
  if (width < 8 || height < 8) return null;
  // The gap is equal in pixels and so differs in percent: on 960 by 540 it is 5 across and about
  // 8.9 down.
  const [gapX, gapY] = [(GAP_PX / width) * 100, (GAP_PX / height) * 100];
  const own = rectOf(picked, canvas);
  const others = shapesOf(canvas)
    .filter((shape) => shape !== picked)
    .map((shape) => rectOf(shape, canvas));
  // The order is the preference, as the first place that is free wins. Each has the size of the
  // picked shape.
  const places: CanvasRect[] = [
    { ...own, left: own.left + own.width + gapX },
    { ...own, top: own.top + own.height + gapY },
    { ...own, left: own.left - own.width - gapX },
    { ...own, top: own.top - own.height - gapY },
  ];
  return places.find((place) => isOnCanvas(place) && !others.some((other) => isNear(place, other))) ?? null;
}

/** Null when there is no such shape and no other in its place. */
export function acceptNext(
  canvas: HTMLElement,
  picked: Element,
  place: CanvasRect,
  next: NextShape,
  idOf: (el: Element) => string,
  before: Node | null,
): { shape: HTMLElement; connector: HTMLElement } | null {
  for (const ghost of canvas.querySelectorAll(`[${OVERLAY_ATTR}="${GHOST_KIND}"]`)) ghost.remove();
  const shape = buildDrawShape(canvas, next.shape, place) ?? buildDrawShape(canvas, 'round-rectangle', place);
  if (!shape) return null;
  // insertBefore throws for a node that is not a child of the canvas; null puts the shape at the
  // end instead.
  const at = before?.parentNode === canvas ? before : null;
  labelOf(shape)!.textContent = next.label;
  // Measured before the new shape is inserted, or it would stand in the way of its own line.
  const others = shapesOf(canvas)
    .filter((other) => other !== picked)
    .map((other) => rectOf(other, canvas));
  canvas.insertBefore(shape, at);
  const own = rectOf(picked, canvas);
  const route = bestSites(own, place, others, [], aspectOf(canvas));
  const connector = insertElbow(
    canvas,
    { at: siteCentre(own, route.from), site: route.from, el: idOf(picked) },
    { at: siteCentre(place, route.to), site: route.to, el: idOf(shape) },
    at,
  );
  return { shape, connector };
}

const GAP_PX = 48;

/**
 * Keeps a margin of one percent: a shape 20 wide may start anywhere from 1 to 79.
 */
function isOnCanvas({ left, top, width, height }: CanvasRect): boolean {
  return left >= 1 && top >= 1 && left + width <= 99 && top + height <= 99;
}

/**
 * Both boxes must overlap in width and in height, with one percent added around the place. A place
 * that ends at 30 is clear of a shape that starts at 31, but near one that starts at 30.5 if their
 * heights meet too.
 */
function isNear(place: CanvasRect, other: CanvasRect): boolean {
  return (
    place.left - 1 < other.left + other.width &&
    place.left + place.width + 1 > other.left &&
    place.top - 1 < other.top + other.height &&
    place.top + place.height + 1 > other.top
  );
}
