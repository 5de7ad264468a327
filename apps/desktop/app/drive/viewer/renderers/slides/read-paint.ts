// Colours and fills of a deck. Most are named by their role in the theme, and then made lighter or darker.
import { all, attribute, degrees, type Found, one, share } from './deck-parts.ts';

export interface Theme {
  /** The theme's colours, fonts and fills. */
  elements: Found;
  /** Which of the theme's colours is the text's, and which the ground's. */
  colourMap: Found;
  /** Changes colours in place of CSS, for readers that need each as six digits. */
  adjust?: AdjustColour;
}

/** `changes` are the elements that make a colour lighter, darker and so on. */
export type AdjustColour = (colour: string, changes: readonly Element[]) => string;

export const FILLS = 'noFill|solidFill|gradFill|pattFill|blipFill';

/** The colour inside `holder`. `own` is what a theme's style means by "the colour of the shape that uses me". */
export function colourIn(holder: Found, theme: Theme, own?: string): string | undefined {
  const colour = one(holder, 'srgbClr|schemeClr|sysClr|prstClr');
  const base = colour && baseOf(colour, theme, own);
  return base && (theme.adjust?.(base, all(colour)) ?? all(colour).reduce(changed, base));
}

/** A colour or a gradient; undefined for no fill, and for a picture. */
export function fillOf(fill: Found, theme: Theme, own?: string): string | undefined {
  if (fill?.localName === 'pattFill') return colourIn(one(fill, 'bgClr'), theme, own);
  if (fill?.localName !== 'gradFill') return colourIn(fill, theme, own);
  const stops = all(one(fill, 'gsLst'))
    .sort((a, b) => share(a, 'pos') - share(b, 'pos'))
    .map((stop) => `${colourIn(stop, theme, own) ?? 'transparent'} ${share(stop, 'pos') * 100}%`);
  if (stops.length === 0) return undefined;
  return one(fill, 'path')
    ? `radial-gradient(${stops})`
    : `linear-gradient(${degrees(one(fill, 'lin'), 'ang') + 90}deg,${stops})`;
}

/** The theme's fill that a reference names by its number: from 1 those of shapes, from 1001 those of grounds. */
export function themeFill(reference: Found, theme: Theme): string | undefined {
  const number = Number(attribute(reference, 'idx'));
  const fills = all(one(theme.elements, `fmtScheme/${number > 1000 ? 'bgFillStyleLst' : 'fillStyleLst'}`));
  const own = colourIn(reference, theme);
  return number > 0 ? (fillOf(fills[(number % 1000) - 1], theme, own) ?? own) : undefined;
}

export function themeColour(role: string, theme: Theme): string | undefined {
  const named = one(theme.elements, `clrScheme/${attribute(theme.colourMap, role) ?? role}`);
  const colour = one(named, 'srgbClr|sysClr');
  return colour && baseOf(colour, theme);
}

/** Only what has the form of a colour comes through, so that nothing of the file's can become an address. */
function baseOf(colour: Element, theme: Theme, own?: string): string | undefined {
  const value = (colour.localName === 'sysClr' ? systemColour(colour) : attribute(colour, 'val')) ?? '';
  if (colour.localName === 'schemeClr') return value === 'phClr' ? own : themeColour(value, theme);
  if (colour.localName === 'prstClr') return /^[a-z]+$/i.test(value) ? value : undefined;
  return /^[\da-f]{6}$/i.test(value) ? `#${value}` : undefined;
}

/** As the writing program has seen it last. */
function systemColour(colour: Element): string {
  return attribute(colour, 'lastClr') ?? (attribute(colour, 'val') === 'window' ? 'FFFFFF' : '000000');
}

function changed(colour: string, change: Element): string {
  const by = share(change, 'val');
  switch (change.localName) {
    case 'lumMod':
      return `hsl(from ${colour} h s calc(l * ${by}) / alpha)`;
    case 'lumOff':
      return `hsl(from ${colour} h s calc(l + ${by * 100}) / alpha)`;
    case 'tint':
      return `color-mix(in srgb-linear, ${colour} ${by * 100}%, white)`;
    case 'shade':
      return `color-mix(in srgb-linear, ${colour} ${by * 100}%, black)`;
    case 'alpha':
      return `rgb(from ${colour} r g b / ${by})`;
    default:
      return colour;
  }
}
