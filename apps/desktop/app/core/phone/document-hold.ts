// Scrolling happens inside the app's screens. When the web view scrolls the document itself, as it does for its
// keyboard, the document goes back to its corner and the screen inside moves instead.
import { liftToTop, revealBoxOf, revealDelta, scrollerOf } from './reveal.ts';
import { isTextEntry } from './typing.ts';

export const SETTLE_MS = 120;
/** A focus that comes this soon after a touch was meant by it. */
export const TOUCH_FOCUS_MS = 700;
/** Until the keyboard has come up. */
export const LIFT_AGAIN_MS = 350;

/** Works until the function that it answers is called. */
export function holdDocumentAtTop(view: Window = window): () => void {
  const page = view.document;
  const stop = new AbortController();
  const { signal } = stop;
  let settling: ReturnType<typeof setTimeout> | undefined;
  let lifting: ReturnType<typeof setTimeout> | undefined;
  let touchedAt = Number.NEGATIVE_INFINITY;

  const settleSoon = () => {
    clearTimeout(settling);
    settling = setTimeout(() => settleDocumentScroll(view), SETTLE_MS);
  };
  const noteTouch = () => {
    touchedAt = performance.now();
  };
  const liftOnFocus = () => {
    const field = page.activeElement;
    const box = field && isTextEntry(field) ? revealBoxOf(field) : null;
    if (!box || !isTouched(view) || performance.now() - touchedAt > TOUCH_FOCUS_MS) return;
    liftToTop(box, view);
    clearTimeout(lifting);
    lifting = setTimeout(() => page.activeElement === field && liftToTop(box, view), LIFT_AGAIN_MS);
  };
  view.addEventListener('scroll', settleSoon, { signal, passive: true });
  view.visualViewport?.addEventListener('resize', settleSoon, { signal });
  for (const name of ['touchstart', 'pointerdown']) {
    page.addEventListener(name, noteTouch, { signal, capture: true, passive: true });
  }
  page.addEventListener('focusin', liftOnFocus, { signal });
  return () => {
    stop.abort();
    clearTimeout(settling);
    clearTimeout(lifting);
  };
}

/** False when the document was where it belongs. What the person sees stays where it is. */
export function settleDocumentScroll(view: Window): boolean {
  const moved = view.scrollY;
  if (!moved && !view.scrollX) return false;
  const field = view.document.activeElement;
  const focused = field === view.document.body ? null : field;
  const box = focused && revealBoxOf(focused);
  const target = box ?? focused;
  const scroller = target && scrollerOf(target);
  view.scrollTo(0, 0);
  if (!scroller) return true;
  scroller.scrollTop += moved;
  if (box) liftToTop(box, view);
  else {
    const height = view.visualViewport?.height ?? view.innerHeight;
    scroller.scrollTop += revealDelta(target.getBoundingClientRect(), height);
  }
  return true;
}

function isTouched(view: Window): boolean {
  return typeof view.matchMedia === 'function' && view.matchMedia('(pointer: coarse)').matches;
}
