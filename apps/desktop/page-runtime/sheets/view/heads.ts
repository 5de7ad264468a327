/** The letters above a sheet's columns and the numbers before its rows. They stay while the sheet is scrolled. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { colLetters } from '#shared/sheets/formula/references.ts';
import { PARKED_ATTR, SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { addressMapOf, isSheetHead } from '../cells/table-views.ts';
import { keepHeadCol } from './column-elements.ts';
import { sheetTables } from './pads.ts';

export const ROW_HEAD_ATTR = 'data-lxp-row';
export const CORNER_ATTR = 'data-lxp-corner';

export function paintSheetHeads(): void {
  for (const table of sheetTables()) paintTableHeads(table);
}

/** Writes only what is missing or wrong. */
export function paintTableHeads(table: HTMLTableElement): void {
  const cols = addressMapOf(table).at[0]?.length ?? 0;
  const letters = letterRow(table);
  while (letters.cells.length < cols + 1) letters.append(headCell('col'));
  while (letters.cells.length > cols + 1) letters.lastElementChild!.remove();
  for (const [at, cell] of [...letters.cells].entries()) {
    cell.toggleAttribute(CORNER_ATTR, at === 0);
    setText(cell, at === 0 ? '' : colLetters(at - 1));
  }
  keepHeadCol(table);
  let number = 0;
  // The browser would count its own list anew after each head.
  for (const row of [...table.rows]) {
    if (row === letters || row.hasAttribute(OVERLAY_ATTR)) continue;
    number++;
    // A parked row gets its number when it is laid out.
    if (!row.hasAttribute(PARKED_ATTR)) paintRowHead(row, number);
  }
}

export function paintRowHead(row: HTMLTableRowElement, number: number): void {
  let head = row.cells[0];
  if (!head || !isSheetHead(head)) {
    head = headCell('row');
    head.setAttribute(ROW_HEAD_ATTR, '');
    row.prepend(head);
  }
  setText(head, String(number));
}

/** Which row or column a head stands for, counted from 0. */
export function headIndex(head: HTMLTableCellElement): number {
  return head.hasAttribute(ROW_HEAD_ATTR) ? Number(head.textContent) - 1 : head.cellIndex - 1;
}

/** The letter or number that holds a node; never the corner. */
export function headCellAt(node: EventTarget | null): HTMLTableCellElement | null {
  const cell = elementOf(node)?.closest<HTMLTableCellElement>('th, td');
  const isHead = cell && isSheetHead(cell) && !cell.hasAttribute(CORNER_ATTR);
  return isHead && cell.closest('[data-lx-sheet-tab]') ? cell : null;
}

/** Where the letters and the numbers meet. */
export function cornerAt(node: EventTarget | null): HTMLTableCellElement | null {
  return elementOf(node)?.closest<HTMLTableCellElement>(`[data-lx-sheet-tab] [${CORNER_ATTR}]`) ?? null;
}

/** It is as high as the letters and as wide as the numbers, and stays on screen with both. */
export function cornerOf(table: HTMLTableElement): HTMLTableCellElement | null {
  return table.querySelector<HTMLTableCellElement>(`[${CORNER_ATTR}]`);
}

/** In the order in which they stand; of the numbers only those that are laid out. */
export function headsOf(table: HTMLTableElement): {
  letters: HTMLTableCellElement[];
  numbers: HTMLTableCellElement[];
} {
  const letters = table.querySelector<HTMLTableRowElement>(`tr[${SHEET_HEAD_ATTR}]`);
  return {
    letters: [...(letters?.cells ?? [])].slice(1),
    numbers: [...table.querySelectorAll<HTMLTableCellElement>(`[${ROW_HEAD_ATTR}]`)],
  };
}

function letterRow(table: HTMLTableElement): HTMLTableRowElement {
  const known = table.querySelector<HTMLTableRowElement>(`tr[${SHEET_HEAD_ATTR}]:not([data-lxp-spacer])`);
  if (known) return known;
  const group = document.createElement('thead');
  const row = document.createElement('tr');
  for (const el of [group, row]) mark(el);
  group.append(row);
  const before = [...table.children].find((child) => !/^(?:caption|colgroup)$/.test(child.localName));
  table.insertBefore(group, before ?? null);
  return row;
}

/** Whoever hears a cell read out hears its letter and its number. */
function headCell(scope: 'col' | 'row'): HTMLTableCellElement {
  const cell = document.createElement('th');
  cell.scope = scope;
  mark(cell);
  return cell;
}

function mark(el: Element): void {
  el.setAttribute(OVERLAY_ATTR, 'sheet-head');
  el.setAttribute(SHEET_HEAD_ATTR, '');
  el.setAttribute('contenteditable', 'false');
}

function setText(el: Element, text: string): void {
  if (el.textContent !== text) el.textContent = text;
}
