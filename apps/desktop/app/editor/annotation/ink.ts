// What is drawn over a page: strokes in the coordinates of the page's content. Every change answers a new ink.

export type InkTool = 'pen' | 'highlighter';
export type AnnotationTool = InkTool | 'eraser' | 'laser';

export interface InkPoint {
  x: number;
  y: number;
  /** Pressure from 0 to 1; 0.5 for everything but a pen. */
  p: number;
}

export interface InkBox {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export interface InkStroke {
  id: string;
  tool: InkTool;
  color: string;
  width: number;
  points: readonly InkPoint[];
  /** Holds the whole stroke. */
  bbox: InkBox;
}

/** Finished strokes, the oldest first. */
export type Ink = readonly InkStroke[];

/** A hand doesn't lie still: nearer points would only make the line tremble. */
const LEAST_STEP = 0.75;

export function makeStroke(
  id: string,
  tool: InkTool,
  color: string,
  width: number,
  points: readonly InkPoint[],
): InkStroke {
  return { id, tool, color, width, points, bbox: strokeBBox(points, width) };
}

export function addStroke(ink: Ink, stroke: InkStroke): Ink {
  return [...ink, stroke];
}

/** The ink without every stroke that lies within the radius. */
export function eraseAt(ink: Ink, x: number, y: number, radius: number): Ink {
  return ink.filter((stroke) => !strokeHit(stroke, x, y, radius));
}

/** The same list when the point is too near to the last one. */
export function appendPoint(points: readonly InkPoint[], point: InkPoint): readonly InkPoint[] {
  const last = points.at(-1);
  return last && Math.hypot(point.x - last.x, point.y - last.y) < LEAST_STEP ? points : [...points, point];
}

export function strokeBBox(points: readonly InkPoint[], width: number): InkBox {
  if (!points.length) return { x0: 0, y0: 0, x1: 0, y1: 0 };
  const box = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity };
  for (const { x, y } of points) {
    box.x0 = Math.min(box.x0, x - width);
    box.y0 = Math.min(box.y0, y - width);
    box.x1 = Math.max(box.x1, x + width);
    box.y1 = Math.max(box.y1, y + width);
  }
  return box;
}

export function strokeHit(stroke: InkStroke, x: number, y: number, radius: number): boolean {
  const { points, bbox, width } = stroke;
  const reach = radius + width / 2;
  if (x < bbox.x0 - reach || x > bbox.x1 + reach || y < bbox.y0 - reach || y > bbox.y1 + reach) return false;
  if (points.length === 1) return Math.hypot(x - points[0]!.x, y - points[0]!.y) <= reach;
  return points.some((to, index) => {
    const from = points[index - 1];
    return from !== undefined && pointSegmentDistance(x, y, from.x, from.y, to.x, to.y) <= reach;
  });
}

/** The distance of P to the nearest point between A and B. */
export function pointSegmentDistance(
  px: number,
  py: number,
  ax: number,
  ay: number,
  bx: number,
  by: number,
): number {
  const [dx, dy] = [bx - ax, by - ay];
  const length = dx * dx + dy * dy;
  const along = length ? Math.min(1, Math.max(0, ((px - ax) * dx + (py - ay) * dy) / length)) : 0;
  return Math.hypot(px - ax - along * dx, py - ay - along * dy);
}
