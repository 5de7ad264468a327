// A long page is pictured piece by piece while it is scrolled. What follows the reader is held where it stood when the
// page was measured, or it would be on every slide.
import { force } from '../forced-style.ts';

export function holdBars(): void {
  for (const element of document.body.querySelectorAll<HTMLElement>('*')) {
    const { position } = getComputedStyle(element);
    if (position === 'sticky') force(element, { position: 'relative', inset: 'auto' });
    else if (position === 'fixed') {
      const { left, top, width, height } = element.getBoundingClientRect();
      const size = { 'box-sizing': 'border-box', width: `${width}px`, height: `${height}px`, margin: '0' };
      force(element, { ...size, position: 'absolute', inset: '0 auto auto 0' });
      const now = element.getBoundingClientRect();
      force(element, { left: `${left - now.left}px`, top: `${top - now.top}px` });
    }
  }
}

/** Answers where the page stands then: it can't go further than its end. */
export function scrollDownTo(y: number): number {
  scrollTo({ top: y, behavior: 'instant' });
  return scrollY;
}
