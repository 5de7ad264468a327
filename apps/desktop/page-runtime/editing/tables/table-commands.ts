/** Commands for the rows, the columns and the cells of the table that the person is in. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { pushElementDelete } from '../../core/operations/record-edit.ts';
import { withOwnBox } from '../blocks/own-box.ts';
import { nextAuthored, previousAuthored } from '../keys/block-joins.ts';
import { strikeAll } from '../review/struck-elements.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor } from '../session/text-hosts.ts';
import {
  changeAsStep,
  changesAsOneStep,
  ensureFirstBlock,
  startTextEditing,
  stopTextEditing,
} from '../session/text-session.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { queryFormattingState } from '../toolbar/formatting-report.ts';
import { lookingAfterColumns } from './even-rows.ts';
import { grids } from './grid-neighbour.ts';
import { changeInside } from './inside-change.ts';
import { cellsOf, commandCell, positionOfCell, selectedGridCells } from './table-cells.ts';
import { ownRows, slotsOf } from './table-slots.ts';
import { deleteColumn, deleteRow, mergeCells, splitCell, tableOperation } from './table-structure.ts';

export const TABLE_OPS = [
  'insertRowAbove',
  'insertRowBelow',
  'insertColumnLeft',
  'insertColumnRight',
  'deleteRow',
  'deleteColumn',
  'deleteTable',
  'mergeCells',
  'splitCell',
] as const;

export const TABLE_COMMANDS: ToolbarCommands = Object.fromEntries(TABLE_OPS.map((name) => [name, changeTable]));

/**
 * Runs a command for rows or columns once for each row or column of the selected block. Answers whether the table changed;
 * the caller records it.
 */
export function tableOperationOnBlock(cell: HTMLTableCellElement, command: string): boolean {
  const table = cell.closest('table');
  const chosen = selectedGridCells(cell);
  if (!table || chosen.length < 2 || command === 'deleteTable') return tableOperation(cell, command);
  const { anchor } = slotsOf(table);
  const places = chosen.flatMap((each) => anchor.get(each) ?? []);
  const rows = distinct(places.map(({ row }) => row));
  const cols = distinct(places.map(({ col }) => col));
  const at = (row: number, col: number) => {
    const line = slotsOf(table).at[row];
    return line?.[col] ?? line?.findLast((each) => each !== null) ?? undefined;
  };
  const repeat = (times: number, anchor: () => HTMLTableCellElement | undefined) => {
    let changed = false;
    for (let i = 0; i < times; i++) {
      const from = anchor();
      if (from?.isConnected && tableOperation(from, command)) changed = true;
    }
    return changed;
  };
  const firstRow = rows[0]!;
  const firstCol = cols[0]!;
  switch (command) {
    case 'insertRowAbove':
      return repeat(rows.length, () => at(firstRow, firstCol));
    case 'insertRowBelow': {
      const last = at(rows.at(-1)!, firstCol);
      return repeat(rows.length, () => last);
    }
    case 'insertColumnLeft': {
      const first = at(firstRow, firstCol);
      return repeat(cols.length, () => first);
    }
    case 'insertColumnRight': {
      const last = at(firstRow, cols.at(-1)!);
      return repeat(cols.length, () => last);
    }
    // By their numbers: in their place may stand a merged cell that begins in another one.
    case 'deleteRow':
      return rows
        .toReversed()
        .map((row) => table.isConnected && deleteRow(table, row))
        .includes(true);
    case 'deleteColumn':
      return cols
        .toReversed()
        .map((col) => table.isConnected && deleteColumn(table, col))
        .includes(true);
    default:
      return false;
  }
}

function changeTable({ command: asked, target }: ToolbarAction): void {
  const cell = commandCell(target);
  const table = cell?.closest('table');
  if (!cell || !table || blockedByReadOnly()) return;
  const command = asReadIn(table, asked);
  if (strikeAll(cellsToGo(cell, command))) return;
  const place = positionOfCell(cell);
  const host = caretContextFor(table)?.container;
  const parent = table.parentElement!;
  const neighbour = nextAuthored(table) ?? previousAuthored(table);
  let merged: HTMLTableCellElement | null = null;
  const change = () => {
    if (command === 'mergeCells') merged = mergeCells(selectedGridCells(cell));
    else if (command === 'splitCell') splitCell(cell);
    else lookingAfterColumns(table, () => tableOperationOnBlock(cell, command));
  };
  // Where the caret goes when its cell is gone: the cell that took its place, else behind the table.
  const landing = () => {
    if (merged || cell.isConnected) return merged ?? cell;
    const rows = ownRows(table);
    const row = rows[Math.min(place?.row ?? 0, rows.length - 1)];
    return table.isConnected
      ? (row?.cells[Math.min(place?.col ?? 0, row.cells.length - 1)] ?? cellsOf(table)[0])
      : neighbour;
  };
  if (grids.changeSheet(table, command, change)) {
    // The sheet has recorded it, and goes on where it was.
  } else if (host && host === editingElement) {
    changeAsStep(command, change);
    if (!cell.isConnected || isBesideCells(table)) collapseInto(landing() ?? ensureFirstBlock(host));
  } else {
    const wasOpen = editingElement !== null && table.contains(editingElement);
    stopTextEditing();
    const box = withOwnBox(table);
    changesAsOneStep(command, () => {
      // The element around the table is recorded, because the table itself may go.
      changeInside(parent, change);
      if (!table.isConnected && box !== table) takeAway(box);
    });
    const next = landing();
    if (wasOpen && next instanceof HTMLTableCellElement) startTextEditing(next);
  }
  queryFormattingState();
}

/** People say on which side they see the new column. Where one reads from the right, the first column stands there. */
function asReadIn(table: HTMLTableElement, command: string): string {
  const mirrored: Record<string, string> = {
    insertColumnLeft: 'insertColumnRight',
    insertColumnRight: 'insertColumnLeft',
  };
  return getComputedStyle(table).direction === 'rtl' ? (mirrored[command] ?? command) : command;
}

/** The cells whose words a command takes away. A merged one that reaches further stays. */
function cellsToGo(cell: HTMLTableCellElement, command: string): HTMLTableCellElement[] {
  const table = cell.closest('table')!;
  if (command === 'deleteTable') return cellsOf(table);
  if (command !== 'deleteRow' && command !== 'deleteColumn') return [];
  const { anchor } = slotsOf(table);
  const reach = (each: HTMLTableCellElement) => {
    const { row, col } = anchor.get(each)!;
    return command === 'deleteRow' ? { from: row, count: each.rowSpan } : { from: col, count: each.colSpan };
  };
  const chosen = selectedGridCells(cell).filter((each) => anchor.has(each));
  const lines = new Set(chosen.map((each) => reach(each).from));
  return [...anchor.keys()].filter((each) => {
    const { from, count } = reach(each);
    return Array.from({ length: count }, (_, at) => from + at).every((line) => lines.has(line));
  });
}

function takeAway(box: HTMLElement): void {
  const slide = box.parentElement!;
  const index = authoredChildren(slide).indexOf(box);
  const markup = opOuterHTML(box);
  box.remove();
  pushElementDelete(slide, index, markup);
  sendContentChanged(buildCssSelector(slide));
}

/** A cell that was merged or has moved leaves an end of the selection behind. */
function isBesideCells(table: HTMLTableElement): boolean {
  const { anchorNode, focusNode } = getSelection()!;
  return [anchorNode, focusNode].some(
    (end) => end && table.contains(end) && !elementOf(end)?.closest('td, th, caption'),
  );
}

function collapseInto(el: Element | null | undefined): void {
  if (el) getSelection()?.collapse(el, 0);
}

function distinct(numbers: readonly number[]): number[] {
  return [...new Set(numbers)].sort((a, b) => a - b);
}
