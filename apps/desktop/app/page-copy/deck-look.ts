// What colours a deck is made of: the hue that most of them are near, and four that can stand for a slide of it.
import { hexOf, readHex, type Triple } from '#shared/page/hex-colour.ts';
import {
  COLOUR_ATTRS,
  coloursIn,
  hueDistance,
  isNeutral,
  oklchToRgb,
  rgbToOklch,
} from '#shared/page/hue-rotation.ts';

export interface HueFamily {
  /** Whole degrees. */
  hue: number;
  /** 50 when most of the colour is near the hue, 180 when it is spread over the circle. */
  width: number;
}

/** Four hex colours. */
export interface DeckSwatches {
  surface: string;
  ink: string;
  primary: string;
  accent: string;
}

export interface DeckLook {
  hue: HueFamily;
  swatches: DeckSwatches;
}

/** Reads a page's text; null for a page without any hue. */
export function deckLook(html: string): DeckLook | null {
  const css = deckCssText(html);
  const colours = coloursIn(css);
  const hue = designHue(css) ?? paletteHue(colours);
  return hue && { hue, swatches: swatchesOf(tally(colours), hue) };
}

/** A design names its colours. The stronger of page and signs is what people see as the deck's colour. */
function designHue(css: string): HueFamily | null {
  const named = ['ground', 'primary'].map(
    (name) => new RegExp(`--${name}:\\s*(#[\\da-f]{6})`, 'i').exec(css)?.[1],
  );
  if (named.includes(undefined)) return null;
  const [, chroma, hue] = most(
    named.map((hex) => rgbToOklch(...readHex(hex!).colour)),
    ([, strength]) => strength,
  )!;
  return isNeutral(chroma) ? null : { hue: Math.round(hue) % 360, width: 50 };
}

export function paletteHue(colours: Triple[]): HueFamily | null {
  const hued = colours.map((colour) => rgbToOklch(...colour)).filter(([, chroma]) => !isNeutral(chroma));
  const total = massOf(hued);
  if (total < LEAST_CHROMA) return null;
  let best = { mass: 0, near: hued };
  for (let candidate = 0; candidate < 360; candidate += 5) {
    const near = hued.filter(([, , hue]) => hueDistance(hue, candidate) <= NEAR_DEGREES);
    const mass = massOf(near);
    if (mass > best.mass) best = { mass, near };
  }
  return { hue: Math.round(meanHue(best.near)) % 360, width: best.mass >= total / 2 ? 50 : 180 };
}

/** The styles and the colour attributes of a page, one after the other. */
export function deckCssText(html: string): string {
  return [
    ...[...html.matchAll(STYLE_ELEMENT)].map(([, , css]) => css!),
    ...[...html.matchAll(COLOUR_ATTRIBUTE)].map(([, , value]) => value!.slice(1, -1)),
  ].join('\n');
}

/** Start tag, styles and end tag. */
export const STYLE_ELEMENT = /(<style\b[^<>]*>)([\s\S]*?)(<\/style|$)/gi;
/** What stands before the value, and the value in its quotes. */
export const COLOUR_ATTRIBUTE = new RegExp(
  String.raw`(\s(?:${COLOUR_ATTRS.join('|')})\s*=\s*)("[^"]*"|'[^']*')`,
  'gi',
);

const LEAST_CHROMA = 0.05;
const NEAR_DEGREES = 25;

interface Tallied {
  hex: string;
  count: number;
  light: number;
  chroma: number;
  hue: number;
}

function tally(colours: Triple[]): Tallied[] {
  const byHex = new Map<string, Tallied>();
  for (const colour of colours) {
    const hex = hexOf(colour);
    const known = byHex.get(hex);
    if (known) known.count++;
    else {
      const [light, chroma, hue] = rgbToOklch(...colour);
      byHex.set(hex, { hex, count: 1, light, chroma, hue });
    }
  }
  return [...byHex.values()];
}

function swatchesOf(entries: Tallied[], family: HueFamily): DeckSwatches {
  const coloured = entries.filter(({ chroma, light }) => chroma >= 0.04 && light > 0.3 && light < 0.9);
  const ofFamily = coloured.filter(
    ({ light, hue }) => light < 0.85 && hueDistance(hue, family.hue) <= Math.min(family.width, 60),
  );
  const light = most(
    entries.filter((entry) => entry.light >= 0.85),
    ({ chroma, count }) => chroma * 100 + Math.min(count, 3) * 0.1,
  );
  const dark = most(
    entries.filter((entry) => entry.light <= 0.42),
    ({ count }) => count,
  );
  const primary =
    most(ofFamily, ({ count, chroma }) => count * chroma) ??
    most(
      entries.filter(({ chroma }) => chroma >= 0.04),
      ({ chroma }) => chroma,
    );
  const other = most(
    coloured.filter(({ hue }) => primary && hueDistance(hue, primary.hue) >= 40),
    ({ count, chroma }) => count * chroma,
  );
  const main = primary ?? { light: 0.6, chroma: 0.14, hue: family.hue };
  return {
    surface: light?.hex ?? '#ffffff',
    ink: dark?.hex ?? '#1f2328',
    primary: primary?.hex ?? hexOf(oklchToRgb(main.light, main.chroma, main.hue)),
    accent: other?.hex ?? hexOf(oklchToRgb(Math.min(0.9, main.light + 0.22), main.chroma * 0.7, main.hue)),
  };
}

/** The entry that weighs most; of equal ones, the first. */
function most<T>(entries: readonly T[], weigh: (entry: T) => number): T | undefined {
  return entries.reduce<T | undefined>(
    (best, entry) => (best && weigh(best) >= weigh(entry) ? best : entry),
    undefined,
  );
}

function massOf(colours: Triple[]): number {
  return colours.reduce((sum, [, chroma]) => sum + chroma, 0);
}

function meanHue(colours: Triple[]): number {
  let x = 0;
  let y = 0;
  for (const [, chroma, hue] of colours) {
    x += chroma * Math.cos(hue * (Math.PI / 180));
    y += chroma * Math.sin(hue * (Math.PI / 180));
  }
  return (Math.atan2(y, x) * (180 / Math.PI) + 360) % 360;
}
