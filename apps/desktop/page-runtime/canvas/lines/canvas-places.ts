/** Where things stand on a slide or in a drawing, in percent of it, as they are seen. */
import { type CanvasRect, DEFAULT_ASPECT } from '#shared/draw/canvas-geometry.ts';
import type { CanvasPoint } from '#shared/page/format/drawing-values.ts';

/** A turned element takes the upright box around it. */
export function rectOf(el: Element, canvas: Element): CanvasRect {
  const [own, around] = [el.getBoundingClientRect(), canvas.getBoundingClientRect()];
  if (!around.width || !around.height) return { left: 0, top: 0, width: 0, height: 0 };
  return {
    left: ((own.left - around.left) / around.width) * 100,
    top: ((own.top - around.top) / around.height) * 100,
    width: (own.width / around.width) * 100,
    height: (own.height / around.height) * 100,
  };
}

/** Width by height. */
export function aspectOf(canvas: Element): number {
  const { width, height } = canvas.getBoundingClientRect();
  return width && height ? width / height : DEFAULT_ASPECT;
}

/** A point of the window. */
export function pointIn(canvas: Element, x: number, y: number): CanvasPoint {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  return width && height ? { x: ((x - left) / width) * 100, y: ((y - top) / height) * 100 } : { x: 0, y: 0 };
}

/** The later ones lie on top. Pictures of a drawing are among them. */
export function shapesOf(canvas: Element): HTMLElement[] {
  return [...canvas.querySelectorAll<HTMLElement>(':scope > [data-lx-shape]')];
}

export function holds({ left, top, width, height }: CanvasRect, { x, y }: CanvasPoint): boolean {
  return x >= left && x <= left + width && y >= top && y <= top + height;
}
