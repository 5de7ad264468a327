export interface RowsInView {
  total: number;
  /** The height of one. */
  rowH: number;
  scrollTop: number;
  viewH: number;
  /** How many more are drawn at each end. */
  overscan?: number;
}

/** The rows to draw of a long list: from the first up to, but not including, the second. */
export function windowRows({ total, rowH, scrollTop, viewH, overscan = 6 }: RowsInView): {
  from: number;
  to: number;
} {
  if (total <= 0 || rowH <= 0) return { from: 0, to: 0 };
  const [top, height] = [Math.max(0, scrollTop), Math.max(0, viewH)];
  // A list that has got shorter may still be scrolled to beyond its end.
  const lastFull = Math.max(0, total - Math.ceil(height / rowH));
  const first = Math.min(Math.floor(top / rowH), lastFull);
  const last = Math.ceil((top + height) / rowH);
  return { from: Math.max(0, first - overscan), to: Math.min(total, last + overscan) };
}
