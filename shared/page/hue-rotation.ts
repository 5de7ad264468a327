// How a deck's colours turn around the hue circle: every colour near the family's hue moves by the same angle and keeps
// its lightness and, as far as screens can show it, its strength. The frame and the shell turn their copies of a page
// apart from each other and get the same text.
//
// Colours are sRGB, each part from 0 to 1. The turning happens in OKLCH (Björn Ottosson's Oklab as lightness, chroma
// and hue), where equal steps look equal.

import { hexOf, readHex, type Triple } from './hex-colour.ts';

export interface HueRotation {
  /** The hue of the family that turns, from 0 up to 360 degrees. */
  centre: number;
  /** The turn, always forwards: above 0 and below 360 degrees. */
  delta: number;
  /** How far on each side of the centre colours turn fully, 1 to 180 degrees. */
  width: number;
  /** "follow": light, faintly tinted surfaces take the new hue whatever their own was. */
  surfaces?: 'follow';
}

/** The attributes whose values carry colours. */
export const COLOUR_ATTRS = [
  'style',
  'fill',
  'stroke',
  'stop-color',
  'flood-color',
  'lighting-color',
  'color',
  'bgcolor',
  // A line is drawn anew from what it says about itself.
  'data-lx-line-colour',
] as const;

/** A rotation from outside, with nothing else in it; null for anything that is none. */
export function cleanRotation(value: unknown): HueRotation | null {
  if (typeof value !== 'object' || value === null) return null;
  const { centre, delta, width, surfaces } = value as Record<string, unknown>;
  if (!isNumber(centre) || !isNumber(delta) || !isNumber(width)) return null;
  if (centre < 0 || centre >= 360 || delta <= 0 || delta >= 360 || width < 1 || width > 180) return null;
  return { centre, delta, width, ...(surfaces === 'follow' ? { surfaces } : {}) };
}

/** Turns every colour of a stylesheet or an attribute's value. Addresses and selectors stay as they are. */
export function recolour(text: string, rotation: HueRotation | null | undefined): string {
  if (!rotation?.delta) return text;
  const turn = (stretch: string): string =>
    stretch
      .replace(HEX, (hex) => {
        const { colour, alpha } = readHex(hex);
        return hexOf(rotateColour(...colour, rotation)) + alpha;
      })
      .replace(RGB, (_all, r: string, g: string, b: string, rest: string) => {
        const parts = rotateColour(+r / 255, +g / 255, +b / 255, rotation).map((part) =>
          Math.round(part * 255),
        );
        const alpha = rest.trim().replace(/^[,/]\s*/, '');
        return alpha ? `rgba(${parts.join(', ')}, ${alpha})` : `rgb(${parts.join(', ')})`;
      });
  return mapEven(selectorsApart(text), (values) => mapEven(values.split(ADDRESS), turn));
}

/** The colours that `recolour` would turn. Between two addresses, the hex ones come before the others. */
export function coloursIn(text: string): Triple[] {
  const colours: Triple[] = [];
  const values = mapEven(
    selectorsApart(text),
    (piece) => piece,
    () => '',
  );
  mapEven(values.split(ADDRESS), (stretch) => {
    for (const [hex] of stretch.matchAll(HEX)) colours.push(readHex(hex).colour);
    for (const [, r, g, b] of stretch.matchAll(RGB)) colours.push([+r! / 255, +g! / 255, +b! / 255]);
    return '';
  });
  return colours;
}

/** Greys stay, and so does what lies more than 20 degrees outside the family's band. */
export function rotateColour(r: number, g: number, b: number, rotation: HueRotation): Triple {
  const { centre, delta, width, surfaces } = rotation;
  const [light, chroma, hue] = rgbToOklch(r, g, b);
  if (isNeutral(chroma)) return [r, g, b];
  if (surfaces === 'follow' && light >= SURFACE_LIGHT && chroma < FAINT_CHROMA) {
    return oklchToRgb(light, chroma, (centre + delta) % 360);
  }
  const beyond = hueDistance(hue, centre) - width;
  const weight = Math.min(1, 1 - beyond / FADE_DEGREES);
  return weight <= 0 ? [r, g, b] : oklchToRgb(light, chroma, (hue + delta * weight + 360) % 360);
}

export function isNeutral(chroma: number): boolean {
  return chroma < NEUTRAL_CHROMA;
}

/** The smaller angle between two hues. */
export function hueDistance(a: number, b: number): number {
  const angle = Math.abs(a - b) % 360;
  return Math.min(angle, 360 - angle);
}

/** Lightness, chroma and hue, the hue in degrees. */
export function rgbToOklch(r: number, g: number, b: number): Triple {
  const lms = times(RGB_TO_LMS, [r, g, b].map(toLinear) as Triple).map(Math.cbrt) as Triple;
  const [light, redGreen, yellowBlue] = times(LMS_TO_LAB, lms);
  const degrees = Math.atan2(yellowBlue, redGreen) * (180 / Math.PI);
  return [light, Math.hypot(redGreen, yellowBlue), (degrees + 360) % 360];
}

/** Linear sRGB. Parts below 0 or above 1 mean that no screen shows this colour. */
export function oklchToLinear(light: number, chroma: number, hue: number): Triple {
  const angle = hue * (Math.PI / 180);
  const lms = times(LAB_TO_LMS, [light, chroma * Math.cos(angle), chroma * Math.sin(angle)]);
  return times(LMS_TO_RGB, lms.map((part) => part ** 3) as Triple);
}

/** The colour with as much of the chroma as sRGB has room for. */
export function oklchToRgb(light: number, chroma: number, hue: number): Triple {
  const linear = oklchToLinear(light, fittedChroma(light, chroma, hue), hue);
  return linear.map((part) => fromLinear(Math.min(1, Math.max(0, part)))) as Triple;
}

const NEUTRAL_CHROMA = 0.006;
const SURFACE_LIGHT = 0.9;
const FAINT_CHROMA = 0.04;
const FADE_DEGREES = 20;

/** `&#8212;` is a character, and a longer word is no colour. */
const HEX = /(?<!&)#(?:[\da-f]{8}|[\da-f]{6}|[\da-f]{3,4})(?![\w-])/gi;
const NUMBER = String.raw`(\d+(?:\.\d+)?|\.\d+)`;
const BETWEEN = String.raw`(?:\s*,\s*|\s+)`;
const RGB = new RegExp(
  String.raw`\brgba?\(\s*${NUMBER}${BETWEEN}${NUMBER}${BETWEEN}${NUMBER}\s*((?:[,/][^)]*)?)\)`,
  'gi',
);

const ADDRESS = /((?:xlink:)?href\s*=\s*"[^"]*"|url\([^)]*\)?)/i;
/** What can hold a brace or a semicolon that ends nothing, and what does end a selector or a declaration. */
const CSS_MARK = /\/\*[\s\S]*?(?:\*\/|$)|"[^"\n]*"?|'[^'\n]*'?|\([^)]*\)?|[{};]/g;

/**
 * The text in pieces, each second one a selector: there, `#fade` and `#add` are the ids of elements and no colours.
 * A text without rules is one piece.
 */
function selectorsApart(text: string): string[] {
  if (!text.includes('{')) return [text];
  const pieces: string[] = [];
  let from = 0;
  let selectorFrom = 0;
  for (const { 0: mark, index } of text.matchAll(CSS_MARK)) {
    if (mark === '{') {
      pieces.push(text.slice(from, selectorFrom), text.slice(selectorFrom, index));
      from = index;
    }
    if ('{};'.includes(mark)) selectorFrom = index + 1;
  }
  return [...pieces, text.slice(from)];
}

function mapEven(
  pieces: string[],
  change: (piece: string) => string,
  other = (piece: string) => piece,
): string {
  return pieces.map((piece, at) => (at % 2 ? other(piece) : change(piece))).join('');
}

function isNumber(value: unknown): value is number {
  return Number.isFinite(value);
}

/** Halves the range between grey and the wanted chroma until the step can no longer be seen. */
function fittedChroma(light: number, chroma: number, hue: number): number {
  if (isShown(oklchToLinear(light, chroma, hue))) return chroma;
  let fits = 0;
  let tooMuch = chroma;
  while (tooMuch - fits > 0.0001) {
    const middle = (fits + tooMuch) / 2;
    if (isShown(oklchToLinear(light, middle, hue))) fits = middle;
    else tooMuch = middle;
  }
  return fits;
}

function isShown(linear: Triple): boolean {
  return linear.every((part) => part >= -0.0001 && part <= 1.0001);
}

function toLinear(part: number): number {
  return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
}

function fromLinear(part: number): number {
  return part <= 0.0031308 ? part * 12.92 : 1.055 * part ** (1 / 2.4) - 0.055;
}

type Matrix = [Triple, Triple, Triple];

const RGB_TO_LMS: Matrix = [
  [0.4122214708, 0.5363325363, 0.0514459929],
  [0.2119034982, 0.6806995451, 0.1073969566],
  [0.0883024619, 0.2817188376, 0.6299787005],
];
const LMS_TO_LAB: Matrix = [
  [0.2104542553, 0.793617785, -0.0040720468],
  [1.9779984951, -2.428592205, 0.4505937099],
  [0.0259040371, 0.7827717662, -0.808675766],
];
const LAB_TO_LMS: Matrix = [
  [1, 0.3963377774, 0.2158037573],
  [1, -0.1055613458, -0.0638541728],
  [1, -0.0894841775, -1.291485548],
];
const LMS_TO_RGB: Matrix = [
  [4.0767416621, -3.3077115913, 0.2309699292],
  [-1.2684380046, 2.6097574011, -0.3413193965],
  [-0.0041960863, -0.7034186147, 1.707614701],
];

function times(matrix: Matrix, [x, y, z]: Triple): Triple {
  return matrix.map(([a, b, c]) => a * x + b * y + c * z) as Triple;
}
