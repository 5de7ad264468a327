/**
 * Words from elsewhere may have lost the ground that they were written on, or bring a ground for which the page has no
 * ink. All that is pasted can be read where it stands.
 */
import { isGrey } from './unchosen-style.ts';

/** To be called once the markup has all the styles that it keeps. */
export function keepReadable(fragment: DocumentFragment, destination: Element): void {
  const inks = new Map<Node, string>([[fragment, getComputedStyle(destination).color]]);
  const grounds = new Map<Node, string>([[fragment, groundOf(destination)]]);
  const above = (known: ReadonlyMap<Node, string>, el: Element) => {
    for (let at = el.parentNode; at; at = at.parentNode) if (known.has(at)) return known.get(at)!;
    return '';
  };
  for (const el of fragment.querySelectorAll<HTMLElement>(COLOURED)) {
    const { style } = el;
    const ground = style.backgroundColor || above(grounds, el);
    if (style.color && !canBeRead(style.color, ground)) style.color = '';
    const ink = style.color || above(inks, el);
    if (style.backgroundColor && !canBeRead(ink, ground)) style.backgroundColor = '';
    if (style.color) inks.set(el, style.color);
    if (style.backgroundColor) grounds.set(el, style.backgroundColor);
    if (style.length) continue;
    el.removeAttribute('style');
    if (el.localName === 'span' && !el.attributes.length) el.replaceWith(...el.childNodes);
  }
}

const COLOURED = '[style*="color"]:not(svg *, math *)';

function groundOf(place: Element): string {
  for (let at: Element | null = place; at; at = at.parentElement) {
    const ground = getComputedStyle(at).backgroundColor;
    if (!/, 0\)$/.test(ground)) return ground;
  }
  return 'rgb(255, 255, 255)';
}

/** A colour may be faint and chosen: orange is. A grey that is as faint comes from a dark page. */
function canBeRead(ink: string, ground: string): boolean {
  const [one, other] = [lightOf(ink), lightOf(ground)];
  if (one === null || other === null) return true;
  const contrast = (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);
  return contrast >= (isGrey(computedColor(ink)) ? 2 : 1.5);
}

/** From 0 for black to 1 for white, as eyes see it. */
function lightOf(colour: string): number | null {
  const parts = /^rgba?\((\d+), (\d+), (\d+)/.exec(computedColor(colour))?.slice(1);
  if (!parts) return null;
  const [red, green, blue] = parts.map((part) => {
    const share = Number(part) / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}

const colours = new Map<string, string>();
let canvas: CanvasRenderingContext2D | null = null;

/** The form in which a browser tells a colour once it applies. A canvas reads every form, and tells it in one. */
export function computedColor(value: string): string {
  const known = colours.get(value);
  if (known) return known;
  canvas ??= document.createElement('canvas').getContext('2d');
  if (!canvas) return value;
  canvas.fillStyle = value;
  const written = String(canvas.fillStyle);
  const parts = /^#(..)(..)(..)$/
    .exec(written)
    ?.slice(1)
    .map((part) => Number.parseInt(part, 16));
  const computed = parts ? `rgb(${parts.join(', ')})` : written;
  if (colours.size > 500) colours.clear();
  colours.set(value, computed);
  return computed;
}
