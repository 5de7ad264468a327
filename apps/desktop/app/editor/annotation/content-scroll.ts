// How far the content of a previewed page is scrolled, and how to scroll it from above: the drawing layer covers the page
// and takes the wheel.
import { reachableDocument } from '../frame/frame-reveal.ts';
import { sendToFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

export interface ContentScroll {
  x(): number;
  y(): number;
  scrollBy(x: number, y: number): void;
  end(): void;
}

/** The element that scrolls the page; null when the shell can't look into the frame. */
export function scrollerOf(frame: HTMLIFrameElement | null): Element | null {
  const doc = frame && reachableDocument(frame);
  if (!doc) return null;
  const deck = doc.querySelector('[data-lumivex-presentation]');
  if (deck && deck.scrollHeight > deck.clientHeight + 1) return deck;
  return doc.scrollingElement ?? doc.documentElement;
}

/** `onScroll` is called after each change. */
export function followScroll(frame: HTMLIFrameElement | null, onScroll: () => void): ContentScroll {
  let told = { x: 0, y: 0 };
  const doc = frame && reachableDocument(frame);
  doc?.addEventListener('scroll', onScroll, { capture: true, passive: true });
  // A frame that the shell can't look into says how far it is scrolled.
  const end = onFrameReport('deck:scroll', (now) => {
    told = now;
    onScroll();
  });
  // It may be scrolled already.
  if (frame && !doc) sendToFrame(frame, 'deck:drive', { scroll: { x: 0, y: 0 } });
  return {
    x: () => scrollerOf(frame)?.scrollLeft ?? told.x,
    y: () => scrollerOf(frame)?.scrollTop ?? told.y,
    scrollBy(x, y) {
      const scroller = scrollerOf(frame);
      if (scroller) scroller.scrollBy({ left: x, top: y, behavior: 'instant' });
      else sendToFrame(frame, 'deck:drive', { scroll: { x, y } });
    },
    end() {
      doc?.removeEventListener('scroll', onScroll, { capture: true });
      end();
    },
  };
}
