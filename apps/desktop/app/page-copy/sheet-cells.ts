// Puts changed cells into a sheet's table in the page copy. Either all of them land or none; the rest of the table is
// not touched.

import { coversAsMany } from '#shared/page/cell-values.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { SheetCellChange, SheetCellsOp, TableTail, TableWidth } from '#shared/page/edit-operation.ts';
import { isChromeAttrName, isElementIdAttr } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { areAlike } from '#shared/sheets/formula/alike.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { soleHolder } from './id-index.ts';
import { beforeChange } from './source-text.ts';

export type SheetCellOpsResult = { ok: true; cells: number } | { ok: false; reason: string };

/**
 * `areOthers`: whoever tells a result may not know yet that rows or columns stand otherwise, and so a formula that names other cells keeps
 * them until the page's text says what it names.
 */
export function applySheetCellOps(
  copy: Document,
  op: Partial<Pick<SheetCellsOp, 'tableId' | 'cells' | 'tableAttrs' | 'tail' | 'width'>> | null | undefined,
  areOthers = false,
): SheetCellOpsResult {
  if (typeof op?.tableId !== 'string' || !op.tableId) return refused('no table id');
  const table = soleHolder(copy, op.tableId);
  if (!(table instanceof HTMLTableElement)) return refused('table not found (or not unique)');
  if (op.width) return applyWidth(copy, table, op.width);
  const { rows } = table;
  const plan: { cell: Element; next: Element }[] = [];
  const entries = Array.isArray(op.cells) ? op.cells : [];
  const parsed = parsedTogether(copy, entries);
  for (const [at, entry] of entries.entries()) {
    const { r, c, html } = entry ?? {};
    if (!Number.isInteger(r) || !Number.isInteger(c) || typeof html !== 'string')
      return refused('malformed cell op');
    const next = parsed ? parsed[at] : oneCell(copy, html);
    if (!next) return refused('cell markup is not one cell');
    const cell = toldCell(table, entry, elementIdOf(next));
    if (!cell && rows[r]?.cells[c]) return refused(`another cell at row ${r}, column ${c}`);
    if (!cell) return refused(`no cell at row ${r}, column ${c} (table has ${rows.length} rows)`);
    if (areOthers) keepFormula(cell, next);
    plan.push({ cell, next });
  }
  const attributes = (Array.isArray(op.tableAttrs) ? op.tableAttrs : []).filter(
    (entry) => typeof entry?.name === 'string' && mayBeSet(entry.name),
  );
  const tail = op.tail && tailIn(table, op.tail);
  if (tail === null) return refused(`the table doesn’t end there (it has ${rows.length} rows)`);
  if (plan.length || attributes.length || tail) beforeChange(copy);
  for (const { cell, next } of plan) cell.replaceWith(next);
  tail?.();
  for (const { name, value } of attributes) {
    if (value === null) table.removeAttribute(name);
    else table.setAttribute(name, String(value));
  }
  return { ok: true, cells: plan.length };
}

function applyWidth(
  copy: Document,
  table: HTMLTableElement,
  { come, cells, cols = 0 }: TableWidth,
): SheetCellOpsResult {
  const rows = [...table.rows];
  const leaving = come < 0 ? rows.flatMap((row) => [...row.cells].slice(come)) : [];
  const isBare = (cell: Element) => !cell.firstChild && !cell.attributes.length;
  if (rows.reduce((sum, row) => sum + row.cells.length, 0) !== cells) return refused('another number of cells');
  if (!leaving.every(isBare)) return refused('a column is written in');
  beforeChange(copy);
  for (const cell of leaving) cell.remove();
  for (let n = 0; n < come; n++) for (const row of rows) row.append(copy.createElement('td'));
  // Widths that a long sheet was only given to be shown aren't saved.
  const group = table.querySelector(':scope > colgroup');
  for (let n = 0; n < cols; n++) group?.append(copy.createElement('col'));
  for (let n = 0; n > cols; n--) group?.lastElementChild?.remove();
  return { ok: true, cells: 0 };
}

function keepFormula(cell: Element, next: Element): void {
  const formula = cell.getAttribute(GRID_ATTRS.formula);
  if (formula !== null && areAlike(formula, next.getAttribute(GRID_ATTRS.formula)))
    next.setAttribute(GRID_ATTRS.formula, formula);
}

/**
 * The cell with that id, or at that place. Somebody may have sorted the table meanwhile: its id, or that of its row, tells it more surely.
 * Null when it is gone.
 */
export function toldCell(
  table: HTMLTableElement,
  { r, c, rowId }: Omit<SheetCellChange, 'html'>,
  id: string | null | undefined,
): HTMLTableCellElement | null {
  const same = id ? soleHolder(table.ownerDocument, id) : null;
  if (same instanceof HTMLTableCellElement && table.contains(same)) return same;
  const row = rowId ? soleHolder(table.ownerDocument, rowId) : null;
  const isHere = row instanceof HTMLTableRowElement && table.contains(row);
  const cell = (isHere ? row.cells[c] : null) ?? table.rows[r]?.cells[c];
  return !cell || isAnother(cell, id) || isAnother(cell.parentElement!, rowId) ? null : cell;
}

/**
 * Whether a cell was told of by its place in a row that has another number of columns here, or new rows while some above them are
 * missing: they would take the places of these. A cell that has been merged or split here isn't what it was there, either.
 */
export function isTableOtherwise(copy: Document, { tableId, cells, tail }: Partial<SheetCellsOp>): boolean {
  const table = tableId ? soleHolder(copy, tableId) : null;
  if (tail && table instanceof HTMLTableElement && table.rows.length < tail.from) return true;
  return (Array.isArray(cells) ? cells : []).some((cell) => {
    const { rowId, inRow, html } = cell;
    const tag = html.slice(0, html.indexOf('>'));
    const there = table instanceof HTMLTableElement && toldCell(table, cell, tag.split(ID)[1]?.split('"')[0]);
    if (there && !coversAsMany(there, tag)) return true;
    const row = rowId && inRow ? soleHolder(copy, rowId) : null;
    return row instanceof HTMLTableRowElement && table?.contains(row) === true && row.cells.length !== inRow;
  });
}

const ID = ` ${ELEMENT_ID_ATTR}="`;

/** The one that is told of is gone, and its place is taken. */
function isAnother(there: Element, wanted: string | null | undefined): boolean {
  const id = elementIdOf(there);
  return Boolean(id && wanted && id !== wanted);
}

/**
 * Puts the new rows at the end of a table. Two people may have begun the same ones: then each cell goes to its place in them. Null when
 * the table ends with others by now.
 */
function tailIn(table: HTMLTableElement, { from, gone, html }: TableTail): (() => void) | null {
  const { rows } = table;
  const last = rows[from - 1];
  if (!rows.length || typeof html !== 'string') return null;
  const template = table.ownerDocument.createElement('template');
  template.innerHTML = html;
  const next = [...template.content.children];
  if (!next.every((row) => row instanceof HTMLTableRowElement)) return null;
  for (const el of template.content.querySelectorAll('*')) dropHandlers(el);
  if (last && rows.length === from + gone) {
    return () => {
      for (const row of [...rows].slice(from)) row.remove();
      last.after(...next);
    };
  }
  if (gone || !next.length || !next.every(elementIdOf)) return null;
  return () => {
    for (const row of next) joinRow(table, row as HTMLTableRowElement);
  };
}

function joinRow(table: HTMLTableElement, row: HTMLTableRowElement): void {
  const same = soleHolder(table.ownerDocument, elementIdOf(row)!);
  if (!(same instanceof HTMLTableRowElement)) {
    [...table.rows].at(-1)!.after(row);
    return;
  }
  for (const [c, cell] of [...row.cells].entries()) {
    const there = same.cells[c];
    if (!there) same.append(cell);
    else if (cell.textContent) there.replaceWith(cell);
  }
}

/** One parse for a whole column takes a fraction of one for each cell. Null when some markup isn't exactly one cell. */
function parsedTogether(copy: Document, entries: readonly { html?: unknown }[]): Element[] | null {
  if (entries.length < MANY || !entries.every((entry) => CLOSED_CELL.test(String(entry?.html)))) return null;
  const template = copy.createElement('template');
  template.innerHTML = entries.map(({ html }) => html).join('');
  const cells = [...template.content.children];
  if (cells.length !== entries.length || !cells.every((cell) => cell instanceof HTMLTableCellElement))
    return null;
  cells.forEach(dropHandlers);
  return cells;
}

/** Below that it makes no difference. */
const MANY = 50;
/** A cell of plain words: nothing in it can take in the cell behind it. */
const CLOSED_CELL = /^<(t[dh])(?: [^<>]*)?>[^<>]*<\/\1>$/;

/** Null when the markup isn't exactly one cell. */
export function oneCell(copy: Document, html: string): Element | null {
  const template = copy.createElement('template');
  template.innerHTML = html;
  const cell = template.content.firstElementChild;
  if (!(cell instanceof HTMLTableCellElement) || cell.nextElementSibling) return null;
  dropHandlers(cell);
  return cell;
}

function dropHandlers(cell: Element): void {
  for (const name of cell.getAttributeNames()) if (/^on/i.test(name)) cell.removeAttribute(name);
}

/** What a sheet's edit may say about its table: never who it is, what it runs or what the editor marks it with. */
function mayBeSet(name: string): boolean {
  return (
    /^[a-z_][\w.:-]*$/i.test(name) && !/^on/i.test(name) && !isChromeAttrName(name) && !isElementIdAttr(name)
  );
}

function refused(reason: string): SheetCellOpsResult {
  return { ok: false, reason };
}
