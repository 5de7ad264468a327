// The marked spot as pixels: how much of the picture it covers, where it lies, and the masks that are made of it.
import type { CropRect, PictureSize } from '#shared/service/image-routes.ts';
import { base64Of } from '../../../core/host/file-text.ts';
import { readableContext } from './draw-picture.ts';
import { brushPx, hasArea, isMarking, type Point, type SpotShape } from './spot-shape.ts';

/** The share of the picture that a spot may cover. */
export const SPOT_MIN_COVERAGE = 0.002;
export const SPOT_MAX_COVERAGE = 0.6;

/** Paints over the whole of the context's canvas, in the shapes' order. */
export function paintShapes(
  context: CanvasRenderingContext2D,
  shapes: readonly SpotShape[],
  color: string,
): void {
  const { width, height } = context.canvas;
  context.save();
  Object.assign(context, { fillStyle: color, strokeStyle: color, lineCap: 'round', lineJoin: 'round' });
  for (const shape of shapes.filter(hasArea)) {
    context.globalCompositeOperation = shape.erase ? 'destination-out' : 'source-over';
    context.beginPath();
    if (shape.kind === 'ellipse') {
      context.ellipse(
        shape.cx * width,
        shape.cy * height,
        shape.rx * width,
        shape.ry * height,
        0,
        0,
        FULL_TURN,
      );
    } else if (shape.kind === 'lasso') {
      tracePoints(context, shape.points);
    } else {
      const [x, y] = shape.points[0]!;
      const radius = brushPx(shape.radius, context.canvas);
      tracePoints(context, shape.points);
      context.lineWidth = 2 * radius;
      context.stroke();
      // A stroke of one point has no length to draw.
      context.beginPath();
      context.arc(x * width, y * height, radius, 0, FULL_TURN);
    }
    context.fill();
  }
  context.restore();
}

export function tracePoints(context: CanvasRenderingContext2D, points: readonly Point[]): void {
  for (const [x, y] of points) context.lineTo(x * context.canvas.width, y * context.canvas.height);
}

/** From 0 to 1. */
export function measureCoverage(shapes: readonly SpotShape[], aspect: number): number {
  const { marked, width, height } = sampled(shapes, aspect);
  return marked.length / (width * height);
}

/** The box around all that is marked; null when nothing is. */
export function spotBounds(shapes: readonly SpotShape[], aspect: number): CropRect | null {
  const { marked, width, height } = sampled(shapes, aspect);
  if (marked.length === 0) return null;
  const left = marked.reduce((least, at) => Math.min(least, at % width), width);
  const right = marked.reduce((most, at) => Math.max(most, at % width), 0) + 1;
  const [top, bottom] = [Math.floor(marked[0]! / width), Math.floor(marked.at(-1)! / width) + 1];
  return { x: left / width, y: top / height, w: (right - left) / width, h: (bottom - top) / height };
}

/** What the image service gets: a PNG in base64, transparent over the spot and black elsewhere. */
export async function exportMaskPng(
  shapes: readonly SpotShape[],
  width: number,
  height: number,
): Promise<string> {
  const context = painted(shapes, { width, height });
  if (!context) throw new Error('[spot-mask] no 2d context');
  context.globalCompositeOperation = 'source-out';
  context.fillStyle = '#000';
  context.fillRect(0, 0, width, height);
  const file = await new Promise<Blob | null>((resolve) => context.canvas.toBlob(resolve, 'image/png'));
  if (!file) throw new Error('[spot-mask] toBlob failed');
  return base64Of(file);
}

/** The spot in white on nothing, to clip effects with; empty when it can't be drawn. */
export function maskDataUrl(shapes: readonly SpotShape[], aspect: number, size = 400): string {
  return painted(shapes, sizeAt(size, aspect))?.canvas.toDataURL('image/png') ?? '';
}

const FULL_TURN = 2 * Math.PI;
const SAMPLE_PX = 200;

/** The numbers of the marked pixels of a small sample, row by row. */
function sampled(shapes: readonly SpotShape[], aspect: number): PictureSize & { marked: number[] } {
  const size = sizeAt(SAMPLE_PX, aspect);
  const context = shapes.some(isMarking) ? painted(shapes, size) : null;
  const pixels = context?.getImageData(0, 0, size.width, size.height).data ?? [];
  const marked: number[] = [];
  for (let at = 0; at * 4 < pixels.length; at++) if (pixels[at * 4 + 3]! >= 128) marked.push(at);
  return { ...size, marked };
}

function sizeAt(width: number, aspect: number): PictureSize {
  return { width, height: Math.max(1, Math.round(width / Math.max(0.05, aspect))) };
}

function painted(shapes: readonly SpotShape[], size: PictureSize): CanvasRenderingContext2D | null {
  const context = readableContext(size);
  if (context) paintShapes(context, shapes, '#fff');
  return context;
}
