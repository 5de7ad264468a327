/** What the table commands ask of the sheet grids. Until these fill it in, a table has neither formulas nor entries. */
import type { StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';

export interface Grids {
  /** The cells of the block that is selected in a grid. */
  gridSelectionCells(): HTMLTableCellElement[];
  activeGridCell(): HTMLTableCellElement | null;
  /** What a sheet shows as its cell while the caret is elsewhere. */
  sheetIdleCell(): HTMLTableCellElement | null;
  /** Takes the person to a cell of a sheet. */
  goToSheetCell(cell: HTMLTableCellElement): void;
  reindexFormulas(table: HTMLTableElement, edit: StructuralEdit): void;

  /** Spare cells that get a look become a part of their sheet: they would be white again after a reload. */
  keepSpareCells(cells: readonly HTMLTableCellElement[]): void;

  /** Runs a change of a sheet's table as one undo step; false, and nothing has run, for any other table. */
  changeSheet(table: HTMLTableElement, label: string, change: () => void): boolean;

  /** Runs a change of words in cells of a live table, as one undo step, and works the table out anew. */
  changeCells(
    table: HTMLTableElement,
    cells: readonly HTMLTableCellElement[],
    label: string,
    change: () => void,
  ): void;

  /** Answers whether the grid took the text. */
  pasteIntoGrid(text: string, cell: HTMLTableCellElement | null): boolean;
  gridCopyPayload(): object | null;
  /** What the next paste in this frame puts into a grid. */
  setGridClipboard(payload: object): void;
  /** Applies a command to the selected block, or to these cells, and records it; false when there are none. */
  applyToGridBlock(command: string, value?: string, cells?: HTMLTableCellElement[]): boolean;

  /** Begins typing in a cell, with the caret behind the text. */
  beginSheetEntry(cell: HTMLTableCellElement, text: string): void;
  /** Types the text into a cell and is done with it. */
  commitSheetEntry(cell: HTMLTableCellElement, text: string): void;
  /** What was typed so far in a cell is in the page. */
  tellSheetEntry(): void;
  handleSheetEntryKey(event: KeyboardEvent, cell: HTMLTableCellElement): void;
  refreshGridSuggestions(cell: HTMLTableCellElement): void;
  refreshFormulaDecorations(cell: HTMLTableCellElement): void;
}

/** The cell around a node whose table calculates; null anywhere else. */
export function liveCellAt(node: Node): HTMLTableCellElement | null {
  const el = node instanceof Element ? node : node.parentElement;
  return el?.closest<HTMLTableCellElement>(`table[${GRID_ATTRS.grid}] :is(td, th)`) ?? null;
}

export const grids: Grids = {
  gridSelectionCells: () => [],
  activeGridCell: () => null,
  sheetIdleCell: () => null,
  goToSheetCell: () => {},
  reindexFormulas: () => {},
  keepSpareCells: () => {},
  changeSheet: () => false,
  changeCells: (_table, _cells, _label, change) => change(),
  pasteIntoGrid: () => false,
  gridCopyPayload: () => null,
  setGridClipboard: () => {},
  applyToGridBlock: () => false,
  beginSheetEntry: () => {},
  commitSheetEntry: () => {},
  tellSheetEntry: () => {},
  handleSheetEntryKey: () => {},
  refreshGridSuggestions: () => {},
  refreshFormulaDecorations: () => {},
};

export function provideGrids(given: Partial<Grids>): void {
  Object.assign(grids, given);
}
