/**
 * Two people change cells at the same time, and each of them tells what the formulas make of it without the other's. So whatever others
 * tell is worked out here, too, and shown at once. They hear of it with the person's next change, or when everybody rests.
 */
import type { SheetCellsOp } from '#shared/page/edit-operation.ts';
import { isSteady, workOutFrom } from '../cells/recalculate.ts';
import { cleanCell } from './cell-changes.ts';
import { sheetJournal } from './journal.ts';

/** To be called when others have changed these cells. */
export function workOutTold(table: HTMLTableElement, told: readonly HTMLTableCellElement[]): void {
  if (told.length > MOST_AT_ONCE) return;
  const own = untold.get(table) ?? new Set();
  // They know these as they have told them.
  for (const cell of told) own.delete(cell);
  workOut(table, told, own);
}

/** False when it has more than is worked out with each change: new rows, or thousands of cells. */
export function isWorkedOut({ cells, tableAttrs, tail }: SheetCellsOp): boolean {
  return !tail && !tableAttrs?.length && Array.isArray(cells) && cells.length <= MOST_AT_ONCE;
}

/** To be called when a newer version of the page has come, which may hold results of both. */
export function workOutAnew(table: HTMLTableElement, formulas: readonly HTMLTableCellElement[]): void {
  if (formulas.length <= MOST_AT_ONCE && formulas.every(isSteady))
    workOut(table, formulas, untold.get(table) ?? new Set());
}

/** Others have these cells otherwise. */
export function noteUntold(table: HTMLTableElement, cells: readonly HTMLTableCellElement[]): void {
  if (cells.length) untold.set(table, new Set([...(untold.get(table) ?? []), ...cells]));
}

export function hasUntold(table: HTMLTableElement): boolean {
  return untold.has(table);
}

/** The cells whose results others may have otherwise. They count as told then. */
export function takeUntold(table: HTMLTableElement): HTMLTableCellElement[] {
  const cells = [...(untold.get(table) ?? [])].filter((cell) => table.contains(cell));
  untold.delete(table);
  for (const cell of cells) noteTelling(cell);
  return cells;
}

function workOut(
  table: HTMLTableElement,
  from: readonly HTMLTableCellElement[],
  own: Set<HTMLTableCellElement>,
): void {
  sheetJournal.take(table);
  for (const cell of workOutFrom(table, from)) if (!isInVain(cell)) own.add(cell);
  sheetJournal.passOver(table);
  if (own.size) untold.set(table, own);
  else untold.delete(table);
}

/**
 * Others have been told this result again and again, and stay with theirs: another browser may come to another last digit, and both would
 * go on for ever.
 */
function isInVain(cell: HTMLTableCellElement): boolean {
  const last = tellings.get(cell);
  return last !== undefined && last.times >= MOST_TELLINGS && isStill(cell, last);
}

function noteTelling(cell: HTMLTableCellElement): void {
  const last = tellings.get(cell);
  const times = last && isStill(cell, last) ? last.times + 1 : 1;
  tellings.set(cell, { html: cleanCell(cell), times, time: Date.now() });
}

function isStill(cell: HTMLTableCellElement, { html, time }: Telling): boolean {
  return time > Date.now() - LATELY_MS && html === cleanCell(cell);
}

interface Telling {
  html: string;
  times: number;
  time: number;
}

const tellings = new WeakMap<HTMLTableCellElement, Telling>();
/** What others tell may long have been on its way. */
const MOST_TELLINGS = 10;
const LATELY_MS = 60_000;

/** More than that is worked out when everybody rests. */
const MOST_AT_ONCE = 1000;
const untold = new WeakMap<HTMLTableElement, Set<HTMLTableCellElement>>();
