/** Where something small that belongs to an element of the page opens. */

const MARGIN = 8;
const GAP = 6;

/** In pixels of the window, below the anchor or above it. Null when the anchor has left the page. */
export function placeUnder(
  anchor: Element,
  popUp: HTMLElement,
): { left: number; top: number; origin: 'left top' | 'left bottom' } | null {
  if (!anchor.isConnected) return null;
  const width = popUp.offsetWidth || 260;
  const height = popUp.offsetHeight || 200;
  const at = anchor.getBoundingClientRect();
  const left = Math.max(MARGIN, Math.min(at.left, innerWidth - width - MARGIN));
  const above = at.top - GAP - height;
  if (at.bottom + GAP + height > innerHeight - MARGIN && above >= MARGIN) {
    return { left, top: above, origin: 'left bottom' };
  }
  return { left, top: at.bottom + GAP, origin: 'left top' };
}
