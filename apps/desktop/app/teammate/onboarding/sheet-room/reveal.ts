// Scrolls a row of a sheet into view, past what the sheet keeps in place above and below it.
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../../core/log/logger.ts';

type Box = Pick<DOMRect, 'top' | 'bottom'>;

const GAP = 16;
const log = createLogger('tm-onboard');

/** Answers how far it has scrolled; 0 outside of a sheet. */
export function revealInSheet(element: Element, { reason = 'other' }: { reason?: string } = {}): number {
  const sheet = element.closest('.tmo-sheet');
  if (!sheet) return 0;
  const box = scrollerOf(element, sheet);
  const { below, above } = pinsOf(sheet, box);
  const by = revealDelta(element.getBoundingClientRect(), box.getBoundingClientRect(), below, above, GAP);
  if (by !== 0) box.scrollBy({ top: by, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
  log.debug('[sheet-fit] row revealed', { reason, by: Math.round(by) });
  return by;
}

/** Positive to scroll down. What is taller than the room begins at its top. */
export function revealDelta(element: Box, view: Box, pinnedBelow: number, pinnedAbove = 0, gap = 8): number {
  const top = view.top + pinnedAbove;
  const bottom = view.bottom - pinnedBelow;
  if (bottom <= top) return 0;
  const toTop = element.top - top - gap;
  if (element.bottom > bottom) {
    const toBottom = element.bottom - bottom + gap;
    return element.top - toBottom < top ? Math.max(0, toTop) : toBottom;
  }
  return element.top < top ? toTop : 0;
}

/** Only where the sheet scrolls as a whole does anything lie over its rows. */
export function pinsOf(sheet: Element, scroller: Element): { below: number; above: number } {
  if (scroller !== sheet) return { below: 0, above: 0 };
  const foot = sheet.querySelector(':scope > .tmo-foot-slot');
  const top = sheet.querySelector(':scope > .tmo-head .tmo-top');
  const isPinned = top !== null && getComputedStyle(top).position === 'sticky';
  return {
    below: foot?.getBoundingClientRect().height ?? 0,
    above: isPinned ? top.getBoundingClientRect().height : 0,
  };
}

/** The closest box around the row that scrolls. */
function scrollerOf(element: Element, sheet: Element): Element {
  let box = element.parentElement;
  while (box && box !== sheet && !/auto|scroll/.test(getComputedStyle(box).overflowY)) box = box.parentElement;
  return box ?? sheet;
}
