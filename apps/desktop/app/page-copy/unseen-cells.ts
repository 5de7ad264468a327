// What others type into a sheet reaches the shell's copy a moment before the page's frame. A table that the frame reports
// whole in this moment, because it has grown, still holds the old cells: they must not count as the person's.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import type { SheetCellsOp } from '#shared/page/edit-operation.ts';
import { soleHolder } from './id-index.ts';
import { applySheetCellOps } from './sheet-cells.ts';

/** A frame that is as busy as that has other troubles. */
const UNSEEN_MS = 1000;

interface UnseenCell {
  until: number;
  tableId: string;
  before: Element;
  after: Element;
}

export class UnseenCells {
  #cells: UnseenCell[] = [];

  /** To be called around whatever puts the operation into the copy. */
  note(copy: Document, { tableId = '', cells = [] }: Partial<SheetCellsOp>, apply: () => void): void {
    const table = soleHolder(copy, tableId);
    const rows = table instanceof HTMLTableElement && Array.isArray(cells) ? table.rows : [];
    const cellsNow = () =>
      Array.from(rows.length ? cells : [], (cell) => rows[cell?.r]?.cells[cell.c]?.cloneNode(true) as Element);
    const before = cellsNow();
    apply();
    const until = Date.now() + UNSEEN_MS;
    for (const [at, after] of cellsNow().entries()) {
      const was = before[at];
      if (was && after && elementIdOf(after)) this.#cells.push({ until, tableId, before: was, after });
    }
  }

  /** After the frame's table has come into the copy. */
  putBack(copy: Document, tableId: string | undefined): void {
    this.#cells = this.#cells.filter(({ until }) => until > Date.now());
    for (const { before, after } of this.#cells.filter((cell) => cell.tableId === tableId)) {
      const cell = soleHolder(copy, elementIdOf(after)!);
      if (!(cell instanceof HTMLTableCellElement) || !cell.isEqualNode(before)) continue;
      const r = (cell.parentElement as HTMLTableRowElement).rowIndex;
      applySheetCellOps(copy, { tableId, cells: [{ r, c: cell.cellIndex, html: markupOf(after) }] });
    }
  }
}
