/**
 * The shell drops what it is told of a version of the page that it has replaced meanwhile. Cells that were told in this moment
 * are put into the newer version, and told again.
 */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { SheetCellChange, SheetCellsOp } from '#shared/page/edit-operation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { lastReport, wasHeard } from '../../core/collaboration/report-stamp.ts';
import { addressesOf } from '../cells/addresses.ts';
import { columnsOf, columnsSince } from '../cells/grid-order.ts';
import { cleanCell, morphSheetCell, toldCells } from './cell-changes.ts';
import { authoredRows, putTail, rowsMarkup } from './grown-rows.ts';

type Told = Omit<SheetCellsOp, 'type' | 'timestamp' | 'elementId'>;

/** To be called right after the operation was posted. */
export function noteToldCells(table: HTMLTableElement, told: Told): void {
  if (!told.cells.length && !told.tableAttrs && !told.tail) return;
  tellings.push({ report: lastReport(), told, columns: columnsOf(table) });
  if (tellings.length > MOST_ON_THEIR_WAY) tellings.shift();
}

/** A newer version stands in the page; `ack` is the last report that is in it. */
export function bringBackUnheard(
  ack: string | null | undefined,
  tell: (table: HTMLTableElement, told: Told) => void,
): void {
  const unheard = tellings.filter(({ report }) => !wasHeard(report, ack));
  tellings = [];
  for (const telling of unheard) {
    const table = elementsHolding(document, telling.told.tableId)[0];
    const missing = table instanceof HTMLTableElement ? putBack(table, asNow(table, telling)) : null;
    if (missing) tell(table as HTMLTableElement, missing);
  }
}

/** The cells that the person has told of since the last report that the shell knew: it will hear of them after what it has just sent. */
export function cellsToldSince(
  table: HTMLTableElement,
  ack: string | null | undefined,
): ReadonlySet<HTMLTableCellElement | null> {
  const unheard = tellings.filter(
    ({ report, told }) => !wasHeard(report, ack) && told.tableId === elementIdOf(table),
  );
  return new Set(unheard.flatMap((telling) => toldCells(table, asNow(table, telling).cells)));
}

interface Telling {
  report: number;
  told: Told;
  /** As they stood then. */
  columns: readonly string[];
}

let tellings: Telling[] = [];
const MOST_ON_THEIR_WAY = 50;

/** Others may have put in columns, or taken some away, since the cells were told of. */
function asNow(table: HTMLTableElement, { told, columns }: Telling): Told {
  const columnNow = columnsSince(table, columns);
  const cells = told.cells.map((cell) => ({ ...cell, c: columnNow(cell.c) })).filter(({ c }) => c >= 0);
  return { ...told, cells };
}

/** Answers what the page lacked; null when it had everything. */
function putBack(table: HTMLTableElement, { tableId, cells, tableAttrs = [], tail }: Told): Told | null {
  const written = [...cells];
  let missing: Told['tail'];
  if (tail?.html) {
    const there = authoredRows(table).length;
    const rows = rowsOf(tail.html);
    const html = there < tail.from ? '' : rowsMarkup(rows.slice(there - tail.from));
    if (html) missing = { from: there, gone: 0, html };
    for (const [at, row] of rows.slice(0, Math.max(0, there - tail.from)).entries()) {
      const rowId = elementIdOf(row) ?? undefined;
      for (const [c, cell] of [...row.cells].entries())
        if (cell.textContent) written.push({ r: tail.from + at, c, rowId, html: cell.outerHTML });
    }
    if (missing && !putTail(table, missing)) missing = undefined;
  }
  const lost = lostCells(table, written);
  for (const [cell, { html }] of lost) morphSheetCell(cell, html);
  const places = addressesOf(table, lost.keys());
  const attrs = tableAttrs.filter(({ name, value }) => table.getAttribute(name) !== value);
  for (const { name, value } of attrs) {
    if (value === null) table.removeAttribute(name);
    else table.setAttribute(name, value);
  }
  if (!lost.size && !attrs.length && !missing) return null;
  const again = [...places].map(([cell, place]) => ({ ...place, html: cleanCell(cell) }));
  return {
    tableId,
    cells: again,
    ...(attrs.length && { tableAttrs: attrs }),
    ...(missing && { tail: missing }),
  };
}

/** What only shows another result is worked out again by itself. */
function lostCells(
  table: HTMLTableElement,
  cells: readonly SheetCellChange[],
): Map<HTMLTableCellElement, SheetCellChange> {
  const lost = new Map<HTMLTableCellElement, SheetCellChange>();
  for (const [at, cell] of toldCells(table, cells).entries()) {
    const change = cells[at]!;
    const wanted = rowsOf(`<tr>${change.html}</tr>`)[0]?.cells[0];
    if (!wanted || !cell) continue;
    const formula = wanted.getAttribute(GRID_ATTRS.formula);
    const isResult = formula !== null && formula === cell.getAttribute(GRID_ATTRS.formula);
    if (!isResult && cleanCell(cell) !== change.html) lost.set(cell, change);
  }
  return lost;
}

function rowsOf(html: string): HTMLTableRowElement[] {
  const template = document.createElement('template');
  template.innerHTML = html;
  return [...template.content.children].filter((row) => row instanceof HTMLTableRowElement);
}
