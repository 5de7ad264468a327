/** The colour of the paper behind a text, for what is laid over it. */
import { parseCssRgba } from '../../editing/session/editing-look.ts';

/** "transparent" where a picture lies behind it. */
export function pageBackground(el: Element): string {
  for (let at: Element | null = el; at; at = at.parentElement) {
    const { backgroundImage, backgroundColor } = getComputedStyle(at);
    if (backgroundImage && backgroundImage !== 'none') return 'transparent';
    if (backgroundColor && backgroundColor !== 'transparent' && !/^rgba\(0, 0, 0, 0\)$/.test(backgroundColor))
      return backgroundColor;
  }
  return '#fff';
}

/** Where the ground can't be told, the one on which the ink can be read. */
export function paperFor(el: Element, ink: string): string {
  const ground = pageBackground(el);
  if (ground !== 'transparent') return ground;
  const { r, g, b } = parseCssRgba(ink) ?? BLACK;
  const light = (0.2126 * r + 0.7152 * g + 0.0722 * b) / 255;
  return light > 0.5 ? '#111113' : '#fff';
}

const BLACK = { r: 0, g: 0, b: 0 };
