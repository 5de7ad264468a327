// The colours of a design, read out of the custom properties that it sets.
import { relativeLuminance } from '#shared/exports/colors.ts';

export interface KitPalette {
  bg: string | null;
  ink: string | null;
  swatches: string[];
}

/** Of a whole page. Colours are as the page wrote them, in small letters. */
export function kitPalette(html: string): KitPalette {
  const tokens = tokensIn(html).slice(0, MOST_TOKENS);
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

const TOKEN = /--([\w-]+)\s*:\s*(#(?:[\da-f]{6}|[\da-f]{3}))\b/gi;
const MOST_TOKENS = 60;
const MOST_SWATCHES = 4;

const GROUNDS = new Set('ground paper bg background surface canvas page base cream ice'.split(' '));
const GROUND_PARTS = new Set(['bg', 'paper', 'ground', 'surface']);
const INKS = new Set('ink text fg foreground navy'.split(' '));
/** Colours that nobody would remember a design by. */
const QUIET = /^(?:ink|text|line|rule|border|shadow)/;

function tokensIn(html: string): { name: string; colour: string }[] {
  return [...html.matchAll(TOKEN)].map(([, name, colour]) => ({
    name: name!.toLowerCase(),
    colour: colour!.toLowerCase(),
  }));
}

/** "#abc" is "#aabbcc". */
function sixDigits(colour: string): string {
  return colour.length === 4 ? `#${[...colour.slice(1)].map((digit) => digit + digit).join('')}` : colour;
}
