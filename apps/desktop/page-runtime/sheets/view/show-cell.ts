/** Scrolls no further than it takes to see a cell whole. The heads of a sheet and its frozen cells lie over the others. */
import { FROZEN_ATTR, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { __asInternal } from '../../core/frame/runtime-chrome.ts';
import { addressMapOf } from '../cells/table-views.ts';
import { parseGridFreeze } from './frozen-panes.ts';
import { cornerOf, headsOf } from './heads.ts';

export function showCell(cell: HTMLTableCellElement): void {
  __asInternal(() => {
    cell.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
    const edge = coveredUpTo(cell);
    if (!edge) return;
    const { left, top } = cell.getBoundingClientRect();
    const frozen = cell.getAttribute(FROZEN_ATTR);
    const isFixed = (side: string) => frozen === side || frozen === 'both';
    scrollBy({
      left: isFixed('col') ? 0 : Math.min(0, left - edge.right),
      top: isFixed('row') ? 0 : Math.min(0, top - edge.bottom),
      behavior: 'instant',
    });
  });
}

/** In the window; null for a table without heads. */
function coveredUpTo(cell: HTMLTableCellElement): { right: number; bottom: number } | null {
  const table = cell.closest('table');
  const corner = table && cornerOf(table)?.getBoundingClientRect();
  if (!table || !corner) return null;
  const { rows, cols } = parseGridFreeze(table.getAttribute(GRID_VIEW_ATTRS.freeze));
  const lastCol = cols > 0 && headsOf(table).letters[cols - 1];
  const lastRow = rows > 0 && addressMapOf(table).at[rows - 1]?.[0];
  return {
    right: lastCol ? lastCol.getBoundingClientRect().right : corner.right,
    bottom: lastRow ? lastRow.getBoundingClientRect().bottom : corner.bottom,
  };
}
