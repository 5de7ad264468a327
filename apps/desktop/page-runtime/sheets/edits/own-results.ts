/**
 * Two people change cells at the same time, and each of them tells what the formulas make of it without the other's. So whatever others
 * tell is worked out here, too, and shown at once. They hear of it with the person's next change, or when everybody rests.
 */
import { isSteady, workOutFrom } from '../cells/recalculate.ts';
import { sheetJournal } from './journal.ts';

/** To be called when others have changed these cells. */
export function workOutTold(table: HTMLTableElement, told: readonly HTMLTableCellElement[]): void {
  if (told.length > MOST_AT_ONCE) return;
  const own = untold.get(table) ?? new Set();
  // They know these as they have told them.
  for (const cell of told) own.delete(cell);
  workOut(table, told, own);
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
  return cells;
}

function workOut(
  table: HTMLTableElement,
  from: readonly HTMLTableCellElement[],
  own: Set<HTMLTableCellElement>,
): void {
  sheetJournal.take(table);
  const theirs = new Map(from.map((cell) => [cell, cell.outerHTML]));
  for (const cell of workOutFrom(table, from)) if (!doInsist(cell, theirs.get(cell))) own.add(cell);
  sheetJournal.passOver(table);
  if (own.size) untold.set(table, own);
  else untold.delete(table);
}

/**
 * Answers whether others stay with their result, though they have heard of this one: another browser may come to another last digit, and
 * both would be told back and forth for ever.
 */
function doInsist(cell: HTMLTableCellElement, theirs: string | undefined): boolean {
  if (theirs === undefined) return false;
  const known = answers.get(cell);
  const isSame = known?.theirs === theirs && known.own === cell.outerHTML;
  const times = isSame ? known.times + 1 : 1;
  answers.set(cell, { theirs, own: cell.outerHTML, times });
  return times > MOST_ANSWERS;
}

const answers = new WeakMap<HTMLTableCellElement, { theirs: string; own: string; times: number }>();
/** What they have told again may have been on its way. */
const MOST_ANSWERS = 3;

/** More than that is worked out when everybody rests. */
const MOST_AT_ONCE = 1000;
const untold = new WeakMap<HTMLTableElement, Set<HTMLTableCellElement>>();
