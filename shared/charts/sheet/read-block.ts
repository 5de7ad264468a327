// The cells from which a sheet's chart is drawn, in the page that is open as in the one that is saved.

import type { GridRect } from '../../sheets/formula/values.ts';
import type { GridAddressMap } from '../../sheets/grid/address-map.ts';
import type { GridIO } from '../../sheets/grid/grid-io.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '../../sheets/grid-attrs.ts';
import { numberOf } from '../table/chart-rows.ts';
import type { SheetBlock, SheetBlockCell } from './chart-data.ts';

/** Without the rows that a filter hides. The first row, which may hold the names, is always there. */
export function readSheetBlock<Table, Cell>(
  io: GridIO<Table, Cell>,
  table: Table,
  { at, anchor }: GridAddressMap<Cell>,
  { r0, c0, r1, c1 }: GridRect,
): SheetBlock {
  const hidden = io.hiddenRows(table);
  return at.slice(r0, r1 + 1).flatMap((slots, below) => {
    const row = r0 + below;
    if (row > r0 && hidden.has(row)) return [];
    const cells = slots.slice(c0, c1 + 1).map((cell, right) => {
      const place = cell && anchor.get(cell);
      return cell && place?.row === row && place.col === c0 + right ? readCell(io, cell) : EMPTY;
    });
    return [cells];
  });
}

const EMPTY: SheetBlockCell = { text: '', number: null };

function readCell<Table, Cell>(io: GridIO<Table, Cell>, cell: Cell): SheetBlockCell {
  const text = io.text(cell).trim();
  if (!text) return EMPTY;
  const raw = io.attr(cell, GRID_ATTRS.value);
  const format = io.attr(cell, GRID_VIEW_ATTRS.format);
  const formula = io.attr(cell, GRID_ATTRS.formula);
  return { text, number: numberOf({ text, raw, format, formula }) };
}
