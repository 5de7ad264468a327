/** Drawn from data or by a formula: what is written into it is gone with the next drawing. */
export function isDynamicElement(el: Element): boolean {
  return el.closest(DRAWN_FROM_DATA) !== null;
}

const DRAWN_FROM_DATA = '[data-veskarune-data-view], [data-lx-dataset], [data-lx-viz] svg *';
