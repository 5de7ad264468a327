// What others type into a sheet reaches the shell's copy a moment before the page's frame. A table that the frame reports
// whole in this moment, because it has grown, still holds the old cells: they must not count as the person's.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import type { SheetCellChange, SheetCellsOp } from '#shared/page/edit-operation.ts';
import { soleHolder } from './id-index.ts';
import { applySheetCellOps, cellInNamedRow } from './sheet-cells.ts';

/** A frame that is as busy as that has other troubles. */
const UNSEEN_MS = 1000;

interface UnseenCell {
  until: number;
  tableId: string;
  told: SheetCellChange;
  before: Element;
  after: Element;
}

export class UnseenCells {
  #cells: UnseenCell[] = [];

  /** To be called around whatever puts the operation into the copy. */
  note(copy: Document, { tableId = '', cells = [] }: Partial<SheetCellsOp>, apply: () => void): void {
    const table = soleHolder(copy, tableId);
    const told = table instanceof HTMLTableElement && Array.isArray(cells) ? cells.filter(Boolean) : [];
    const cellsNow = () =>
      told.map((cell) => {
        const there = cellInNamedRow(table!, cell) ?? (table as HTMLTableElement).rows[cell.r]?.cells[cell.c];
        return there?.cloneNode(true) as Element | undefined;
      });
    const before = cellsNow();
    apply();
    const until = Date.now() + UNSEEN_MS;
    for (const [at, after] of cellsNow().entries()) {
      const [was, cell] = [before[at], told[at]!];
      const isNamed = after && (elementIdOf(after) || cell.rowId);
      if (was && isNamed) this.#cells.push({ until, tableId, told: cell, before: was, after });
    }
  }

  /** After the frame's table has come into the copy. */
  putBack(copy: Document, tableId: string | undefined): void {
    this.#cells = this.#cells.filter(({ until }) => until > Date.now());
    const table = soleHolder(copy, tableId ?? '');
    for (const { told, before, after } of this.#cells.filter((cell) => table && cell.tableId === tableId)) {
      const id = elementIdOf(after);
      const cell = id ? soleHolder(copy, id) : cellInNamedRow(table!, told);
      if (!(cell instanceof HTMLTableCellElement) || !cell.isEqualNode(before)) continue;
      const r = (cell.parentElement as HTMLTableRowElement).rowIndex;
      applySheetCellOps(copy, { tableId, cells: [{ ...told, r, c: cell.cellIndex, html: markupOf(after) }] });
    }
  }
}
