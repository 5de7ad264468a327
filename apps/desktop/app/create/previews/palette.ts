// The colours of a design, read out of the custom properties that it sets.
import { relativeLuminance } from '#shared/exports/colors.ts';

export interface KitPalette {
  bg: string | null;
  ink: string | null;
  swatches: string[];
}

/** Of a whole page. Colours are as the page wrote them, in small letters. */
export function kitPalette(html: string): KitPalette {
  const tokens = tokensIn(html, TOKEN).slice(0, MOST_TOKENS);
  const bg =
    tokens.find(({ name }) => GROUNDS.has(name)) ??
    tokens.find(({ name }) => name.split('-').some((part) => GROUND_PARTS.has(part)));
  const ink =
    tokens.find(({ name }) => INKS.has(name)) ?? tokens.find(({ name }) => /^(?:ink|text)(?:-|$)/.test(name));
  const taken = new Set([bg?.colour, ink?.colour]);
  const swatches: string[] = [];
  for (const { name, colour } of tokens) {
    const light = relativeLuminance(sixDigits(colour));
    if (taken.has(colour) || QUIET.test(name) || light > 0.9 || light < 0.03) continue;
    taken.add(colour);
    swatches.push(colour);
    if (swatches.length === MOST_SWATCHES) break;
  }
  return { bg: bg?.colour ?? null, ink: ink?.colour ?? null, swatches };
}

export interface CssPalette {
  ground: string;
  ink: string;
  /** The strongest first. */
  accents: string[];
}

/** Of a design's styles alone. Null when they name no colours. */
export function paletteFromCss(css: string): CssPalette | null {
  const root = /:root\b[^{]*\{([^}]*)\}/i.exec(css)?.[1] ?? '';
  const tokens = tokensIn(root, LOOSE_TOKEN).filter(({ colour }) => HEX.test(colour));
  if (tokens.length < 2) return null;
  const colours = tokens.map(({ colour }) => colour);
  const byLight = (better: (one: number, other: number) => boolean) =>
    colours.reduce((best, colour) => (better(lightnessOf(colour), lightnessOf(best)) ? colour : best));
  const ground =
    tokens.find(({ name }) => CSS_GROUNDS.has(name))?.colour ?? byLight((one, other) => one > other);
  const ink = tokens.find(({ name }) => CSS_INKS.has(name))?.colour ?? byLight((one, other) => one < other);
  const accents = [...new Set(colours)]
    .filter((colour) => {
      const { saturation, lightness } = hslOf(colour);
      return colour !== ground && colour !== ink && saturation > 0.35 && lightness > 0.2 && lightness < 0.85;
    })
    .toSorted((a, b) => hslOf(b).saturation - hslOf(a).saturation);
  return { ground, ink, accents: accents.slice(0, MOST_ACCENTS) };
}

const TOKEN = /--([\w-]+)\s*:\s*(#(?:[\da-f]{6}|[\da-f]{3}))\b/gi;
const LOOSE_TOKEN = /--([\w-]+)\s*:\s*(#[\da-f]{3,6})\b/gi;
const HEX = /^#(?:[\da-f]{3}|[\da-f]{6})$/;
const MOST_TOKENS = 60;
const MOST_SWATCHES = 4;
const MOST_ACCENTS = 3;

const GROUNDS = new Set('ground paper bg background surface canvas page base cream ice'.split(' '));
const GROUND_PARTS = new Set(['bg', 'paper', 'ground', 'surface']);
const INKS = new Set('ink text fg foreground navy'.split(' '));
/** Colours that nobody would remember a design by. */
const QUIET = /^(?:ink|text|line|rule|border|shadow)/;
const CSS_GROUNDS = new Set('ground bg background paper surface page canvas'.split(' '));
const CSS_INKS = new Set('ink text fg foreground body-text'.split(' '));

function tokensIn(css: string, token: RegExp): { name: string; colour: string }[] {
  return [...css.matchAll(token)].map(([, name, colour]) => ({
    name: name!.toLowerCase(),
    colour: colour!.toLowerCase(),
  }));
}

/** "#abc" is "#aabbcc". */
function sixDigits(colour: string): string {
  return colour.length === 4 ? `#${[...colour.slice(1)].map((digit) => digit + digit).join('')}` : colour;
}

function lightnessOf(colour: string): number {
  return hslOf(colour).lightness;
}

function hslOf(colour: string): { saturation: number; lightness: number } {
  const parts = sixDigits(colour)
    .match(/[\da-f]{2}/g)!
    .map((part) => Number.parseInt(part, 16) / 255);
  const [least, most] = [Math.min(...parts), Math.max(...parts)];
  const lightness = (least + most) / 2;
  const spread = most - least;
  return { saturation: spread === 0 ? 0 : spread / (1 - Math.abs(2 * lightness - 1)), lightness };
}
