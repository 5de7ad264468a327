/** How far rectangles must move to stand in line or at equal distances, and what a mirrored scale is. */
import type { AlignMode, ObjectAxis } from '#shared/frame/canvas-commands.ts';

export interface Rectangle {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface Delta {
  dx: number;
  dy: number;
}

/** Several rectangles are lined up with each other, a single one with the slide. */
export function alignDeltas(rects: readonly Rectangle[], mode: AlignMode, slide: Rectangle): Delta[] {
  const frame = rects.length === 1 ? slide : union(rects);
  return rects.map(({ x, y, w, h }) => {
    switch (mode) {
      case 'left':
        return { dx: frame.x - x, dy: 0 };
      case 'center':
        return { dx: frame.x + (frame.w - w) / 2 - x, dy: 0 };
      case 'right':
        return { dx: frame.x + frame.w - w - x, dy: 0 };
      case 'top':
        return { dx: 0, dy: frame.y - y };
      case 'middle':
        return { dx: 0, dy: frame.y + (frame.h - h) / 2 - y };
      case 'bottom':
        return { dx: 0, dy: frame.y + frame.h - h - y };
      default:
        return { dx: 0, dy: 0 };
    }
  });
}

/** The first and the last stay; between them all gaps become the same, also when the rectangles overlap. */
export function distributeDeltas(rects: readonly Rectangle[], axis: ObjectAxis): Delta[] {
  const deltas = rects.map(() => ({ dx: 0, dy: 0 }));
  if (rects.length < 3) return deltas;
  const spans = rects
    .map(({ x, y, w, h }, index) =>
      axis === 'h' ? { index, start: x, size: w } : { index, start: y, size: h },
    )
    .sort((a, b) => a.start - b.start);
  const [first, last] = [spans[0]!, spans.at(-1)!];
  const taken = spans.reduce((sum, { size }) => sum + size, 0);
  const gap = (last.start + last.size - first.start - taken) / (spans.length - 1);
  let next = first.start + first.size + gap;
  for (const { index, start, size } of spans.slice(1, -1)) {
    deltas[index]![axis === 'h' ? 'dx' : 'dy'] = next - start;
    next += size + gap;
  }
  return deltas;
}

/** The mirrored value of the `scale` property; the empty text when nothing is left of it. */
export function flipScale(scale: string, axis: ObjectAxis): string {
  const [first = Number.NaN, second] = scale.trim() ? scale.trim().split(/\s+/).map(Number) : [];
  let across = Number.isFinite(first) ? first : 1;
  let down = second === undefined ? across : Number.isFinite(second) ? second : 1;
  if (axis === 'h') across = -across;
  else down = -down;
  return across === 1 && down === 1 ? '' : `${across} ${down}`;
}

export function union(rects: readonly Rectangle[]): Rectangle {
  const x = Math.min(...rects.map((rect) => rect.x));
  const y = Math.min(...rects.map((rect) => rect.y));
  return {
    x,
    y,
    w: Math.max(...rects.map((rect) => rect.x + rect.w)) - x,
    h: Math.max(...rects.map((rect) => rect.y + rect.h)) - y,
  };
}
