/** The live table as the formula engine reads and writes it. */
import { LINKED_VALUE_CHANGED, wholeCellChip } from '#shared/documents/dom/chips.ts';
import { heldText, holdsSuggestions } from '#shared/documents/dom/held-text.ts';
import { ENTERING_ATTR, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { formatsIn } from '#shared/sheets/formats/grid-format.ts';
import { endingWithTable } from '#shared/sheets/formula/past-the-end.ts';
import { inTableSigns } from '#shared/sheets/formula/table-signs.ts';
import { type GridIO, gridCellText } from '#shared/sheets/grid/grid-io.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { type GridModel, type GridSource, readGridModel } from '#shared/sheets/grid/grid-model.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { raiseFiguresInCells } from '../../editing/clipboard/raised-figures.ts';
import { savedSize } from '../view/pads.ts';
import { addressMapOf, gridRows } from './table-views.ts';

export const domIO: GridIO<HTMLTableElement, HTMLTableCellElement, Element> = {
  rows: gridRows,
  text: countedText,
  attr: (el, name) => el.getAttribute(name),
  writeText: writeCellText,
  setAttr: (el, name, value) => el.setAttribute(name, value),
  removeAttr: (el, name) => el.removeAttribute(name),
  hiddenRows(table) {
    const hidden = new Set<number>();
    if (!table.querySelector('tr[hidden]')) return hidden;
    for (const [r, cells] of gridRows(table).entries()) {
      if (cells[0]?.parentElement?.hasAttribute('hidden')) hidden.add(r);
    }
    return hidden;
  },
  lang: (table) => table.closest('[lang]')?.getAttribute('lang') ?? '',
  col: colElementAt,
};

/** The words of a cell for whoever calculates: a figure that was raised behind others is no digit of theirs. */
export function countedText(cell: Element): string {
  if (!cell.firstElementChild || !cell.querySelector('sup')) return heldText(cell);
  const copy = cell.cloneNode(true) as Element;
  raiseFiguresInCells(copy);
  return heldText(copy);
}

export function gridLocaleOf(table: HTMLTableElement) {
  return gridLocaleForLang(domIO.lang(table));
}

/** What somebody has typed, as the table reads it. */
export function formulaIn(table: HTMLTableElement, typed: string): string {
  return endingWithTable(inTableSigns(typed, gridLocaleOf(table)), savedSize(table));
}

export function readModel(table: HTMLTableElement): GridModel {
  return readGridModel(domIO, table, addressMapOf(table));
}

/** Reads the cells that are asked for, and no others. */
export function gridSourceOf(table: HTMLTableElement): GridSource {
  const { at, anchor } = addressMapOf(table);
  const formatAt = formatsIn(domIO, table);
  let hidden: ReadonlySet<number> | null = null;
  const cellAt = (row: number, col: number) => {
    const cell = at[row]?.[col];
    const place = cell && anchor.get(cell);
    return place?.row === row && place.col === col ? cell : null;
  };
  return {
    rows: at.length,
    cols: (row) => at[row]?.length ?? 0,
    text(row, col) {
      const cell = cellAt(row, col);
      return cell ? gridCellText(domIO, asTaken(cell)) : '';
    },
    formula: (row, col) => cellAt(row, col)?.getAttribute(GRID_ATTRS.formula) ?? undefined,
    locale: gridLocaleOf(table),
    shown(row, col) {
      const cell = cellAt(row, col);
      return cell ? heldText(asTaken(cell)).trim() : '';
    },
    format(row, col) {
      const cell = cellAt(row, col);
      return cell ? formatAt(cell, col) : null;
    },
    hidden(row) {
      hidden ??= domIO.hiddenRows(table);
      return hidden.has(row);
    },
  };
}

/** What is just being typed counts when it is done. */
function asTaken(cell: HTMLTableCellElement): HTMLTableCellElement {
  const before = cell.getAttribute(ENTERING_ATTR);
  if (before === null) return cell;
  const taken = cell.cloneNode(false) as HTMLTableCellElement;
  taken.innerHTML = before;
  return taken;
}

/** What a cell's whole text stands in: the cell, or what makes all of it bold or red. Another text stays so. */
export function textHolder(cell: Element): Element {
  let holder = cell;
  while (holder.childNodes.length === 1 && holder.firstElementChild?.matches(FORMATTED))
    holder = holder.firstElementChild;
  return holder;
}

const FORMATTED = 'b, strong, i, em, u, s, span, font, mark, sub, sup, code';

/**
 * Answers whether the text was another one. A cell that is one linked value hands the new text on to its other places. What somebody
 * suggests in a cell is never written over.
 */
export function writeCellText(cell: HTMLTableCellElement, text: string): boolean {
  if (cell.textContent === text || holdsSuggestions(cell)) return false;
  const chip = wholeCellChip(cell);
  if (!chip) {
    textHolder(cell).textContent = text;
    return true;
  }
  const was = chip.textContent;
  cell.replaceChildren(chip);
  chip.textContent = text;
  if (was === text) return true;
  try {
    chip.dispatchEvent(new CustomEvent(LINKED_VALUE_CHANGED, { bubbles: true, detail: { was } }));
  } catch (error) {
    console.warn('[linked-cell] could not announce a recalculated value', String(error).slice(0, 120));
  }
  return true;
}

/** The element that tells of a column, for several columns also the one that covers them. */
export function colElementAt(table: HTMLTableElement, col: number): Element | null {
  let left = col;
  // A selector would look for it through all rows.
  const group = [...table.children].find((child) => child.localName === 'colgroup');
  for (const each of group?.children ?? []) {
    if (each.hasAttribute(OVERLAY_ATTR)) continue;
    left -= Math.max(1, (each as HTMLTableColElement).span);
    if (left < 0) return each;
  }
  return null;
}
