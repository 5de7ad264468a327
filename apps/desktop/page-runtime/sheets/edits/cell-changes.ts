/** What an edit has made of single cells: those that were noted before it, and those that followed by themselves. */

import { coversAsMany } from '#shared/page/cell-values.ts';
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { SheetCellChange, SheetCellsEntry } from '#shared/page/edit-operation.ts';
import { ENTERING_ATTR, isChromeAttrName } from '#shared/page/editor-marks.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { idOfMarkup } from '../../core/collaboration/blocks.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { type AuthoredAddress, addressesOf, cellsAtAddresses } from '../cells/addresses.ts';

export interface CellChanges {
  cells: SheetCellsEntry['cells'];
  derived: (AuthoredAddress & { after: string })[];
}

export function cleanCell(cell: Element): string {
  const { outerHTML } = cell;
  // A spare one would be left out.
  const isSpare = cell.hasAttribute(SHEET_PADCOL_ATTR);
  return stripTransientEditorChrome(isSpare ? outerHTML.replace(` ${SHEET_PADCOL_ATTR}=""`, '') : outerHTML);
}

export function collectCellChanges(
  table: HTMLTableElement,
  changed: Iterable<HTMLTableCellElement>,
  noted: ReadonlyMap<HTMLTableCellElement, string>,
  clean: (cell: Element) => string = cleanCell,
): CellChanges {
  const cells: CellChanges['cells'] = [];
  const derived: CellChanges['derived'] = [];
  for (const [cell, place] of addressesOf(table, new Set([...noted.keys(), ...changed]))) {
    if (!cell.isConnected) continue;
    const before = noted.get(cell);
    const after = clean(cell);
    if (before === undefined) derived.push({ ...place, after });
    else if (before !== after) cells.push({ ...place, before, after });
  }
  return { cells: cells.sort(inReadingOrder), derived: derived.sort(inReadingOrder) };
}

/**
 * The live cells that are told of. Others may have sorted the table meanwhile: an id tells a cell more surely than its place.
 * Null where the cell is gone, and another one stands there, and where it has been merged or split since.
 */
export function toldCells(
  table: HTMLTableElement,
  told: readonly SheetCellChange[],
): (HTMLTableCellElement | null)[] {
  const atPlaces = cellsAtAddresses(table, told);
  return told.map(({ html }, at) => {
    const id = idOfMarkup(html);
    const cell = id ? elementsHolding(table, id)[0] : undefined;
    const there = cell instanceof HTMLTableCellElement ? cell : atPlaces[at]!;
    const isAnother = there !== cell && id && there && elementIdOf(there);
    const tag = html.slice(0, html.indexOf('>'));
    return isAnother || (there && !coversAsMany(there, tag)) ? null : there;
  });
}

export function asWritten({ r, c, rowId, inRow, after }: AuthoredAddress & { after: string }): SheetCellChange {
  return { r, c, ...(rowId && { rowId }), ...(inRow && { inRow }), html: after };
}

/**
 * Turns a live cell into the given markup. The element stays, and whoever holds on to it. What is just being typed there stays, too:
 * given up, the cell holds this.
 */
export function morphSheetCell(cell: HTMLTableCellElement, html: string): void {
  turnCellInto(cell, parsed(html).firstElementChild);
}

/** The cells that these markups stand for. Read together, thousands of them take a fraction of the time. */
export function cellsOfMarkup(htmls: readonly string[]): (Element | null)[] {
  const cells = [...parsed(htmls.join('')).children];
  // One that doesn't end by itself takes in those behind it.
  const areWhole = cells.length === htmls.length && cells.every((cell, at) => cell.outerHTML === htmls[at]);
  return areWhole ? cells : htmls.map((html) => parsed(html).firstElementChild);
}

function parsed(html: string): DocumentFragment {
  const template = document.createElement('template');
  template.innerHTML = html;
  return template.content;
}

/** The same with a cell that stands nowhere; what it holds moves. */
export function turnCellInto(cell: HTMLTableCellElement, wanted: Element | null): void {
  if (!wanted || !/^t[dh]$/.test(wanted.localName)) return;
  for (const name of cell.getAttributeNames()) {
    if (!wanted.hasAttribute(name) && !isChromeAttrName(name)) cell.removeAttribute(name);
  }
  for (const { name, value } of wanted.attributes) {
    if (cell.getAttribute(name) !== value && !/^on/i.test(name)) cell.setAttribute(name, value);
  }
  if (cell.hasAttribute(ENTERING_ATTR)) cell.setAttribute(ENTERING_ATTR, wanted.innerHTML);
  else if (cell.innerHTML !== wanted.innerHTML) cell.replaceChildren(...wanted.childNodes);
}

type Place = { r: number; c: number };

function inReadingOrder(a: Place, b: Place): number {
  return a.r - b.r || a.c - b.c;
}
