// Which elements of a dialog Tab reaches, and where Tab goes next.

const REACHED_BY_TAB = 'button, [href], input, select, textarea, [tabindex]';

/** The elements that Tab reaches inside a root, in document order. */
export function focusables(root: Element): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(REACHED_BY_TAB)].filter(
    (element) =>
      element.getAttribute('tabindex') !== '-1' &&
      !element.hasAttribute('disabled') &&
      element.getAttribute('aria-hidden') !== 'true' &&
      (element.offsetWidth > 0 || element.offsetHeight > 0 || element === document.activeElement),
  );
}

/** The place that Tab goes to from `place` (-1: from outside the list), around both ends. */
export function nextFocus(place: number, count: number, backwards: boolean): number {
  if (backwards) return place <= 0 ? count - 1 : place - 1;
  return place === -1 || place === count - 1 ? 0 : place + 1;
}
