/**
 * Lengths of placed boxes. A page says where a box stands in percent of its container or in pixels, and a gesture
 * answers in the same unit: what was written in percent still grows and shrinks with the slide.
 */
import { writtenStyle } from '#shared/page/dom/written-style.ts';

/** What the coordinates of a box count from, in pixels of the page. */
export interface Container {
  width: number;
  height: number;
  /** Pixels of the screen for each pixel of the page: a container may be drawn smaller than it is. */
  scale: number;
}

/** A box in pixels of the page, as its styles give it: before it is turned, and without its margins. */
export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Null for what no other element places. */
export function containerOf(el: HTMLElement): Container | null {
  const parent = el.offsetParent;
  if (!(parent instanceof HTMLElement)) return null;
  const isWindow = parent === document.body && getComputedStyle(parent).position === 'static';
  const { clientWidth, clientHeight } = isWindow ? document.documentElement : parent;
  const drawn = parent.getBoundingClientRect().width / parent.offsetWidth;
  return {
    width: clientWidth || 1,
    height: clientHeight || 1,
    scale: Number.isFinite(drawn) && Math.abs(drawn - 1) > 0.01 && drawn > 0 ? drawn : 1,
  };
}

/** The exact place and size, which `offsetLeft` and its like round. */
export function boxIn(el: HTMLElement): Box {
  const style = getComputedStyle(el);
  const place = (value: string, offset: number, margin: string) => {
    const px = parseFloat(value);
    return Number.isFinite(px) ? px : offset - (parseFloat(margin) || 0);
  };
  const size = (side: 'width' | 'height', offset: number) => {
    const px = parseFloat(style[side]);
    return Number.isFinite(px) ? px + aroundContent(style, side) : offset;
  };
  return {
    left: place(style.left, el.offsetLeft, style.marginLeft),
    top: place(style.top, el.offsetTop, style.marginTop),
    width: size('width', el.offsetWidth),
    height: size('height', el.offsetHeight),
  };
}

/** A length as the element's own style would write it. What it doesn't set yet is written in percent. */
export function lengthFor(el: Element, side: keyof Box, px: number, { width, height }: Container): string {
  const written = writtenStyle(el, side);
  if (written && written !== 'auto' && !written.endsWith('%')) return `${Math.round(px)}px`;
  return percentOf(px, side === 'left' || side === 'width' ? width : height);
}

export function percentOf(px: number, whole: number): string {
  return `${((px / (whole || 1)) * 100).toFixed(3)}%`.replace(/^-(0\.000%)$/, '$1');
}

/** The width or height to write so that the border of the box comes to this size. */
export function writtenSize(el: Element, side: 'width' | 'height', px: number): number {
  return Math.max(0, px - aroundContent(getComputedStyle(el), side));
}

/** How far from its coordinates the border of a box is drawn: by its margins, and where its transform moves it. */
export function drawnShift(el: Element): { x: number; y: number } {
  const { marginLeft, marginTop, transform } = getComputedStyle(el);
  const { e, f } = new DOMMatrixReadOnly(transform);
  return { x: (parseFloat(marginLeft) || 0) + e, y: (parseFloat(marginTop) || 0) + f };
}

/** What the border and the padding add to a size that counts without them. */
function aroundContent(style: CSSStyleDeclaration, side: 'width' | 'height'): number {
  if (style.boxSizing === 'border-box') return 0;
  const [start, end] = side === 'width' ? (['Left', 'Right'] as const) : (['Top', 'Bottom'] as const);
  const around = [`padding${start}`, `padding${end}`, `border${start}Width`, `border${end}Width`] as const;
  return around.reduce((sum, name) => sum + (parseFloat(style[name]) || 0), 0);
}
