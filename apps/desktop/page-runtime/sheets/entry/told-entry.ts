/**
 * Tells the shell what is being typed into a cell or the bar, soon after each letter. Nothing of the page changes by it: should the window
 * go before the text is done with, the shell has it.
 */

import type { TypedCell } from '#shared/frame/typed-cell.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { takeCellText } from '../cells/commit-cell.ts';
import { textHolder } from '../cells/dom-io.ts';
import { gridRows } from '../cells/table-views.ts';
import { cleanCell } from '../edits/cell-changes.ts';
import { sheetCellAt } from '../selection/grid-selection.ts';
import { untakenInBar, whenBarIsTypedIn } from './formula-bar.ts';
import { sheetEntry, whenEntryEnds } from './sheet-entry.ts';

export function installToldEntry(): void {
  document.addEventListener('input', ({ target }) => {
    if (sheetEntry.mode !== 'nav' && sheetCellAt(target) === sheetEntry.cell) noteTyped();
  });
  whenBarIsTypedIn(() => (untakenInBar() ? tellSoon() : tellEnd()));
  whenEntryEnds(() => {
    hasTyped = false;
    tellEnd();
  });
  // Whoever closes the window by a key presses one of these.
  addEventListener('keydown', ({ key }) => telling && GOING_KEYS.has(key) && tell(), true);
  for (const leaving of ['blur', 'beforeunload'])
    addEventListener(leaving, ({ target }) => target === window && telling && tell(), true);
}

/** The open cell holds something else than it did, whoever has written it there for the person. */
export function noteTyped(): void {
  hasTyped = true;
  tellSoon();
}

/** Whoever has asked for all that was typed knows by then what is left of it. */
export function tellEntryNow(): void {
  if (isTold) tell();
}

/** In a long sheet it takes longer to say where a cell is. */
const TAKES_LONG_MS = 8;
const REST_MS = 100;
const GOING_KEYS: ReadonlySet<string> = new Set(['Control', 'Meta', 'Alt', 'F5']);

let telling: ReturnType<typeof setTimeout> | undefined;
/** Into the open cell. One that was only opened is no news. */
let hasTyped = false;
let isTold = false;
let tookMs = 0;

function tellSoon(): void {
  telling ??= setTimeout(tell, tookMs > TAKES_LONG_MS ? REST_MS : 0);
}

/** Right behind the operation that makes it a part of the page: a window that goes in between would leave it there twice. */
function tellEnd(): void {
  queueMicrotask(tellEntryNow);
}

function tell(): void {
  clearTimeout(telling);
  telling = undefined;
  const began = performance.now();
  const typed = typedCell();
  tookMs = performance.now() - began;
  if (!typed && !isTold) return;
  isTold = typed !== null;
  postToHost('sheet:typed', typed);
}

function typedCell(): TypedCell | null {
  const bar = untakenInBar();
  const cell = bar?.cell ?? (hasTyped && sheetEntry.mode !== 'nav' ? sheetEntry.cell : null);
  const table = cell?.closest('table');
  const row = cell?.parentElement;
  if (!cell || !table || !row) return null;
  const r = gridRows(table).findIndex((cells) => cells[0]?.parentElement === row);
  const c = gridRows(table)[r]?.indexOf(cell) ?? -1;
  if (c < 0) return null;
  const rowId = elementIdOf(row);
  return {
    tableId: getOrAssignElementId(table),
    r,
    c,
    ...(rowId && { rowId }),
    ...(row.hasAttribute(SHEET_PAD_ATTR) && { below: placeAmongSpare(row) }),
    html: cleanCell(asDoneWith(table, cell, bar?.input.value)),
  };
}

/** From 1. */
function placeAmongSpare(row: Element): number {
  let place = 1;
  for (let at = row.previousElementSibling; at?.hasAttribute(SHEET_PAD_ATTR); at = at.previousElementSibling)
    place++;
  return place;
}

/** A copy of the cell that holds the text as its own. */
function asDoneWith(table: HTMLTableElement, cell: HTMLTableCellElement, inBar?: string): HTMLTableCellElement {
  const copy = cell.cloneNode(true) as HTMLTableCellElement;
  for (const name of [ENTERING_ATTR, SHEET_PADCOL_ATTR]) copy.removeAttribute(name);
  if (inBar !== undefined) textHolder(copy).textContent = inBar;
  // The browser leaves a line break in a cell that was emptied.
  if (!copy.textContent?.trim()) copy.replaceChildren();
  takeCellText(table, cell, copy);
  return copy;
}
