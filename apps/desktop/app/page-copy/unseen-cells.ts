// What others type into a sheet reaches the shell's copy a moment before the page's frame. A table that the frame reports
// whole in this moment, because it has grown, still holds the old cells: they must not count as the person's.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import type { SheetCellChange, SheetCellsOp } from '#shared/page/edit-operation.ts';
import { isBigSheetTable } from '#shared/sheets/dom/big-sheet-table.ts';
import { soleHolder } from './id-index.ts';
import { applySheetCellOps, cellInNamedRow } from './sheet-cells.ts';

/** A frame that is as busy as that has other troubles. */
const UNSEEN_MS = 1000;
/** Sorting a long sheet takes it much longer, and what came meanwhile is heard of only then. */
const UNSEEN_IN_LONG_MS = 10_000;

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
    this.#dropOld();
    const until = Date.now() + (table && isBigSheetTable(table) ? UNSEEN_IN_LONG_MS : UNSEEN_MS);
    for (const [at, after] of cellsNow().entries()) {
      const [was, cell] = [before[at], told[at]!];
      const isNamed = after && (elementIdOf(after) || cell.rowId);
      if (isNamed) this.#goOn(tableId, cell, after);
      if (was && isNamed) this.#cells.push({ until, tableId, told: cell, before: was, after });
    }
  }

  /** They have changed the cell again. Whatever the frame still shows of it becomes this. */
  #goOn(tableId: string, cell: SheetCellChange, after: Element): void {
    this.#cells = this.#cells.flatMap((one) => {
      if (one.tableId !== tableId || !isSameCell(one.told, cell)) return [one];
      return one.before.isEqualNode(after) ? [] : [{ ...one, after }];
    });
  }

  /** After the frame's table has come into the copy. */
  putBack(copy: Document, tableId: string | undefined): void {
    this.#dropOld();
    this.#cells = this.#cells.filter((one) => {
      const cell = one.tableId === tableId ? cellOf(copy, one) : null;
      // The frame has heard of it: whatever stands there from now on is the person's.
      if (cell?.isEqualNode(one.after)) return false;
      if (!cell?.isEqualNode(one.before)) return true;
      const r = (cell.parentElement as HTMLTableRowElement).rowIndex;
      const html = markupOf(one.after);
      applySheetCellOps(copy, { tableId, cells: [{ ...one.told, r, c: cell.cellIndex, html }] });
      return true;
    });
  }

  /** After cells that the person has changed have come into the copy: they may be as they were before the others' change. */
  noteOwn(copy: Document, { tableId, cells }: Partial<SheetCellsOp>): void {
    const own = Array.isArray(cells) ? cells : [];
    const isOwn = ({ told }: UnseenCell) => own.some((cell) => isSameCell(cell, told));
    this.#cells = this.#cells.filter(
      (one) => one.tableId !== tableId || !isOwn(one) || !cellOf(copy, one)?.isEqualNode(one.before),
    );
  }

  #dropOld(): void {
    this.#cells = this.#cells.filter(({ until }) => until > Date.now());
  }
}

function isSameCell(one: SheetCellChange, other: SheetCellChange): boolean {
  return one.c === other.c && (one.rowId ?? one.r) === (other.rowId ?? other.r);
}

function cellOf(copy: Document, { tableId, told, after }: UnseenCell): HTMLTableCellElement | null {
  const table = soleHolder(copy, tableId);
  const id = elementIdOf(after);
  const cell = id ? soleHolder(copy, id) : table && cellInNamedRow(table, told);
  return cell instanceof HTMLTableCellElement ? cell : null;
}
