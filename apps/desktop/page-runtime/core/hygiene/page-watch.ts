/** One watch over everything that comes into the page, for all routines that look at new elements. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

/**
 * Calls `arrived` for each element that a script or an edit adds, not for those inside it, nor for the runtime's. What
 * the parser adds is not told: whoever watches looks at the whole page once, when that is parsed.
 */
export function onElementsAdded(arrived: (el: Element) => void): void {
  if (!listeners.length) whenParsed(watchPage);
  listeners.push(arrived);
}

/** Runs when the page's markup is parsed: now, when it already is. */
export function whenParsed(run: () => void): void {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', run, { once: true });
  else run();
}

const listeners: ((el: Element) => void)[] = [];

function watchPage(): void {
  new MutationObserver((records) => {
    for (const { addedNodes } of records)
      for (const node of addedNodes) if (node instanceof Element) tell(node);
  }).observe(document, { childList: true, subtree: true });
}

function tell(el: Element): void {
  if (el.hasAttribute(OVERLAY_ATTR) || !el.isConnected) return;
  if (el.parentElement?.closest(`[${OVERLAY_ATTR}]`)) return;
  for (const arrived of listeners) {
    try {
      arrived(el);
    } catch (error) {
      console.warn('[hygiene] a new element could not be looked at:', String(error).slice(0, 120));
    }
  }
}
