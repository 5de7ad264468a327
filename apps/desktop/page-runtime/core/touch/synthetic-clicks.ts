/** Mouse events made from a finger, for rules that know the mouse only. */

import { placeCaretAtPoint } from '../collaboration/caret-places.ts';

/** A mouse event where the finger is. */
export function __mouseFromTouch(
  type: string,
  { clientX, clientY }: Pick<Touch, 'clientX' | 'clientY'>,
  more: MouseEventInit = {},
): MouseEvent {
  return new MouseEvent(type, {
    bubbles: true,
    cancelable: true,
    composed: true,
    view: window,
    clientX,
    clientY,
    ...more,
  });
}

/** Presses, releases and clicks an element at a point, as the first (1) or the second (2) click of a row. */
export function synthClick(target: Element, x: number, y: number, count: 1 | 2): void {
  const at = { clientX: x, clientY: y };
  target.dispatchEvent(__mouseFromTouch('mousedown', at, { detail: count, buttons: 1 }));
  target.dispatchEvent(__mouseFromTouch('mouseup', at, { detail: count }));
  target.dispatchEvent(__mouseFromTouch('click', at, { detail: count }));
  if (count === 1) return;
  // A real press has put the selection where the pointer is; a double click selects the word there.
  placeCaretAtPoint(x, y);
  target.dispatchEvent(__mouseFromTouch('dblclick', at, { detail: count }));
}
