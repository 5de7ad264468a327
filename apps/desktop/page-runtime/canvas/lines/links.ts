/** Lines that somebody else proposes between the shapes of a canvas, and what is told about the shapes. */
import { bestSites, type DrawnLink } from '#shared/draw/best-sites.ts';
import { type CanvasRect, siteCentre } from '#shared/draw/canvas-geometry.ts';
import type { ConnectorEnd } from '#shared/draw/connector.ts';
import { shapeById } from '#shared/draw/shapes.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { aspectOf, rectOf, shapesOf } from './canvas-places.ts';
import { isConnector, paintConnector } from './connector-box.ts';
import { labelOf } from './shape-boxes.ts';

/** From shape to shape, by their element ids. */
export interface DrawLink {
  from: string;
  to: string;
}

export interface ShapeSummary {
  id: string;
  label: string;
  shape: string;
  x: number;
  y: number;
  w: number;
  h: number;
}

export function connectShapesOf(canvas: Element, idOf: (el: Element) => string): ShapeSummary[] {
  return shapesOf(canvas).map((shape) => {
    const { left, top, width, height } = rectOf(shape, canvas);
    const [x, y, w, h] = [left, top, width, height].map((number) => Math.round(number * 10) / 10 + 0) as [
      number,
      number,
      number,
      number,
    ];
    const label = (labelOf(shape)?.textContent ?? '').trim().slice(0, 80);
    return { id: idOf(shape), label, shape: shape.getAttribute('data-lx-shape') ?? '', x, y, w, h };
  });
}

/**
 * Draws the links in place of all lines and arrow shapes of the canvas, and answers their boxes. When none of them can be
 * drawn, nothing changes.
 */
export function applyLinks(
  canvas: HTMLElement,
  links: readonly DrawLink[],
  before: Node | null,
): HTMLElement[] {
  const children = [...canvas.children];
  const shapeWith = (id: string) => children.find((el) => elementIdOf(el) === id && !isArrow(el));
  const joined = links.flatMap(({ from, to }) => {
    const [a, b] = [shapeWith(from), shapeWith(to)];
    return a && b ? [{ a, b, from, to }] : [];
  });
  if (!joined.length) return [];
  for (const el of children) if (el !== before && (isArrow(el) || isConnector(el))) el.remove();
  const rects = new Map(shapesOf(canvas).map((shape): [Element, CanvasRect] => [shape, rectOf(shape, canvas)]));
  const drawn: DrawnLink[] = [];
  return joined.map(({ a, b, from, to }) => {
    const others = [...rects].flatMap(([shape, rect]) => (shape === a || shape === b ? [] : [rect]));
    const [rectA, rectB] = [a, b].map((shape) => rects.get(shape) ?? rectOf(shape, canvas)) as [
      CanvasRect,
      CanvasRect,
    ];
    const route = bestSites(rectA, rectB, others, drawn, aspectOf(canvas), { from, to });
    drawn.push({ points: route.points, ends: [`${from}:${route.from}`, `${to}:${route.to}`] });
    return insertElbow(
      canvas,
      { at: siteCentre(rectA, route.from), site: route.from, el: from },
      { at: siteCentre(rectB, route.to), site: route.to, el: to },
      before,
    );
  });
}

/** An arrow of level and upright legs. */
export function insertElbow(
  canvas: HTMLElement,
  from: ConnectorEnd,
  to: ConnectorEnd,
  before: Node | null,
): HTMLElement {
  const box = canvas.ownerDocument.createElement('div');
  canvas.insertBefore(box, before);
  paintConnector(box, { kind: 'elbow', from, to, startCap: 'none', endCap: 'fill-arrow' }, canvas);
  return box;
}

/** A shape that is an arrow itself says the same as a link. */
function isArrow(el: Element): boolean {
  return shapeById(el.getAttribute('data-lx-shape') ?? '')?.group === 'arrows';
}
