// How the engine reaches a table. The page runtime offers the live table, the main process one of parsed HTML; the
// engine knows neither.

import { GRID_ATTRS } from '../grid-attrs.ts';

/** Everything that is written goes through the last three of the cell operations, so that they can count. */
export interface GridIO<Table, Cell, Column = unknown> {
  /** Head, body and foot rows, each as its cells; without what the editor draws around a sheet. */
  rows(table: Table): readonly (readonly Cell[])[];
  text(cell: Cell): string;
  attr(element: Cell | Column, name: string): string | null;
  /** Answers whether the text was another one. */
  writeText(cell: Cell, text: string): boolean;
  setAttr(element: Cell | Column, name: string, value: string): void;
  removeAttr(element: Cell | Column, name: string): void;
  /** The rows with `hidden`, by their index among `rows`. */
  hiddenRows(table: Table): ReadonlySet<number>;
  /** The language that governs the table. */
  lang(table: Table): string;
  /** The column element that covers a column. */
  col(table: Table, index: number): Column | null;
}

/** What a cell holds for the engine: its stored value in full, else its text. */
export function gridCellText<Table, Cell>(io: GridIO<Table, Cell>, cell: Cell): string {
  return io.attr(cell, GRID_ATTRS.value) ?? io.text(cell).trim();
}
