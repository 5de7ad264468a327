// The shapes with which a person marks a spot, in fractions of the picture, and how they grow under the pointer.
import type { PictureSize } from '#shared/service/image-routes.ts';
import { within } from './crop.ts';

/** The brush's radius, as a fraction of the picture's longer side. */
export const BRUSH_MIN = 0.008;
export const BRUSH_MAX = 0.12;
export const BRUSH_DEFAULT = 0.035;

export type Point = [x: number, y: number];

/** `erase`: it takes away what the shapes before it have marked. */
export type SpotShape = { erase: boolean } & (
  | { kind: 'stroke'; points: Point[]; radius: number }
  | { kind: 'ellipse'; cx: number; cy: number; rx: number; ry: number; start?: Point }
  | { kind: 'lasso'; points: Point[] }
);

export interface SpotPen {
  tool: 'brush' | 'ellipse' | 'lasso';
  radius: number;
  erase: boolean;
}

export function hasArea(shape: SpotShape): boolean {
  if (shape.kind === 'ellipse') return shape.rx > 0.002 && shape.ry > 0.002;
  return shape.kind === 'stroke' ? shape.points.length > 0 && shape.radius > 0 : shape.points.length >= 3;
}

export function isMarking(shape: SpotShape): boolean {
  return !shape.erase && hasArea(shape);
}

export function beginShape({ tool, radius, erase }: SpotPen, at: Point): SpotShape {
  if (tool === 'ellipse') return { kind: 'ellipse', ...ellipseFromDrag(at, at), start: at, erase };
  return tool === 'brush'
    ? { kind: 'stroke', points: [at], radius, erase }
    : { kind: 'lasso', points: [at], erase };
}

/** The same shape when the pointer has not gone far enough to change it. */
export function growShape(shape: SpotShape, to: Point, box: PictureSize): SpotShape {
  if (shape.kind === 'ellipse') return { ...shape, ...ellipseFromDrag(shape.start ?? to, to) };
  const points = addPoint(shape.points, to, box);
  return points === shape.points ? shape : { ...shape, points };
}

/** Where a pointer is, in fractions of a box and never outside it. */
export function toUnit(
  { clientX, clientY }: { clientX: number; clientY: number },
  { left, top, width, height }: { left: number; top: number } & PictureSize,
): Point {
  return [
    within((clientX - left) / Math.max(1, width), 0, 1),
    within((clientY - top) / Math.max(1, height), 0, 1),
  ];
}

export function brushPx(radius: number, { width, height }: PictureSize): number {
  return radius * Math.max(width, height);
}

const POINT_SPACING_PX = 2.5;

function addPoint(points: Point[], [x, y]: Point, { width, height }: PictureSize): Point[] {
  const last = points.at(-1);
  const isNear = last && Math.hypot((x - last[0]) * width, (y - last[1]) * height) < POINT_SPACING_PX;
  return isNear ? points : [...points, [x, y]];
}

function ellipseFromDrag([x0, y0]: Point, [x1, y1]: Point) {
  return { cx: (x0 + x1) / 2, cy: (y0 + y1) / 2, rx: Math.abs(x1 - x0) / 2, ry: Math.abs(y1 - y0) / 2 };
}
