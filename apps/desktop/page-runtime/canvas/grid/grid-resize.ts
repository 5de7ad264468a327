import { gridLineOffsets, nearestGridLine } from './grid-lines.ts';
import { applyGridPlacement, type GridChannel, type GridPlacement } from './grid-placement.ts';

/**
 * Gives an element the cells between the edges that a handle has been dragged to. The handle is named by the sides that it
 * moves: "n", "ne", "e" and so on. At least one cell is left; `clampToContainer` keeps to the columns that the grid has.
 */
export function applyGridResize(
  el: HTMLElement,
  handle: string,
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
  let { c1, c2, r1, r2 } = start;
  if (handle.includes('e')) c2 = column(c2);
  if (handle.includes('w')) c1 = column(c1);
  if (handle.includes('s')) r2 = row(r2);
  if (handle.includes('n')) r1 = row(r1);
  if (c2 <= c1) {
    if (handle.includes('w')) c1 = c2 - 1;
    else c2 = c1 + 1;
  }
  if (r2 <= r1) {
    if (handle.includes('n')) r1 = r2 - 1;
    else r2 = r1 + 1;
  }
  c1 = Math.max(1, c1);
  r1 = Math.max(1, r1);
  if (clampToContainer) c2 = Math.min(c2, Math.max(1, cols.length - 1) + 1);
  applyGridPlacement(el, { c1, c2: Math.max(c2, c1 + 1), r1, r2: Math.max(r2, r1 + 1) }, channel);
}
