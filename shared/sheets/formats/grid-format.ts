// The number formats that cells and columns carry.
import { GRID_NUMBER_FORMATS, type GridNumberFormat } from '../../page/format/document-values.ts';
import type { GridIO } from '../grid/grid-io.ts';
import { GRID_VIEW_ATTRS } from '../grid-attrs.ts';

export interface GridFormat {
  kind: GridNumberFormat;
  /** A currency's code, such as "USD". */
  currency?: string;
  /** From 0 to 10. */
  decimals?: number;
}

/**
 * Hours that were added up: 38:45 of a week, and not a quarter to three in the afternoon. A time has no decimals; that it says so tells the
 * two apart.
 */
export const ADDED_HOURS: GridFormat = { kind: 'time', decimals: 0 };

export function showsAddedHours({ kind, decimals }: GridFormat): boolean {
  return kind === ADDED_HOURS.kind && decimals === ADDED_HOURS.decimals;
}

/** Null for a kind that there isn't. Decimals that can't be are left out. */
export function parseGridFormat(
  kind: string | null,
  currency: string | null,
  decimals: string | null,
): GridFormat | null {
  if (!GRID_NUMBER_FORMATS.some((known) => known === kind)) return null;
  const format: GridFormat = { kind: kind as GridNumberFormat };
  if (currency) format.currency = currency;
  const places = decimals ? Number(decimals) : Number.NaN;
  if (places >= 0 && places <= 10) format.decimals = Math.floor(places);
  return format;
}

/** The formats of a table's cells: their own, else their columns'. */
export function formatsIn<Table, Cell, Column>(
  io: GridIO<Table, Cell, Column>,
  table: Table,
): (cell: Cell, col: number) => GridFormat | null {
  const ofColumns = new Map<number, GridFormat | null>();
  const ofColumn = (col: number) => {
    let format = ofColumns.get(col);
    if (format === undefined) {
      const column = io.col(table, col);
      ofColumns.set(col, (format = column && formatOn(io, column)));
    }
    return format;
  };
  return (cell, col) => formatOn(io, cell) ?? ofColumn(col);
}

export function formatOn<Table, Cell, Column>(
  io: GridIO<Table, Cell, Column>,
  element: Cell | Column,
): GridFormat | null {
  const kind = io.attr(element, GRID_VIEW_ATTRS.format);
  if (kind === null) return null;
  return parseGridFormat(
    kind,
    io.attr(element, GRID_VIEW_ATTRS.currency),
    io.attr(element, GRID_VIEW_ATTRS.decimals),
  );
}
