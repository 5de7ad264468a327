// The colour families that a deck can be turned into: its own, some ready ones, and one for a colour that the person
// names.
import { readHex } from '#shared/page/hex-colour.ts';
import {
  cleanRotation,
  type HueRotation,
  hueDistance,
  recolour,
  rgbToOklch,
} from '#shared/page/hue-rotation.ts';
import type { DeckLook, DeckSwatches } from './deck-look.ts';

export interface DeckScheme {
  /** "current", the name of a ready family, or "custom". */
  id: string;
  hue: number;
  /** Null for the deck as it is. */
  rot: HueRotation | null;
  /** The deck's four colours in this family. */
  swatches: DeckSwatches;
}

export const PRESET_HUES = {
  red: 25,
  amber: 70,
  lime: 125,
  green: 155,
  teal: 190,
  blue: 255,
  violet: 295,
  pink: 350,
} as const;

/** The deck's own colours first; of the ready families those that look different. */
export function deckSchemes(look: DeckLook): DeckScheme[] {
  const others = Object.entries(PRESET_HUES).filter(([, hue]) => hueDistance(hue, look.hue.hue) >= 20);
  return [
    { id: 'current', hue: look.hue.hue, rot: null, swatches: look.swatches },
    ...others.map(([id, hue]) => schemeFor(look, id, hue, hue)),
  ];
}

/** The family of a typed hex colour; null for what is no colour, or too grey to have a hue. */
export function customScheme(look: DeckLook, typed: string): DeckScheme | null {
  const hex = typed.trim().replace(/^(?=(?:[\da-f]{3}){1,2}$)/i, '#');
  if (!/^#(?:[\da-f]{3}){1,2}$/i.test(hex)) return null;
  const [, chroma, hue] = rgbToOklch(...readHex(hex).colour);
  return chroma < 0.03 ? null : schemeFor(look, 'custom', Math.round(hue) % 360, hue);
}

function schemeFor(look: DeckLook, id: string, hue: number, target: number): DeckScheme {
  const { hue: centre, width } = look.hue;
  const rot = cleanRotation({ centre, width, delta: (target - centre + 360) % 360, surfaces: 'follow' });
  const { surface, ink, primary, accent } = look.swatches;
  const swatches = {
    surface: recolour(surface, rot),
    ink: recolour(ink, rot),
    primary: recolour(primary, rot),
    accent: recolour(accent, rot),
  };
  return { id, hue, rot, swatches };
}
