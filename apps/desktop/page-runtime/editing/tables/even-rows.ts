/**
 * Somebody puts in a row while this person puts in or takes out a column, and neither can know of the other. Whoever has changed the
 * columns last sees to it that all rows have them, also when they take that back later. When two do so at once, each may take the other for
 * the last: then it is whoever finds them uneven first after a while.
 */
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildFormatChangeOp } from '../../core/identity/element-operations.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { opInnerHTML } from '../../core/operations/inner-markup.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { besideTyping } from '../session/text-session.ts';
import { ownRows } from './table-slots.ts';
import { blankCellLike } from './table-structure.ts';

export function installEvenRows(): void {
  onHostMessage('set-content', () => queueMicrotask(() => look(false)));
  afterHistoryStep(() => look(true));
}

/**
 * Runs a change of a table. If it changes its columns, this person looks after them from now on. Rows that its author has made of
 * different lengths stay so.
 */
export function lookingAfterColumns(table: HTMLTableElement, change: () => void): void {
  const id = table.closest('[data-lx-sheet-tab]') ? null : getOrAssignElementId(table);
  const rows = id === null ? null : rowsOf(table);
  const wasEven = id === null || isEven(table);
  change();
  if (id === null || !table.isConnected) return;
  const known = tables.get(id) ?? (wasEven ? { rows: rows!, column: null } : null);
  if (!known) return;
  known.rows = rows!;
  if (noteChange(known, table, true)) tables.set(id, known);
}

interface KnownTable {
  /** The ids of their cells, by the rows' own. */
  rows: ReadonlyMap<string, readonly string[]>;
  /** Where one was put in or taken out last, and how many there are. */
  column: { at: number; count: number; isOwn: boolean } | null;
}

const tables = new Map<string, KnownTable>();

function look(isOwn: boolean): void {
  if (__EDITOR_READONLY) return;
  for (const [id, known] of tables) {
    const [table] = liveElementsByIds([id]);
    if (!(table instanceof HTMLTableElement)) continue;
    noteChange(known, table, isOwn);
    if (!known.column || isEven(table)) continue;
    if (known.column.isOwn) makeEven(known, table);
    else leaveToOthers(id, known);
  }
}

function leaveToOthers(id: string, known: KnownTable): void {
  if (waiting.has(id)) return;
  waiting.add(id);
  const look = () => {
    waiting.delete(id);
    const [table] = liveElementsByIds([id]);
    if (table instanceof HTMLTableElement && tables.get(id) === known && !isEven(table)) makeEven(known, table);
  };
  // Not all at once.
  setTimeout(look, OTHERS_MS * (1 + 4 * Math.random()));
}

/** The ids of tables with uneven rows that others are to put right. */
const waiting = new Set<string>();
const OTHERS_MS = 1000;

/** Answers whether there are more columns now, or fewer. */
function noteChange(known: KnownTable, table: HTMLTableElement, isOwn: boolean): boolean {
  const rows = rowsOf(table);
  const both = [...rows].flatMap(([id, now]) => {
    const was = known.rows.get(id);
    return was ? [{ was, now }] : [];
  });
  const changed = both.filter(({ was, now }) => was.length !== now.length);
  known.rows = rows;
  // One row alone has kept a cell in which somebody is writing.
  if (!changed.length || (!isOwn && changed.length <= both.length / 2)) return false;
  const { was, now } = changed[0]!;
  const at = was.findIndex((cell, place) => cell !== now[place]);
  known.column = { at: at < 0 ? was.length : at, count: now.length, isOwn };
  return true;
}

function makeEven(known: KnownTable, table: HTMLTableElement): void {
  const before = opInnerHTML(table);
  besideTyping(() => {
    const { at, count } = known.column!;
    const rows = ownRows(table);
    const longer = rows.filter(({ cells }) => cells.length > count);
    const isWritten = longer.some(({ cells }) => cells[at] && !isEmptyLine(cells[at]));
    if (isWritten) known.column!.count++;
    else for (const { cells } of longer) cells[at]?.remove();
    for (const { cells } of rows) {
      while (cells.length > 0 && cells.length < known.column!.count) {
        const behind = cells[at] ?? null;
        const cell = blankCellLike(behind ?? cells[cells.length - 1]!);
        if (behind) behind.before(cell);
        else cells[cells.length - 1]!.after(cell);
      }
    }
  });
  if (opInnerHTML(table) === before) return;
  known.rows = rowsOf(table);
  emitOperation(buildFormatChangeOp(table, before));
  sendContentChanged(buildCssSelector(table), { elements: [table], machine: true });
}

function rowsOf(table: HTMLTableElement): ReadonlyMap<string, readonly string[]> {
  // All windows name new cells alike, by their columns.
  assignIdsToDescendants(table);
  return new Map(
    Array.from(ownRows(table), (row) => [
      getOrAssignElementId(row),
      Array.from(row.cells, getOrAssignElementId),
    ]),
  );
}

/** Merged cells have their own order, which a row more or less doesn't change. */
function isEven(table: HTMLTableElement): boolean {
  const rows = ownRows(table);
  const isMerged = rows.some(({ cells }) =>
    [...cells].some(({ colSpan, rowSpan }) => colSpan > 1 || rowSpan > 1),
  );
  return isMerged || rows.every(({ cells }) => cells.length === rows[0]!.cells.length);
}
