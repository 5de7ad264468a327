/** Sizes on slides are hundredths of the slide's width (cqw), so that a slide looks the same at every size. */
import { layoutContextFor } from '../layout-contexts.ts';

/** Pixels on a slide in the slide's own unit; any other length, and any other place, stays as it is. */
export function sizeForContract(el: Element, length: string): string {
  const [, pixels] = /^(-?[\d.]+)px\s*$/i.exec(length) ?? [];
  const context = pixels && Number.isFinite(+pixels) ? layoutContextFor(el) : null;
  if (context?.profile.coordinate !== 'absolute-percent') return length;
  // What lies in a drawing on a slide is measured by the slide, too.
  const width = (el.closest('[data-lumivex-slide]') ?? context.container).clientWidth;
  return width < 1 ? length : `${round((+pixels! / width) * 100)}cqw`;
}

/** A size on the screen as people read it: a slide is so wide for them at every zoom. Elsewhere it stays as it is. */
export function sizeOnSlide(el: Element, length: string): string {
  return scaled(length, 1 / slidePixel(el));
}

/** The way back, for a size that somebody has typed. */
export function sizeOnScreen(el: Element, length: string): string {
  return scaled(length, slidePixel(el));
}

/** How large the slide's text is, for what is added to it. */
export function slideTextSize(slide: HTMLElement): string {
  try {
    const shown = slide.getBoundingClientRect().width;
    const zoom = shown && slide.offsetWidth ? shown / slide.offsetWidth : 1;
    const text = slide.querySelector('[data-lumivex-box] :is(p, li)');
    const sample = text ?? slide.querySelector('[data-lumivex-box] :is(h1, h2, h3)');
    const size = sample ? Number.parseFloat(getComputedStyle(sample).fontSize) * (text ? 1 : HEADING_SHARE) : 0;
    const share = (size * zoom * 100) / shown;
    if (size && Number.isFinite(share)) return `${Math.min(8, Math.max(1.2, share)).toFixed(2)}cqw`;
  } catch {
    // What can't be measured has the usual size.
  }
  return '2.6cqw';
}

/** Of a heading's size, what the text below it would have. */
const HEADING_SHARE = 0.66;

const SLIDE_WIDTH = 1280;

function slidePixel(el: Element): number {
  return (el.closest('[data-lumivex-slide]')?.clientWidth ?? 0) / SLIDE_WIDTH || 1;
}

function scaled(length: string, by: number): string {
  const [, pixels] = by === 1 ? [] : (/^([\d.]+)px\s*$/i.exec(length) ?? []);
  return pixels ? `${Number(pixels) * by}px` : length;
}

function round(value: number): number {
  return Math.round(value * 100) / 100;
}
