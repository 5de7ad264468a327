// Where a menu opens beside its anchor, so that it stays inside the window.

export interface MenuAnchor {
  el?: Element | null;
  align?: 'left' | 'right' | 'center';
  above?: boolean;
  /** A point, used when there is no element: the pointer's place, say. */
  x?: number;
  y?: number;
  /** The element that opened a menu anchored to a point. */
  trigger?: Element | null;
  /** The least distance to the window's edges, in place of the usual one. */
  margin?: number;
  /** It never lies over its element: where it is too tall, it is to scroll. */
  isBeside?: boolean;
}

export interface Size {
  width: number;
  height: number;
}

export interface MenuPlace {
  left: number;
  top: number;
  /** The corner that the menu grows from. */
  origin: string;
  maxHeight?: number;
}

/** The least distance to every edge of the window. */
export const MARGIN = 8;
const GAP = 6;

export function placeMenu(natural: Size, view: Size, anchor: MenuAnchor): MenuPlace {
  const box = anchor.el?.getBoundingClientRect();
  const maxHeight =
    box && anchor.isBeside ? Math.max(box.top, view.height - box.bottom) - GAP - MARGIN : undefined;
  const menu = { ...natural, height: Math.min(natural.height, maxHeight ?? Infinity) };
  const wanted = box ? besideElement(menu, view, anchor, box) : besidePoint(menu, view, anchor);
  const { margin = MARGIN } = anchor;
  const held = (value: number, room: number, size: number): number =>
    Math.max(margin, Math.min(value, room - size - margin));
  return {
    left: held(wanted.left, view.width, menu.width),
    top: held(wanted.top, view.height, menu.height),
    origin: `${wanted.align} ${wanted.above ? 'bottom' : 'top'}`,
    maxHeight,
  };
}

interface Wanted {
  left: number;
  top: number;
  align: 'left' | 'right' | 'center';
  above: boolean;
}

function besideElement(menu: Size, view: Size, anchor: MenuAnchor, box: DOMRect): Wanted {
  const align = anchor.align ?? 'left';
  const left = {
    left: box.left,
    right: box.right - menu.width,
    center: box.left + (box.width - menu.width) / 2,
  }[align];
  const over = box.top - menu.height - GAP;
  const under = box.bottom + GAP;
  const above = anchor.above || (under + menu.height > view.height - MARGIN && over >= MARGIN);
  return { left, top: above ? over : under, align, above };
}

function besidePoint(menu: Size, view: Size, { x = 0, y = 0 }: MenuAnchor): Wanted {
  const fromRight = x + menu.width > view.width - MARGIN;
  const above = y + menu.height > view.height - MARGIN;
  return {
    left: fromRight ? Math.max(MARGIN, x - menu.width) : x,
    top: above ? Math.max(MARGIN, y - menu.height) : y,
    align: fromRight ? 'right' : 'left',
    above,
  };
}
