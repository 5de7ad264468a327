// The colours that are really seen: see-through ones lie on what is behind them.
import { paintedColor } from '../painted-color.ts';

type Rgba = [red: number, green: number, blue: number, alpha: number];

const PAPER: Rgba = [255, 255, 255, 1];
const behind = new WeakMap<Element, Rgba>();

/** What is painted behind an element's text, as `rgb()`. Of a colour gradient it is the middle. */
export function backdropOf(element: Element): string {
  return css(backdrop(element));
}

/** The element's own background, or null when it paints none. */
export function ownBackground(style: CSSStyleDeclaration): string | null {
  const own = paint(style);
  return own && css(own);
}

/** A colour as it looks there. */
export function seenColor(color: string, element: Element, opacity = 1): string {
  const read = rgba(color);
  // See-through letters show a gradient that is cut to their shape.
  if (!read || read[3] === 0) return '';
  return css(over([read[0], read[1], read[2], read[3] * opacity], backdrop(element)));
}

function backdrop(element: Element): Rgba {
  const known = behind.get(element);
  if (known) return known;
  const around = element.parentElement ? backdrop(element.parentElement) : PAPER;
  const own = paint(getComputedStyle(element));
  const seen = own ? over(own, around) : around;
  behind.set(element, seen);
  return seen;
}

function paint(style: CSSStyleDeclaration): Rgba | null {
  const stops = /gradient\(/.test(style.backgroundImage)
    ? [...style.backgroundImage.matchAll(/(?:rgba?|color|oklch|oklab|lab|lch)\([^()]*\)/g)].flatMap(([stop]) =>
        [rgba(stop) ?? []].filter((read): read is Rgba => read.length === 4),
      )
    : [];
  const isCutToLetters = style.backgroundClip === 'text';
  if (isCutToLetters) return null;
  const seen = stops.filter((stop) => stop[3] > 0.5);
  if (seen.length) {
    const mean = (at: number) => seen.reduce((sum, stop) => sum + stop[at]!, 0) / seen.length;
    return [mean(0), mean(1), mean(2), 1];
  }
  const flat = rgba(style.backgroundColor);
  return flat && flat[3] >= 0.04 ? flat : null;
}

function rgba(color: string): Rgba | null {
  const parts = /^rgba?\(([^)]+)\)/.exec(paintedColor(color))?.[1]?.split(/[\s,/]+/) ?? [];
  const [red, green, blue, alpha = 1] = parts.map(Number);
  return parts.length >= 3 ? [red!, green!, blue!, alpha] : null;
}

function over([red, green, blue, alpha]: Rgba, under: Rgba): Rgba {
  const mix = (top: number, bottom: number) => top * alpha + bottom * (1 - alpha);
  return [mix(red, under[0]), mix(green, under[1]), mix(blue, under[2]), 1];
}

function css([red, green, blue]: Rgba): string {
  return `rgb(${Math.round(red)}, ${Math.round(green)}, ${Math.round(blue)})`;
}
