// Light, colour and filter looks as one matrix, so that a picture's pixels are visited once however much is changed.
import type { ColorSliders, FilterId } from '#shared/service/image-routes.ts';
import { within } from './crop.ts';

/** Twelve numbers: for the new red, green and blue in turn, the weights of the old three and an offset (0..255). */
export type ColorMatrix = readonly number[];

export const IDENTITY = gain(1, 1, 1);

/** The sliders first, then the look on what they left. */
export function colorMatrixFor(sliders: ColorSliders, filter: FilterId): ColorMatrix {
  const light = clampUnit(sliders.brightness) / 100;
  const contrast = clampUnit(sliders.contrast) / 100;
  const saturation = clampUnit(sliders.saturation) / 100;
  const warmth = clampUnit(sliders.warmth) / 100;
  const steps: ColorMatrix[] = [];
  if (light) steps.push(gain(1 + 0.5 * light, 1 + 0.5 * light, 1 + 0.5 * light));
  if (contrast) steps.push(contrastMatrix(1 + 0.7 * contrast));
  if (saturation) steps.push(saturationMatrix(1 + saturation));
  if (warmth) steps.push(gain(1 + 0.1 * warmth, 1 + 0.015 * warmth, 1 - 0.12 * warmth));
  if (filter !== 'none') steps.push(filterMatrix(filter));
  return steps.reduce(thenMatrix, IDENTITY);
}

export function filterMatrix(filter: FilterId): ColorMatrix {
  return (LOOKS.get(filter) ?? []).reduce(thenMatrix, IDENTITY);
}

/** The matrix that applies `a`, then `b`. */
export function thenMatrix(a: ColorMatrix, b: ColorMatrix): ColorMatrix {
  return b.map((entry, at) => {
    const column = at % 4;
    const row = at - column;
    const weighted = b[row]! * a[column]! + b[row + 1]! * a[4 + column]! + b[row + 2]! * a[8 + column]!;
    return column === 3 ? weighted + entry : weighted;
  });
}

export function isIdentityMatrix(matrix: ColorMatrix): boolean {
  return matrix.every((entry, at) => Math.abs(entry - IDENTITY[at]!) < 1e-9);
}

/** Changes RGBA bytes where they are; the array itself rounds them and keeps them within 0..255. */
export function applyColorMatrix(pixels: Uint8ClampedArray, matrix: ColorMatrix): void {
  if (isIdentityMatrix(matrix)) return;
  const [rr = 0, rg = 0, rb = 0, ro = 0, gr = 0, gg = 0, gb = 0, go = 0, br = 0, bg = 0, bb = 0, bo = 0] =
    matrix;
  for (let at = 0; at < pixels.length; at += 4) {
    const red = pixels[at]!;
    const green = pixels[at + 1]!;
    const blue = pixels[at + 2]!;
    pixels[at] = rr * red + rg * green + rb * blue + ro;
    pixels[at + 1] = gr * red + gg * green + gb * blue + go;
    pixels[at + 2] = br * red + bg * green + bb * blue + bo;
  }
}

const SEPIA: ColorMatrix = [0.393, 0.769, 0.189, 0, 0.349, 0.686, 0.168, 0, 0.272, 0.534, 0.131, 0];

const LOOKS = new Map<FilterId, ColorMatrix[]>([
  ['vivid', [contrastMatrix(1.08), saturationMatrix(1.35)]],
  ['soft', [contrastMatrix(0.86), saturationMatrix(0.88), gain(1, 1, 1, 10)]],
  ['warm', [gain(1.07, 1.01, 0.88), saturationMatrix(1.05)]],
  ['cool', [gain(0.93, 1, 1.09)]],
  ['mono', [saturationMatrix(0), contrastMatrix(1.06)]],
  ['sepia', [SEPIA, contrastMatrix(1.02)]],
]);

function clampUnit(value: number): number {
  return Number.isFinite(value) ? within(value, -100, 100) : 0;
}

function gain(red: number, green: number, blue: number, lift = 0): ColorMatrix {
  return [red, 0, 0, lift, 0, green, 0, lift, 0, 0, blue, lift];
}

/** Middle grey stays as it is. */
function contrastMatrix(factor: number): ColorMatrix {
  return gain(factor, factor, factor, 128 * (1 - factor));
}

/** Mixes each channel with the grey that looks as bright as the pixel. */
function saturationMatrix(factor: number): ColorMatrix {
  const [r, g, b] = [0.2126 * (1 - factor), 0.7152 * (1 - factor), 0.0722 * (1 - factor)];
  return [r + factor, g, b, 0, r, g + factor, b, 0, r, g, b + factor, 0];
}
