// The crop frame: where it lies in pixels, and how it follows a hand on one of its handles.
import type { CropRect } from '#shared/service/image-routes.ts';

export const WHOLE_PICTURE: CropRect = { x: 0, y: 0, w: 1, h: 1 };

export const CROP_HANDLES = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const;
/** "move" is the frame itself. */
export type CropHandle = (typeof CROP_HANDLES)[number] | 'move';

export interface PixelRect {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface DragOptions {
  /** The least width and height, as fractions. */
  min?: number;
  /** The width over the height that the frame's pixels keep. */
  aspect?: number | null;
  pictureAspect?: number;
}

/** Always inside the picture, and at least one pixel. */
export function cropPixels(width: number, height: number, crop: CropRect | null): PixelRect {
  if (!crop) return { left: 0, top: 0, width, height };
  const left = within(Math.round(crop.x * width), 0, width - 1);
  const top = within(Math.round(crop.y * height), 0, height - 1);
  return {
    left,
    top,
    width: within(Math.round(crop.w * width), 1, width - left),
    height: within(Math.round(crop.h * height), 1, height - top),
  };
}

/** The largest frame of that aspect in the middle of the picture. */
export function cropForAspect(width: number, height: number, aspect?: number | null): CropRect {
  if (!aspect || !Number.isFinite(aspect) || aspect <= 0) return WHOLE_PICTURE;
  const own = width / height;
  const [w, h] = aspect >= own ? [1, own / aspect] : [aspect / own, 1];
  return { x: (1 - w) / 2, y: (1 - h) / 2, w, h };
}

/** The frame after the pointer has travelled `dx` and `dy` since it took hold of `start`. */
export function dragCrop(
  start: CropRect,
  handle: CropHandle,
  dx: number,
  dy: number,
  { min = 0.04, aspect, pictureAspect = 1 }: DragOptions = {},
): CropRect {
  if (handle === 'move') {
    return { ...start, x: within(start.x + dx, 0, 1 - start.w), y: within(start.y + dy, 0, 1 - start.h) };
  }
  let across = pulled({ from: start.x, length: start.w, held: heldEnd(handle, 'w', 'e') }, dx, min);
  let down = pulled({ from: start.y, length: start.h, held: heldEnd(handle, 'n', 's') }, dy, min);
  if (aspect && aspect > 0) {
    const heightPerWidth = pictureAspect / aspect;
    const w = across.held ? across.length : down.length / heightPerWidth;
    const h = w * heightPerWidth;
    const scale = Math.min(1, roomOf(across) / w, roomOf(down) / h);
    across = resized(across, w * scale);
    down = resized(down, h * scale);
  }
  return { x: across.from, y: down.from, w: across.length, h: down.length };
}

export function within(value: number, least: number, most: number): number {
  return Math.max(least, Math.min(most, value));
}

/** The frame along one axis, and which of its ends the handle holds. */
interface Span {
  from: number;
  length: number;
  held: 'start' | 'end' | null;
}

function heldEnd(handle: string, start: string, end: string): Span['held'] {
  if (handle.includes(start)) return 'start';
  return handle.includes(end) ? 'end' : null;
}

function pulled(span: Span, by: number, min: number): Span {
  const to = span.from + span.length;
  if (span.held === 'start') {
    const from = within(span.from + by, 0, to - min);
    return { ...span, from, length: to - from };
  }
  if (span.held === 'end')
    return { ...span, length: Math.min(1, Math.max(span.from + min, to + by)) - span.from };
  return span;
}

/** How long the span can get while its other end, or its middle, stays. */
function roomOf({ from, length, held }: Span): number {
  if (held === 'start') return from + length;
  if (held === 'end') return 1 - from;
  const middle = from + length / 2;
  return 2 * Math.min(middle, 1 - middle);
}

function resized(span: Span, length: number): Span {
  const share = span.held ? Number(span.held === 'start') : 0.5;
  return { ...span, from: span.from + (span.length - length) * share, length };
}
