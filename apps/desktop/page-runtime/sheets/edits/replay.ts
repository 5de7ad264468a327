/** Takes a change of cells back, or makes it again, here and from another person's frame. */
import type { SheetCellsEntry, SheetCellsOp, TableTail } from '#shared/page/edit-operation.ts';
import { isChromeAttrName } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR, selectorForElementId } from '#shared/page/element-id.ts';
import { areAlike } from '#shared/sheets/formula/alike.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '#shared/sheets/grid-attrs.ts';
import { layers } from '../../core/history/layers.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { columnsOf, nameColumns } from '../cells/grid-order.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { gridRows } from '../cells/table-views.ts';
import { showPlainNumbers } from '../commands/number-formats.ts';
import { refreshFormulaBar } from '../entry/formula-bar.ts';
import { bringWordsHome } from '../entry/lost-words.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { paintGridSelection } from '../selection/overlay.ts';
import { activeGridCell } from '../selection/selection-state.ts';
import {
  asWritten,
  cellsOfMarkup,
  cleanCell,
  collectCellChanges,
  morphSheetCell,
  toldCells,
  turnCellInto,
} from './cell-changes.ts';
import { writtenInDeletedColumns } from './deleted-rows.ts';
import { columnsWith, inItsColumn, inItsRow } from './entry-rows.ts';
import { narrow, widen } from './grown-columns.ts';
import { authoredRows, putTail, rowsMarkup } from './grown-rows.ts';
import { columnSinceHeard } from './heard-columns.ts';
import { sheetJournal } from './journal.ts';
import { workOutTold } from './own-results.ts';
import { commitSheetEdit, emitSheetCells, emitTableWidth, openSheetTxns } from './transaction.ts';
import { cellsToldSince } from './unheard-cells.ts';
import { noteWrittenCells } from './written-cells.ts';

/**
 * What others have written into these cells since stays. False, and nothing has changed, when that goes for all of them, or when the table
 * or one of the cells is gone.
 */
export function replaySheetCells(entry: SheetCellsEntry, side: 'before' | 'after'): boolean {
  const { tableId, cells, tableAttrs = [] } = entry;
  const table = document.querySelector(selectorForElementId(tableId));
  if (!(table instanceof HTMLTableElement)) return false;
  if (entry.widened) return replayWidth(entry, table, side);
  const tail = entry.grown && tailOf(table, entry.grown, side);
  const isInTail = ({ r }: { r: number }) => tail !== undefined && r >= tail.from;
  const asNow = inItsRow(entry, table);
  const columnNow = inItsColumn(entry, table);
  const told = cells
    .filter((cell) => !isInTail(cell))
    .map((cell) => ({
      left: cell[side === 'before' ? 'after' : 'before'],
      change: asWritten({
        ...cell,
        c: columnNow(cell.c),
        inRow: undefined,
        after: asNow(cell[side], cell.rowId),
      }),
    }));
  const all = toldCells(
    table,
    told.map(({ change }) => change),
  );
  if (all.includes(null)) return false;
  const cellsLeft = cellsOfMarkup(told.map(({ left }) => left));
  const areOwn = all.map((cell, at) => holdsStill(cell!, cellsLeft[at]!));
  const cellsTold = areOwn.includes(false) ? cellsOfMarkup(told.map(({ change }) => change.html)) : [];
  // The person has only changed how a cell looks, and somebody has typed in it since.
  const looks = all.flatMap((cell, at) => {
    const [left, next] = [cellsLeft[at]!, cellsTold[at]];
    return !areOwn[at] && next && holdsStill(next, left) ? [{ cell: cell!, left, next }] : [];
  });
  if (told.length > 0 && !areOwn.includes(true) && !tail && looks.length === 0) return false;
  const live = all.filter((_, at) => areOwn[at]);
  const wanted = told.filter((_, at) => areOwn[at]).map(({ change }) => change);
  if (openSheetTxns.has(table)) commitSheetEdit(table, 'Grid');

  const before = new Map(live.map((cell) => [cell!, cleanCell(cell!)]));
  sheetJournal.reset(table);
  for (const { cell, left, next } of looks) changeLook(cell, left, next);
  showPlainNumbers(
    table,
    looks.map(({ cell }) => cell),
  );
  if (tail) putTail(table, tail);
  const cellsWanted = cellsOfMarkup(wanted.map(({ html }) => html));
  for (const [at, cell] of live.entries()) turnCellInto(cell!, cellsWanted[at]!);
  noteWrittenCells(table, tableId, before);
  for (const attr of tableAttrs) setAttribute(table, attr.name, attr[side]);
  if (table.hasAttribute('data-lx-grid'))
    recalcGridTable(table, null, live.length === 1 && looks.length === 0 && !tail ? live[0] : null);
  const changes = sheetJournal.take(table)!;
  sheetJournal.close(table);
  emitSheetCells(
    table,
    tableId,
    collectCellChanges(table, changes.cells, new Map())
      .derived.filter((cell) => !isInTail(cell))
      .map(asWritten),
    [...changes.tableAttrs.keys()].map((name) => ({ name, value: table.getAttribute(name) })),
    tail,
    wanted,
  );
  const typedIn = cells.find(isInTail);
  const there = typedIn ? (gridRows(table)[typedIn.r]?.[typedIn.c] ?? null) : null;
  const shown =
    activeGridCell && live.includes(activeGridCell) ? activeGridCell : (there ?? live[0] ?? looks[0]?.cell);
  // What is typed next goes into the cell that is marked. In a tab that is hidden, it couldn't have the keyboard.
  if (shown && canvas.stagePartOf(table)) canvas.refreshDeckShell();
  if (shown) arriveAtGridCell(shown);
  return true;
}

/** Where others have written in the columns since, or put in some behind them, they stay. */
function replayWidth(entry: SheetCellsEntry, table: HTMLTableElement, side: 'before' | 'after'): boolean {
  if (openSheetTxns.has(table)) commitSheetEdit(table, 'Grid');
  const columns = columnsOf(table);
  const then = columnsWith(entry);
  // Whoever has sorted the rows since has put others first, which tell nothing of the columns by themselves.
  const last = inItsColumn(entry, table)(then.length - 1);
  if (side === 'before' ? last !== columns.length - 1 : last >= 0 && last < columns.length) return false;
  const width = (side === 'before' ? narrow : widen)(table, entry.widened!);
  if (!width) return false;
  // A newer version of the page may have made other cells of the spare ones.
  if (side === 'after') nameColumns(table, [...columns, ...then.slice(-entry.widened!.come)]);
  emitTableWidth(table, entry.tableId, width, columns);
  return true;
}

/** A formula may have moved, and show another result; and the same number can be shown in another way. */
function holdsStill(cell: Element, then: Element): boolean {
  const [now, was] = [cell, then].map((one) => one.getAttribute(GRID_ATTRS.formula));
  return now || was ? areAlike(now!, was!) : valueIn(cell) === valueIn(then);
}

/** What was otherwise in `left` becomes as it is in `next`, unless others have changed that, too. */
function changeLook(cell: Element, left: Element, next: Element): void {
  for (const name of new Set([...left.getAttributeNames(), ...next.getAttributeNames()])) {
    const [was, will] = [left.getAttribute(name), next.getAttribute(name)];
    if (OF_VALUE.has(name) || was === will || cell.getAttribute(name) !== was) continue;
    setAttribute(cell, name, will);
  }
}

const OF_VALUE = new Set<string>([GRID_ATTRS.formula, GRID_ATTRS.value, GRID_NUM_ATTR, ELEMENT_ID_ATTR]);

function valueIn(cell: Element): string {
  return cell.getAttribute(GRID_ATTRS.value) ?? (cell.textContent ?? '').trim();
}

/** Undefined when others have changed those rows since, or written below them: then only the person's cells change. */
function tailOf(
  table: HTMLTableElement,
  { from, html }: NonNullable<SheetCellsEntry['grown']>,
  side: 'before' | 'after',
): TableTail | undefined {
  const rows = authoredRows(table).slice(from);
  if (side === 'after') return rows.length ? undefined : { from, gone: 0, html };
  return rowsMarkup(rows) === html ? { from, gone: rows.length, html: '' } : undefined;
}

/** The sender has worked out what they knew of. What is being typed here stays, and so does what the person has told since `ack`. */
export function applyRemoteSheetCells(
  table: Element,
  { cells, tableAttrs, tail }: SheetCellsOp,
  ack?: string | null,
): void {
  if (!(table instanceof HTMLTableElement)) return;
  if (tail) putTail(table, tail, true);
  const columnNow = columnSinceHeard(table, ack);
  const told = (Array.isArray(cells) ? cells : [])
    .filter((cell) => Number.isInteger(cell?.r) && Number.isInteger(cell.c) && typeof cell.html === 'string')
    // Whoever tells a cell with an id may count other columns than the shell: it is found also where no column seems to be left for it.
    .map((cell) => ({ ...cell, c: columnNow(cell.c) }));
  const own = ack === undefined ? null : cellsToldSince(table, ack);
  const live = toldCells(table, told);
  for (const [at, cell] of live.entries()) {
    if (!cell || own?.has(cell)) continue;
    const formula = cell.getAttribute(GRID_ATTRS.formula);
    morphSheetCell(cell, told[at]!.html);
    // It may have been worked out where rows or columns stood otherwise. The page's text says what it names.
    if (formula !== null && areAlike(formula, cell.getAttribute(GRID_ATTRS.formula)))
      cell.setAttribute(GRID_ATTRS.formula, formula);
  }
  for (const attr of Array.isArray(tableAttrs) ? tableAttrs : []) {
    if (typeof attr?.name !== 'string' || isChromeAttrName(attr.name) || /^on/i.test(attr.name)) continue;
    setAttribute(table, attr.name, attr.value === null ? null : String(attr.value));
  }
  const homeless = told.filter((_, at) => !live[at]);
  bringWordsHome(table, writtenInDeletedColumns(table, homeless));
  sheetJournal.passOver(table);
  if (table.hasAttribute(GRID_ATTRS.grid))
    workOutTold(
      table,
      live.filter((cell) => cell !== null),
    );
  paintGridSelection();
  // Enter in the bar would write what the cell held before.
  refreshFormulaBar(activeGridCell?.isConnected ? activeGridCell : null);
  layers.refreshSheetChartsSoon();
}

function setAttribute(table: Element, name: string, value: string | null): void {
  if (value === null) table.removeAttribute(name);
  else table.setAttribute(name, value);
}
