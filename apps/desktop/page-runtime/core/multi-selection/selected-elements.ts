/** Which elements are selected together, where they stand, and whether more are being gathered. */

/** A running marquee or lasso. */
export interface SelectMode {
  cancel(): void;
}

export let multiSelectedElements: Element[] = [];

/** For the multi-selection itself, which draws and reports every change. */
export function keepMultiSelected(els: Element[]): void {
  multiSelectedElements = els;
}

export let multiSelectMarquee: SelectMode | null = null;

export function setMultiSelectMarquee(mode: SelectMode | null): void {
  multiSelectMarquee = mode;
}

/** Ends a running mode without a word to the shell. */
export function cancelMultiSelectMode(): void {
  multiSelectMarquee?.cancel();
  multiSelectMarquee = null;
}

/** The box around all selected elements, in viewport pixels. */
export function computeMultiUnionViewportRect(): {
  left: number;
  top: number;
  width: number;
  height: number;
} | null {
  const boxes = multiSelectedElements
    .filter((el) => document.body.contains(el))
    .map((el) => el.getBoundingClientRect())
    .filter((box) => box.width || box.height);
  if (!boxes.length) return null;
  const left = Math.min(...boxes.map((box) => box.left));
  const top = Math.min(...boxes.map((box) => box.top));
  return {
    left,
    top,
    width: Math.max(2, Math.max(...boxes.map((box) => box.right)) - left),
    height: Math.max(2, Math.max(...boxes.map((box) => box.bottom)) - top),
  };
}
