// Strokes of a pen as smooth lines, fitted into the frame that every signature has.
import { SIGN_H, SIGN_W } from '../documents/signature-line.ts';

export interface PenPoint {
  x: number;
  y: number;
}

/** A small drawing grows no more than this. */
export const MAX_FIT_SCALE = 2;

/** The points of one press as path data: the line bends at them and passes between them. A tap leaves a dot. */
export function strokePath(stroke: readonly PenPoint[]): string {
  const [first, ...others] = stroke;
  if (!first) return '';
  if (!others.length) return `M${written(first)} L${written({ x: first.x + 0.6, y: first.y + 0.6 })}`;
  const bends = others.slice(0, -1).map((point, at) => {
    const next = others[at + 1]!;
    return `Q${written(point)} ${written({ x: (point.x + next.x) / 2, y: (point.y + next.y) / 2 })}`;
  });
  return [`M${written(first)}`, ...bends, `L${written(others.at(-1)!)}`].join(' ');
}

/** The drawing in the signature's frame: from the left margin on, resting on the bottom one. */
export function fitStrokes(drawing: readonly (readonly PenPoint[])[], margin = 8): PenPoint[][] {
  const points = drawing.flat();
  if (!points.length) return drawing.map((stroke) => [...stroke]);
  const reach = (side: 'x' | 'y') =>
    points.reduce(
      ([low, high], point) => [Math.min(low, point[side]), Math.max(high, point[side])],
      [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY],
    ) as [number, number];
  const [[left, right], [top, bottom]] = [reach('x'), reach('y')];
  const scale = Math.min(
    MAX_FIT_SCALE,
    (SIGN_W - 2 * margin) / Math.max(1, right - left),
    (SIGN_H - 2 * margin) / Math.max(1, bottom - top),
  );
  const above = SIGN_H - margin - (bottom - top) * scale;
  return drawing.map((stroke) =>
    stroke.map(({ x, y }) => ({ x: r1(margin + (x - left) * scale), y: r1(above + (y - top) * scale) })),
  );
}

function written({ x, y }: PenPoint): string {
  return `${r1(x)} ${r1(y)}`;
}

function r1(number: number): number {
  return Math.round(number * 10) / 10;
}
