/** What the core asks of the sheet grids. Until they fill it in, a table is a table. */
import type { TableCellMenu } from '#shared/frame/element-selection.ts';
import type { SheetCellsOp } from '#shared/page/edit-operation.ts';

export interface Sheets {
  padSheetRows(): void;
  paintSheetHeads(): void;
  /** Without a cell the formula bar is empty. */
  refreshFormulaBar(cell: Element | null): void;
  /** What is typed there goes into its cell. */
  takeBarText(): void;
  /** The widths are saved only when the page opens. */
  autoFitSheetColumns(isOpening?: boolean): void;
  /** Adds spare rows while a sheet scrolls. */
  growScrolledSheet(event: Event): void;

  gridCellOf(el: Element): HTMLTableCellElement | null;
  /** The cell that takes what is typed for a grid cell. */
  sheetEntryCell(el: Element): HTMLTableCellElement | null;
  /** Opens the selected cell, or the first one, when nothing else in the page takes the keys. */
  typeOnInCell(): void;
  /** While a formula is written, a press on another cell puts that cell into it. */
  beginFormulaRangeDrag(event: MouseEvent): boolean;
  /** What a context menu offers for a cell. */
  cellMenuFor(cell: HTMLTableCellElement): TableCellMenu | undefined;
  sheetTouchTap(cell: Element, doubleTap: boolean): void;
  /** Fits a column at its header's edge, or opens a cell; answers whether the double click was for a grid. */
  gridDoubleClick(event: MouseEvent): boolean;
  /** `ack` is the last report that the shell knew when it took them in: what the person has told since is newer. */
  applyRemoteSheetCells(table: Element, op: SheetCellsOp, ack: string | null | undefined): void;
  /** A newer version of the page has come, and `ack` is the last report in it: cells that were told since are told again. */
  bringBackUnheard(ack: string | null | undefined): void;
  /** Before a newer version comes, in which the row of a cell in hand may stand elsewhere. Answers what is to be done then. */
  holdRowOfEntry(): () => void;
  /** Figures in a document's tables have changed without being typed: what is worked out from them follows. */
  followFigures(): void;
  /** A newer version of the page has come: its formulas may show what two people have made of them at once. */
  settleResults(): void;
}

export const sheets: Sheets = {
  padSheetRows: () => {},
  paintSheetHeads: () => {},
  refreshFormulaBar: () => {},
  takeBarText: () => {},
  autoFitSheetColumns: () => {},
  growScrolledSheet: () => {},
  gridCellOf: () => null,
  sheetEntryCell: () => null,
  typeOnInCell: () => {},
  beginFormulaRangeDrag: () => false,
  cellMenuFor: () => undefined,
  sheetTouchTap: () => {},
  gridDoubleClick: () => false,
  applyRemoteSheetCells: () => {},
  bringBackUnheard: () => {},
  holdRowOfEntry: () => () => {},
  followFigures: () => {},
  settleResults: () => {},
};

export function provideSheets(given: Partial<Sheets>): void {
  Object.assign(sheets, given);
}
