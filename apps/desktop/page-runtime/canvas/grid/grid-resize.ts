import { edgesOf, type ResizeHandle } from '../placing/resize-box.ts';
import type { GridResizer } from '../placing/resize-gesture.ts';
import { gridLineOffsets, nearestGridLine } from './grid-lines.ts';
import {
  applyGridPlacement,
  type GridChannel,
  type GridPlacement,
  gridChannelFor,
  readGridPlacement,
} from './grid-placement.ts';

/** Sizes a box from the cells that it has now. */
export const gridResizer: GridResizer = (el) => {
  const start = readGridPlacement(el);
  const container = el.parentElement;
  if (!start || !container) return null;
  const channel = gridChannelFor(el, start);
  return (handle, dx, dy) => applyGridResize(el, handle, dx, dy, start, channel, container, true);
};

/**
 * Gives an element the cells between the edges that a handle has been dragged to. At least one cell is left;
 * `clampToContainer` keeps to the columns that the grid has.
 */
export function applyGridResize(
  el: HTMLElement,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  start: GridPlacement,
  channel: GridChannel,
  container: Element,
  clampToContainer: boolean,
): void {
  const { cols, rows, colPitch, rowPitch } = gridLineOffsets(container);
  const column = (line: number) => nearestGridLine(cols, (cols[line - 1] ?? 0) + dx, colPitch);
  const row = (line: number) => nearestGridLine(rows, (rows[line - 1] ?? 0) + dy, rowPitch);
  const edges = edgesOf(handle);
  let { c1, c2, r1, r2 } = start;
  if (edges.right) c2 = column(c2);
  if (edges.left) c1 = column(c1);
  if (edges.bottom) r2 = row(r2);
  if (edges.top) r1 = row(r1);
  if (c2 <= c1) {
    if (edges.left) c1 = c2 - 1;
    else c2 = c1 + 1;
  }
  if (r2 <= r1) {
    if (edges.top) r1 = r2 - 1;
    else r2 = r1 + 1;
  }
  c1 = Math.max(1, c1);
  r1 = Math.max(1, r1);
  if (clampToContainer) c2 = Math.min(c2, Math.max(1, cols.length - 1) + 1);
  applyGridPlacement(el, { c1, c2: Math.max(c2, c1 + 1), r1, r2: Math.max(r2, r1 + 1) }, channel);
}
