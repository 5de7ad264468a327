/**
 * Notes what changes in a table while an edit of it is open: which cells, which of the table's own attributes, and whether
 * rows, cells or merges came and went. What the editor draws is none of it.
 */
import { EDITING_CLASS, isChromeAttrName } from '#shared/page/editor-marks.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { isChromeCell, isChromeRow } from '../cells/addresses.ts';

export interface SheetChanges {
  cells: Set<HTMLTableCellElement>;
  shape: boolean;
  /** By name, with the value from before. */
  tableAttrs: Map<string, string | null>;
}

export const sheetJournal = {
  /** Begins anew. */
  reset(table: HTMLTableElement): void {
    sheetJournal.close(table);
    const changes: SheetChanges = { cells: new Set(), shape: false, tableAttrs: new Map() };
    const observer = new MutationObserver((records) => note(table, changes, records));
    observer.observe(table, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
      attributeOldValue: true,
    });
    open.set(table, { observer, changes });
  },
  take(table: HTMLTableElement): SheetChanges | null {
    const record = open.get(table);
    if (!record) return null;
    note(table, record.changes, record.observer.takeRecords());
    return record.changes;
  },
  /** What has changed in this task was somebody else's doing, and no part of the edit. */
  passOver(table: HTMLTableElement): void {
    open.get(table)?.observer.takeRecords();
  },
  close(table: HTMLTableElement): void {
    open.get(table)?.observer.disconnect();
    open.delete(table);
  },
};

const open = new WeakMap<HTMLTableElement, { observer: MutationObserver; changes: SheetChanges }>();

function note(table: HTMLTableElement, changes: SheetChanges, records: readonly MutationRecord[]): void {
  for (const { type, target, attributeName, oldValue, addedNodes, removedNodes } of records) {
    // A spare row or cell has become a part of the table.
    if (type === 'attributes' && PADS.has(attributeName!)) changes.shape = true;
    if (type === 'attributes' && isDrawn(target as Element, attributeName!, oldValue)) continue;
    if (target === table && type === 'attributes') {
      if (!changes.tableAttrs.has(attributeName!)) changes.tableAttrs.set(attributeName!, oldValue);
      continue;
    }
    const el = target instanceof Element ? target : target.parentElement;
    const cell = cellIn(table, el);
    if (cell) {
      if (cell === target && SPANS.has(attributeName ?? '')) changes.shape = true;
      changes.cells.add(cell);
    } else if (type === 'attributes') {
      // A hidden row, or a column's format: none of it is in a cell.
      if (!(el instanceof HTMLTableRowElement && isChromeRow(el))) changes.shape = true;
    } else if ([...addedNodes, ...removedNodes].some(isOfTheShape)) changes.shape = true;
  }
}

const PADS = new Set<string>([SHEET_PAD_ATTR, SHEET_PADCOL_ATTR]);
const SPANS = new Set(['colspan', 'rowspan']);

function cellIn(table: HTMLTableElement, el: Element | null): HTMLTableCellElement | null {
  let cell = el?.closest<HTMLTableCellElement>('td, th') ?? null;
  while (cell && cell.closest('table') !== table) cell = cell.parentElement?.closest('td, th') ?? null;
  return cell && !isChromeCell(cell) ? cell : null;
}

function isOfTheShape(node: Node): boolean {
  return node instanceof Element && !isChromeRow(node) && !isChromeCell(node);
}

/** The cell that is written in has a class of the editor's. */
function isDrawn(el: Element, name: string, before: string | null): boolean {
  if (name !== 'class') return isChromeAttrName(name);
  const authored = (classes: string | null) => (classes ?? '').replace(EDITING_CLASS, '').trim();
  return authored(before) === authored(el.getAttribute(name));
}
