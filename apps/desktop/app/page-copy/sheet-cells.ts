// Puts changed cells into a sheet's table in the page copy. Either all of them land or none; the rest of the table is
// not touched.

import type { SheetCellsOp } from '#shared/page/edit-operation.ts';
import { isChromeAttrName, isElementIdAttr } from '#shared/page/editor-marks.ts';
import { soleHolder } from './id-index.ts';
import { beforeChange } from './source-text.ts';

export type SheetCellOpsResult = { ok: true; cells: number } | { ok: false; reason: string };

export function applySheetCellOps(
  copy: Document,
  op: Partial<Pick<SheetCellsOp, 'tableId' | 'cells' | 'tableAttrs'>> | null | undefined,
): SheetCellOpsResult {
  if (typeof op?.tableId !== 'string' || !op.tableId) return refused('no table id');
  const table = soleHolder(copy, op.tableId);
  if (!(table instanceof HTMLTableElement)) return refused('table not found (or not unique)');
  const { rows } = table;
  const plan: { cell: Element; next: Element }[] = [];
  for (const entry of Array.isArray(op.cells) ? op.cells : []) {
    const { r, c, html } = entry ?? {};
    if (!Number.isInteger(r) || !Number.isInteger(c) || typeof html !== 'string')
      return refused('malformed cell op');
    const cell = rows[r]?.cells[c];
    if (!cell) return refused(`no cell at row ${r}, column ${c} (table has ${rows.length} rows)`);
    const next = oneCell(copy, html);
    if (!next) return refused('cell markup is not one cell');
    plan.push({ cell, next });
  }
  const attributes = (Array.isArray(op.tableAttrs) ? op.tableAttrs : []).filter(
    (entry) => typeof entry?.name === 'string' && mayBeSet(entry.name),
  );
  if (plan.length || attributes.length) beforeChange(copy);
  for (const { cell, next } of plan) cell.replaceWith(next);
  for (const { name, value } of attributes) {
    if (value === null) table.removeAttribute(name);
    else table.setAttribute(name, String(value));
  }
  return { ok: true, cells: plan.length };
}

function oneCell(copy: Document, html: string): Element | null {
  const template = copy.createElement('template');
  template.innerHTML = html;
  const cell = template.content.firstElementChild;
  if (!(cell instanceof HTMLTableCellElement) || cell.nextElementSibling) return null;
  for (const name of cell.getAttributeNames()) if (/^on/i.test(name)) cell.removeAttribute(name);
  return cell;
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
