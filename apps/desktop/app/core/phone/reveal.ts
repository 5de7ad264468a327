// Keeps the field that a person types in above the keyboard, by scrolling the box that it lies in.
import { isTextEntry } from './typing.ts';

/** A box that is lifted whole to the top of what can be seen, when a field inside it takes the focus. */
const REVEAL_BOX = '[data-keyboard-reveal]';
const MARGIN_PX = 12;

export function revealBoxOf(element: Element): HTMLElement | null {
  return element.closest<HTMLElement>(REVEAL_BOX);
}

/** True when it moved something. */
export function revealFocusedField(page: Document, view: Window): boolean {
  const field = page.activeElement;
  if (!field || field === page.body || !isTextEntry(field)) return false;
  const box = revealBoxOf(field);
  if (box) return liftToTop(box, view);
  const scroller = scrollerOf(field);
  return scroller !== null && scrollBy(scroller, revealDelta(withSubmit(field), view.innerHeight));
}

export function liftToTop(box: Element, view: Window): boolean {
  const scroller = scrollerOf(box);
  if (!scroller) return false;
  const seenFrom = Math.max(scroller.getBoundingClientRect().top, view.visualViewport?.offsetTop ?? 0);
  return scrollBy(scroller, box.getBoundingClientRect().top - seenFrom - MARGIN_PX);
}

/** How far to scroll so that a span lies within the height; its top counts more than its foot. */
export function revealDelta({ top, bottom }: Pick<DOMRect, 'top' | 'bottom'>, height: number): number {
  if (top < MARGIN_PX) return top - MARGIN_PX;
  const below = bottom + MARGIN_PX - height;
  return below > 0 ? Math.min(below, top - MARGIN_PX) : 0;
}

/** The nearest ancestor that can be scrolled down. */
export function scrollerOf(element: Element): HTMLElement | null {
  for (let box = element.parentElement; box && box !== box.ownerDocument.body; box = box.parentElement) {
    if (box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY)) return box;
  }
  return null;
}

/** The field with the button that sends it, as far as both fit into a glance. */
function withSubmit(field: Element): Pick<DOMRect, 'top' | 'bottom'> {
  const own = field.getBoundingClientRect();
  const submit = field.closest('form')?.querySelector('[type="submit"]')?.getBoundingClientRect();
  const isNear = submit && submit.height > 0 && submit.top >= own.top && submit.bottom - own.bottom < 120;
  return { top: own.top, bottom: isNear ? Math.max(own.bottom, submit.bottom) : own.bottom };
}

function scrollBy(scroller: HTMLElement, distance: number): boolean {
  if (Math.abs(distance) < 1) return false;
  const before = scroller.scrollTop;
  scroller.scrollTop += distance;
  return scroller.scrollTop !== before;
}
