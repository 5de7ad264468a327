/**
 * Words from elsewhere may have lost the ground that they were written on, or bring a ground for which the page has no
 * ink. All that is pasted can be read where it stands.
 */
import { isGrey } from './unchosen-style.ts';

/** To be called once the markup has all the styles that it keeps. */
export function keepReadable(fragment: DocumentFragment, destination: Element): void {
  const coloured = [...fragment.querySelectorAll<HTMLElement>('[style*="color"]:not(svg *, math *)')];
  if (!coloured.length) return;
  const ink = getComputedStyle(destination).color;
  const ground = groundOf(destination);
  const dropFaintInks = () => {
    for (const el of coloured)
      if (el.style.color && !canBeRead(el.style.color, nearest(el, 'backgroundColor') || ground))
        el.style.color = '';
  };
  dropFaintInks();
  for (const el of coloured) {
    const own = holderOf(el, 'backgroundColor') === el ? el.style.backgroundColor : '';
    if (own && !canBeRead(ink, own) && holdsPlainWords(el)) el.style.backgroundColor = '';
  }
  // Other words of such a ground may have had a light ink.
  dropFaintInks();
  for (const el of coloured) {
    if (el.style.length) continue;
    el.removeAttribute('style');
    if (el.localName === 'span' && !el.attributes.length) el.replaceWith(...el.childNodes);
  }
}

/** Whether words stand on its ground that have no ink of their own. */
function holdsPlainWords(el: HTMLElement): boolean {
  const texts = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const around = texts.currentNode.textContent!.trim() ? texts.currentNode.parentElement : null;
    if (around && !nearest(around, 'color') && holderOf(around, 'backgroundColor') === el) return true;
  }
  return false;
}

type Colour = 'color' | 'backgroundColor';

function holderOf(el: HTMLElement, colour: Colour): HTMLElement | null {
  let at: HTMLElement | null = el;
  while (at && (!at.style?.[colour] || (colour === 'backgroundColor' && isSheer(at.style[colour]))))
    at = at.parentElement;
  return at;
}

/** Through a touch of grey, as sites have it behind code, the ground below is what the words stand on. */
function isSheer(ground: string): boolean {
  return Number(/^rgba\(.*, ([\d.]+)\)$/.exec(computedColor(ground))?.[1] ?? 1) < 0.5;
}

function nearest(el: HTMLElement, colour: Colour): string {
  return holderOf(el, colour)?.style[colour] ?? '';
}

function groundOf(place: Element): string {
  for (let at: Element | null = place; at; at = at.parentElement) {
    const ground = getComputedStyle(at).backgroundColor;
    if (!isSheer(ground)) return ground;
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
