// Which cell covers which place of a grid. A merged cell covers a rectangle and answers at its top left place; letters
// and row numbers of references count places, not cells.
import type { CellAddress } from '../formula/values.ts';
import type { GridIO } from './grid-io.ts';

export interface GridAddressMap<Cell> {
  /** Row by row; null where no cell reaches. */
  at: (Cell | null)[][];
  /** The top left place of each cell, in reading order. */
  anchor: Map<Cell, CellAddress>;
}

/** How many rows and columns a cell covers. */
export interface CellExtent {
  rows: number;
  cols: number;
}

export function buildGridAddressMap<Cell>(
  rows: readonly (readonly Cell[])[],
  extentOf: (cell: Cell) => CellExtent,
): GridAddressMap<Cell> {
  const at: (Cell | null)[][] = rows.map(() => []);
  let width = 0;
  for (const [row, cells] of rows.entries()) {
    let col = 0;
    for (const cell of cells) {
      while (at[row]![col]) col++;
      const { rows: height, cols } = extentOf(cell);
      for (let r = row; r < row + height; r++) {
        at[r] ??= [];
        for (let c = col; c < col + cols; c++) at[r]![c] = cell;
      }
      col += cols;
    }
  }
  for (const slots of at) width = Math.max(width, slots.length);
  const anchor = new Map<Cell, CellAddress>();
  for (const [row, slots] of at.entries()) {
    for (let col = 0; col < width; col++) {
      const cell = (slots[col] ??= null);
      if (cell && !anchor.has(cell)) anchor.set(cell, { row, col });
    }
  }
  return { at, anchor };
}

export function gridAddressMapOf<Table, Cell>(io: GridIO<Table, Cell>, table: Table): GridAddressMap<Cell> {
  return mapOfRows(io.rows(table), io.attr);
}

export function mapOfRows<Cell>(
  rows: readonly (readonly Cell[])[],
  attr: (cell: Cell, name: string) => string | null,
): GridAddressMap<Cell> {
  // A span may be written longer than its table.
  return buildGridAddressMap(rows, (cell) => ({
    rows: Math.min(spanIn(attr(cell, 'rowspan'), MOST_ROWS), rows.length),
    cols: spanIn(attr(cell, 'colspan'), MOST_COLUMNS),
  }));
}

/** As HTML reads it: anything but a whole number from 1 on counts as 1. */
export function spanIn(text: string | null, most: number): number {
  if (text === null) return 1;
  const span = Number.parseInt(text, 10);
  return span >= 1 ? Math.min(span, most) : 1;
}

const MOST_ROWS = 65_534;
const MOST_COLUMNS = 1000;
