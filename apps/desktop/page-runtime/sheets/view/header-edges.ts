/** Where the rows and columns of a sheet are made wider or higher: at the edges of their heads. */
import { headIndex, headsOf, ROW_HEAD_ATTR } from './heads.ts';

export const EDGE_PX = 4;

export interface HeaderEdge {
  kind: 'row' | 'col';
  /** The row or column that the edge ends. */
  index: number;
  table: HTMLTableElement;
  head: HTMLTableCellElement;
}

export function edgeAt(head: HTMLTableCellElement, x: number, y: number): HeaderEdge | null {
  const table = head.closest('table');
  if (!table?.closest('[data-lx-sheet-tab]')) return null;
  const kind = head.hasAttribute(ROW_HEAD_ATTR) ? 'row' : 'col';
  const heads = headsOf(table)[kind === 'row' ? 'numbers' : 'letters'];
  const place = heads.indexOf(head);
  const index = headIndex(head);
  if (place < 0) return null;
  const { top, right, bottom, left } = head.getBoundingClientRect();
  const [toEnd, toStart] = kind === 'row' ? [bottom - y, y - top] : [right - x, x - left];
  if (Math.abs(toEnd) <= EDGE_PX) return { kind, index, table, head };
  if (place > 0 && Math.abs(toStart) <= EDGE_PX)
    return { kind, index: index - 1, table, head: heads[place - 1]! };
  return null;
}
