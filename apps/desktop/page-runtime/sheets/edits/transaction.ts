/**
 * One edit of a table, from its first change to its undo step. As long as only cells change, only they leave the frame; a
 * change of the rows, columns or merges takes the whole table along.
 */
import type {
  SheetCellChange,
  SheetCellsEntry,
  SheetCellsOp,
  TableTail,
  TableWidth,
  UndoEntry,
} from '#shared/page/edit-operation.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';
import { noteChangedElement } from '../../core/collaboration/own-changes.ts';
import { remoteGeneration } from '../../core/collaboration/report-stamp.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { drawsItself } from '../../core/frame/drawing-scripts.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { layers } from '../../core/history/layers.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { getElementId, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { pushComposite, recordSteps } from '../../core/operations/record-edit.ts';
import { changeAsStep } from '../../editing/session/text-session.ts';
import { isChromeCell } from '../cells/addresses.ts';
import { columnsOf, type GridOrder, gridOrderOf } from '../cells/grid-order.ts';
import { paintGridSelection } from '../selection/overlay.ts';
import { asWritten, type CellChanges, cleanCell, collectCellChanges } from './cell-changes.ts';
import { noteDeletedRows } from './deleted-rows.ts';
import { noteRowsOf } from './entry-rows.ts';
import { gridFollowers } from './grid-followers.ts';
import { growthByColumns, toldWidth } from './grown-columns.ts';
import { authoredRows, growsByRows, rowsMarkup } from './grown-rows.ts';
import { noteReshaped } from './heard-columns.ts';
import { sheetJournal } from './journal.ts';
import { takeUntold } from './own-results.ts';
import { noteOrderBefore } from './recent-orders.ts';
import { noteToldCells } from './unheard-cells.ts';
import { noteWrittenCells } from './written-cells.ts';

export interface SheetTransaction {
  /** The cells that are about to change, as they were. */
  noted: Map<HTMLTableCellElement, string>;
  tableBefore: string | null;
  /** Nobody can say beforehand which cells will change. */
  isWhole: boolean;
  /** The first row that isn't there yet, where a long table is about to grow. */
  growsFrom: number | null;
  /** The spare cell that is written in, where a long table may become wider, and by how much. */
  widens: { cell: HTMLTableCellElement; growth: NonNullable<SheetCellsEntry['widened']> } | null;
  columns: readonly string[];
  /** Where rows may go. */
  order: GridOrder | null;
  /** How much had come from others by then. */
  generation: number;
}

/** Of longer tables no copy is made, unless their shape is about to change. */
export const SHEET_TXN_TABLE_COPY_MAX_ROWS = 2000;

export const openSheetTxns = new Map<HTMLTableElement, SheetTransaction>();

/** The id under which a table's cells travel one by one; only grids of sheet pages have it. */
export function sheetCellsTable(table: HTMLTableElement): string | null {
  const isSheet = table.hasAttribute('data-lx-grid') && table.closest('[data-lx-sheet]') !== null;
  return isSheet ? getOrAssignElementId(table) : null;
}

/** To be called before the cells change. */
export function noteSheetCells(table: HTMLTableElement, cells: Iterable<HTMLTableCellElement>): void {
  const { noted } = openTransaction(table);
  for (const cell of cells) if (!noted.has(cell)) noted.set(cell, cleanCell(cell));
}

/** To be called before rows, columns or merges change, whatever the size of the table. */
export function noteGridShape(table: HTMLTableElement): void {
  const transaction = openTransaction(table);
  transaction.tableBefore ??= table.outerHTML;
  transaction.order ??= gridOrderOf(table);
  transaction.isWhole = true;
}

/** To be called before something is typed in a spare cell. A long table only tells of its new rows or columns. */
export function noteGrowth(table: HTMLTableElement, cell: HTMLTableCellElement): void {
  const isLong = table.rows.length > SHEET_TXN_TABLE_COPY_MAX_ROWS && !openSheetTxns.has(table);
  const growth = isLong && !drawsItself() ? growthByColumns(table, cell) : null;
  if (growth) {
    noteSheetCells(table, [cell]);
    openSheetTxns.get(table)!.widens = { cell, growth };
    return;
  }
  if (!isLong || !growsByRows(table, cell)) {
    noteGridShape(table);
    noteSheetCells(table, [cell]);
    return;
  }
  noteSheetCells(table, [cell]);
  openSheetTxns.get(table)!.growsFrom = authoredRows(table).length;
}

/**
 * To be called when somebody is done with typing in a cell that still holds what they typed. What others have changed meanwhile is no part
 * of the step: whoever takes it back leaves that as it is.
 */
export function passOverOthers(table: HTMLTableElement, cell: HTMLTableCellElement): void {
  const transaction = openSheetTxns.get(table);
  if (!transaction?.noted.has(cell)) return;
  transaction.noted.set(cell, cleanCell(cell));
  if (transaction.tableBefore === null || transaction.generation === remoteGeneration()) return;
  const was = cell.cloneNode(false) as HTMLTableCellElement;
  was.innerHTML = was.getAttribute(ENTERING_ATTR)!;
  was.removeAttribute(ENTERING_ATTR);
  transaction.tableBefore = table.outerHTML.replace(cell.outerHTML, () => was.outerHTML);
  transaction.columns = columnsOf(table);
  transaction.order &&= gridOrderOf(table);
}

/** Makes an undo step of the table's edit and posts it. Answers whether there was anything to tell. */
export function commitSheetEdit(table: HTMLTableElement, label: string): boolean {
  const transaction = openSheetTxns.get(table);
  openSheetTxns.delete(table);
  const changes = transaction ? sheetJournal.take(table) : null;
  sheetJournal.close(table);
  const tableId = sheetCellsTable(table);
  const before = transaction?.tableBefore ?? null;
  const from = transaction?.isWhole ? null : (transaction?.growsFrom ?? null);
  if (transaction && tableId) noteWrittenCells(table, tableId, transaction.noted);
  // Without a copy of the table, its shape has been changed by others: the person has only written in cells.
  const isReshaped = changes?.shape && from === null && before !== null;
  if (!transaction || transaction.isWhole || !changes || isReshaped || !tableId) {
    const step = replaceTable(table, before, label);
    if (step && transaction) noteReshaped(table, transaction.columns, step);
    if (step && before && transaction?.order) {
      noteOrderBefore(table, transaction.order);
      noteDeletedRows(table, transaction.order, before);
    }
    return step !== null;
  }

  const { widens } = transaction;
  const widened = widens && !isChromeCell(widens.cell) ? widens.growth : null;
  const html =
    from === null ? '' : rowsMarkup(authoredRows(table).slice(from), (cell) => transaction.noted.has(cell));
  const { cells, derived } = collectCellChanges(table, changes.cells, transaction.noted);
  const tableAttrs = [...changes.tableAttrs]
    .map(([name, was]) => ({ name, before: was, after: table.getAttribute(name) }))
    .filter((attr) => attr.before !== attr.after);
  if (!cells.length && !derived.length && !tableAttrs.length) return false;
  if (cells.length || tableAttrs.length) {
    const entry: SheetCellsEntry = {
      type: 'sheetCells',
      timestamp: Date.now(),
      elementId: tableId,
      tableId,
      cells,
      label,
      ...(tableAttrs.length && { tableAttrs }),
      ...(from !== null && html && { grown: { from, html } }),
    };
    noteRowsOf(entry, table);
    if (widened) {
      // Others may have put in some while this one was being written.
      const before = columnsOf(table).slice(0, -widened.come);
      emitTableWidth(table, tableId, toldWidth(table, widened), before);
      const wider: SheetCellsEntry = { ...entry, cells: [], widened };
      noteRowsOf(wider, table);
      pushComposite([wider, entry], label);
    } else undoManager.push(entry);
  }
  emitSheetCells(
    table,
    tableId,
    [...cells, ...derived, ...resultsToTell(table, changes.cells)]
      .filter(({ r }) => !html || r < from!)
      .map(asWritten),
    tableAttrs.map(({ name, after }) => ({ name, value: after })),
    html ? { from: from!, gone: 0, html } : undefined,
    cells.filter(({ r }) => !html || r < from!).map(asWritten),
  );
  return true;
}

function resultsToTell(table: HTMLTableElement, told: ReadonlySet<Element>): CellChanges['derived'] {
  const cells = takeUntold(table).filter((cell) => !told.has(cell));
  return cells.length ? collectCellChanges(table, cells, new Map()).derived : [];
}

/** The edit has changed nothing. */
export function abandonSheetTxn(table: HTMLTableElement): void {
  openSheetTxns.delete(table);
  sheetJournal.close(table);
}

/**
 * Changes a grid as one undo step, whatever page it is on. `cells` are those that the change begins with; without them its
 * shape may change. Answers whether anything did.
 */
export function changeGrid(
  table: HTMLTableElement,
  label: string,
  cells: Iterable<HTMLTableCellElement> | null,
  change: () => void,
): boolean {
  if (!sheetCellsTable(table)) {
    paintGridSelection();
    return changeAsStep(label, change);
  }
  // What is just being typed into a cell is done with: its step ends here.
  if (openSheetTxns.has(table)) layers.flushSheetEntry();
  if (openSheetTxns.has(table)) commitSheetEdit(table, 'Grid');
  if (cells) noteSheetCells(table, cells);
  else noteGridShape(table);
  change();
  return commitSheetEdit(table, label);
}

/** `own` are the cells that the person has changed; others only follow them, and are worked out anew wherever they are missing. */
export function emitSheetCells(
  table: HTMLTableElement,
  tableId: string,
  cells: SheetCellChange[],
  tableAttrs: { name: string; value: string | null }[],
  tail?: TableTail,
  own: readonly SheetCellChange[] = cells,
): void {
  toldAt = Date.now();
  paintGridSelection();
  const cellOps = { tableId, cells, ...(tableAttrs.length && { tableAttrs }), ...(tail && { tail }) };
  const op: SheetCellsOp = { type: 'sheetCells', elementId: tableId, timestamp: Date.now(), ...cellOps };
  postToHost('operation', op);
  noteToldCells(table, { ...cellOps, cells: [...own] });
  sendContentChanged(buildCssSelector(table), { cellOps });
  try {
    layers.refreshSheetChartsSoon();
  } catch {
    // They catch up with the next change.
  }
}

/** Only the shell hears of it: others get the columns with the page's text. `before` are those that the table had. */
export function emitTableWidth(
  table: HTMLTableElement,
  tableId: string,
  width: TableWidth,
  before: readonly string[],
): void {
  postToHost('operation', {
    type: 'sheetCells',
    elementId: tableId,
    timestamp: Date.now(),
    tableId,
    cells: [],
    width,
  });
  noteChangedElement(table);
  noteReshaped(table, before);
}

/** When the person last changed a sheet here. */
export function lastToldAt(): number {
  return toldAt;
}

let toldAt = 0;

function openTransaction(table: HTMLTableElement): SheetTransaction {
  let transaction = openSheetTxns.get(table);
  if (!transaction) {
    const isShort = table.rows.length <= SHEET_TXN_TABLE_COPY_MAX_ROWS;
    transaction = {
      noted: new Map(),
      tableBefore: isShort ? table.outerHTML : null,
      isWhole: false,
      growsFrom: null,
      widens: null,
      columns: columnsOf(table),
      order: null,
      generation: remoteGeneration(),
    };
    openSheetTxns.set(table, transaction);
    sheetJournal.reset(table);
  }
  return transaction;
}

/** Answers the step, or the part of it, that takes it back; null when nothing has changed. */
function replaceTable(table: HTMLTableElement, before: string | null, label: string): UndoEntry | null {
  if (before === null || before === table.outerHTML || !getElementId(table)) return null;
  toldAt = Date.now();
  paintGridSelection();
  const followed = gridFollowers.takeSteps(table);
  const step = buildElementReplaceOp(table, keepLeadingLineFeeds(before), label);
  recordSteps([step, ...followed], label);
  layers.refreshSheetChartsSoon();
  sendContentChanged(buildCssSelector(table));
  return step;
}
