// Draws a picture by a recipe. The preview and the file that is saved are drawn by the same steps.
import type { AdjustRecipe, PictureSize } from '#shared/service/image-routes.ts';
import { applyColorMatrix, type ColorMatrix, colorMatrixFor, isIdentityMatrix } from './color-matrix.ts';
import { cropForAspect, cropPixels } from './crop.ts';
import { orientedSize, outputSize } from './recipe.ts';
import { drawTextLayers } from './text-labels.ts';

export type Geometry = Pick<AdjustRecipe, 'rotate' | 'flipH' | 'flipV' | 'crop'>;

/** The finished picture, with all its pixels. */
export function drawFinished(source: ImageBitmap, recipe: AdjustRecipe): HTMLCanvasElement {
  const size = outputSize(source, recipe);
  const context = readableContext(size);
  if (!context) throw new Error('[draw-picture] no 2d context');
  drawGeometry(context, source, source, recipe, size);
  recolour(context, colorMatrixFor(recipe.adjust, recipe.filter));
  drawTextLayers(context, recipe.texts, size.width, size.height);
  return context.canvas;
}

/** Turns the picture, mirrors what is turned, and stretches the crop over the output. `source` may be a smaller copy. */
export function drawGeometry(
  context: CanvasRenderingContext2D,
  source: CanvasImageSource,
  natural: PictureSize,
  { rotate, flipH, flipV, crop }: Geometry,
  output: PictureSize,
): void {
  const oriented = orientedSize(natural, rotate);
  const cut = cropPixels(oriented.width, oriented.height, crop);
  context.save();
  context.imageSmoothingEnabled = true;
  context.imageSmoothingQuality = 'high';
  context.scale(output.width / cut.width, output.height / cut.height);
  context.translate(oriented.width / 2 - cut.left, oriented.height / 2 - cut.top);
  context.scale(flipH ? -1 : 1, flipV ? -1 : 1);
  context.rotate((rotate * Math.PI) / 180);
  context.drawImage(source, -natural.width / 2, -natural.height / 2, natural.width, natural.height);
  context.restore();
}

/** Fills the canvas with the middle of the picture. */
export function drawCovering(context: CanvasRenderingContext2D, source: ImageBitmap | HTMLCanvasElement): void {
  const { width, height } = context.canvas;
  const crop = cropForAspect(source.width, source.height, width / height);
  context.clearRect(0, 0, width, height);
  drawGeometry(context, source, source, { rotate: 0, flipH: false, flipV: false, crop }, { width, height });
}

/** Throws when the pixels can't be read back. */
export function recolour(context: CanvasRenderingContext2D, matrix: ColorMatrix): void {
  if (isIdentityMatrix(matrix)) return;
  const pixels = context.getImageData(0, 0, context.canvas.width, context.canvas.height);
  applyColorMatrix(pixels.data, matrix);
  context.putImageData(pixels, 0, 0);
}

/** Of a new canvas whose pixels will be read back. */
export function readableContext({ width, height }: PictureSize): CanvasRenderingContext2D | null {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  return canvas.getContext('2d', { willReadFrequently: true });
}

/** The pixels of a canvas that is shown at that size: sharp on a dense screen, but never more than twice as many a side. */
export function canvasSize({ width, height }: PictureSize): PictureSize {
  const ratio = pixelRatio();
  return { width: Math.max(1, Math.round(width * ratio)), height: Math.max(1, Math.round(height * ratio)) };
}

export function pixelRatio(): number {
  return Math.min(2, window.devicePixelRatio || 1);
}
