// Where the folders open that a destination is chosen from.

export const WIDTH = 320;
const MARGIN = 16;

export interface PickerBox {
  left: number;
  top?: number;
  bottom?: number;
}

/** On the side of the anchor that has more room, and never over the window's edge. */
export function pickerBox(
  anchor: Pick<DOMRect, 'left' | 'top' | 'bottom'>,
  { innerWidth, innerHeight }: Pick<Window, 'innerWidth' | 'innerHeight'>,
): PickerBox {
  const shift = Math.min(0, innerWidth - MARGIN - (anchor.left + WIDTH));
  const left = anchor.left + shift;
  return innerHeight - anchor.bottom > anchor.top
    ? { left, top: anchor.bottom }
    : { left, bottom: innerHeight - anchor.top };
}
