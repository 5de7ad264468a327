// What a slider and a turn cost on a large photograph. The reference does the same without the smaller copy.
import { applyColorMatrix, colorMatrixFor } from './color-matrix.ts';
import { drawGeometry, readableContext } from './draw-picture.ts';
import { emptyRecipe, turned } from './recipe.ts';

const PHOTOGRAPH = { width: 6000, height: 4000 };
/**
 * Keeps the 3:2 shape with 3.84 million pixels instead of 24 million.
 */
const COPY = { width: 2400, height: 1600 };
const SHOWN = { width: 900, height: 600 };

/** The middle of several runs, in milliseconds. */
function timeOf(run: () => unknown): number {
  const times = Array.from({ length: 5 }, () => {
    const began = performance.now();
    run();
    return performance.now() - began;
  });
  // The third of five sorted times is the median, so one slow run doesn't count. The comparison is
  // needed because a plain `sort` orders numbers as text.
  return times.sort((a, b) => a - b)[2]!;
}

/**
 * Filling the array, four bytes a pixel, stays outside the timing. The runs share it, so each
 * colours what the one before left.
 */
function colouring({ width, height }: typeof SHOWN): number {
  const pixels = new Uint8ClampedArray(width * height * 4).map((_, at) => (at * 31) % 256);
  const matrix = colorMatrixFor({ brightness: 10, contrast: 20, saturation: 30, warmth: 40 }, 'soft');
  return timeOf(() => applyColorMatrix(pixels, matrix));
}

/**
 * Both cases pass the photograph's full size as the natural one; only the source canvas differs.
 * Reading the pixels back makes the timing include the finished drawing.
 */
function turning(size: typeof SHOWN): number {
  const [source, stage] = [readableContext(size)!, readableContext({ width: 600, height: 900 })!];
  source.fillRect(0, 0, size.width, size.height);
  return timeOf(() => {
    drawGeometry(stage, source.canvas, PHOTOGRAPH, turned(emptyRecipe(), 90), stage.canvas);
    stage.getImageData(0, 0, 600, 900);
  });
}

export const measures = [
  {
    name: 'a slider moves on a photograph of 24 megapixels, ms',
    run: async () => ({ ours: colouring(SHOWN), reference: colouring(PHOTOGRAPH), aim: { under: 16 } }),
  },
  {
    name: 'the same photograph is turned, ms',
    run: async () => ({ ours: turning(COPY), reference: turning(PHOTOGRAPH), aim: { under: 50 } }),
  },
];
