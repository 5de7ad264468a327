// Which rows of a long table are drawn. The scroll height is capped, as browsers lay out only so much; the scroll
// position is then stretched over the real height.

export const MAX_SCROLL_PX = 8_000_000;

export interface RowWindowInput {
  /** The visible height. */
  viewportPx: number;
  rowPx: number;
  total: number;
  scrollTop: number;
  /** Rows drawn beyond each edge. */
  overscan?: number;
  /** The cap of the scroll height. */
  maxPx?: number;
}

export interface RowWindow {
  first: number;
  /** Included; -1 when there are no rows. */
  last: number;
  topPad: number;
  bottomPad: number;
  totalPx: number;
}

export function rowWindow(opts: RowWindowInput): RowWindow {
  const { viewportPx, rowPx, total, overscan = 20, maxPx = MAX_SCROLL_PX } = opts;
  if (total <= 0) return { first: 0, last: -1, topPad: 0, bottomPad: 0, totalPx: 0 };
  const realPx = total * rowPx;
  const totalPx = Math.min(realPx, maxPx);
  const furthest = Math.max(0, totalPx - viewportPx);
  const scrollTop = Math.min(Math.max(0, opts.scrollTop), furthest);
  const realTop = furthest === 0 ? 0 : (scrollTop / furthest) * Math.max(0, realPx - viewportPx);

  const topRow = Math.floor(realTop / rowPx);
  const first = Math.max(0, topRow - overscan);
  const last = Math.min(total - 1, topRow + Math.ceil(viewportPx / rowPx) + 1 + overscan);
  const scrolledPast = realTop - topRow * rowPx;
  const topPad = Math.max(0, scrollTop - scrolledPast - (topRow - first) * rowPx);
  const bottomPad = Math.max(0, totalPx - topPad - (last - first + 1) * rowPx);
  return { first, last, topPad, bottomPad, totalPx };
}
