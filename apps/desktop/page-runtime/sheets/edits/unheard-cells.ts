/**
 * The shell drops what it is told of a version of the page that it has replaced meanwhile. Cells that were told in this moment
 * are put into the newer version, and told again.
 */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { SheetCellChange, SheetCellsOp } from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isBigSheetTable } from '#shared/sheets/dom/big-sheet-table.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { lastReport, wasHeard } from '../../core/collaboration/report-stamp.ts';
import { addressesOf, isChromeCell } from '../cells/addresses.ts';
import { columnsOf, columnsSince, gridOrderOf } from '../cells/grid-order.ts';
import { gridRows } from '../cells/table-views.ts';
import type { bringWordsHome } from '../entry/lost-words.ts';
import { cellsOfMarkup, cleanCell, morphSheetCell, toldCells } from './cell-changes.ts';
import { authoredRows, putTail } from './grown-rows.ts';

type Told = Omit<SheetCellsOp, 'type' | 'timestamp' | 'elementId'>;

/** To be called right after the operation was posted. */
export function noteToldCells(table: HTMLTableElement, told: Told): void {
  if (!told.cells.length && !told.tableAttrs && !told.tail) return;
  tellings.push({ report: lastReport(), told, columns: columnsOf(table) });
  if (tellings.length > MOST_ON_THEIR_WAY) tellings.shift();
}

/**
 * To be called before a newer version comes. Below a long sheet, rows that a colleague has begun are shown ahead of the page's text: a
 * version may still lack them, and what the person has told of there.
 */
export function holdToldRows(): void {
  rowsBefore.clear();
  gridsBefore.clear();
  for (const { told } of tellings) {
    const table = gridsBefore.has(told.tableId) ? null : elementsHolding(document, told.tableId)[0];
    if (table instanceof HTMLTableElement) {
      const rows = gridRows(table);
      const named = rows.flatMap((cells) => {
        const row = cells[0]?.parentElement;
        return row ? [[elementIdOf(row), { row, cells }] as const] : [];
      });
      const sort = table.getAttribute(GRID_VIEW_ATTRS.sort);
      gridsBefore.set(told.tableId, { rows, named: new Map(named), sort });
    }
    // With its spare rows, a table of few cells may be long enough to tell only of its new rows.
    if (table instanceof HTMLTableElement && (told.tail || isBigSheetTable(table)))
      rowsBefore.set(told.tableId, authoredRows(table).map(elementIdOf));
  }
}

/** A newer version stands in the page; `ack` is the last report that is in it. `bringHome` is for words whose row or column is gone. */
export function bringBackUnheard(
  ack: string | null | undefined,
  tell: (table: HTMLTableElement, told: Told) => void,
  bringHome: typeof bringWordsHome = () => {},
): void {
  const unheard = tellings.filter(({ report }) => !wasHeard(report, ack));
  tellings = [];
  for (const telling of unheard) {
    const { tableId } = telling.told;
    const table = elementsHolding(document, tableId)[0];
    if (!(table instanceof HTMLTableElement)) continue;
    const told = asNow(table, telling);
    const missing = putBack(table, told);
    if (missing) tell(table, missing);
    const before = gridsBefore.get(tableId);
    if (!before) continue;
    const rowBefore = (id?: string) => (id ? before.named.get(id) : undefined);
    const live = toldCells(table, told.cells);
    // The person may have taken them back since.
    const words = told.cells.filter(({ rowId, html }, at) => {
      const text = live[at] ? '' : cellsOfMarkup([html])[0]?.textContent;
      return text && rowBefore(rowId)?.cells.some(({ textContent }) => textContent === text);
    });
    bringHome(table, words, (rowId) => {
      const row = rowBefore(rowId)?.row;
      return row ? { row, order: gridOrderOf(table, before.rows, before.sort) } : null;
    });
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

interface GridBefore {
  rows: ReturnType<typeof gridRows>;
  /** By the rows' ids. The newer version may have taken cells out of them. */
  named: ReadonlyMap<string | null, { row: Element; cells: readonly HTMLTableCellElement[] }>;
  sort: string | null;
}

let tellings: Telling[] = [];
/** The ids of the rows that each table had before the newer version came. */
const rowsBefore = new Map<string, (string | null)[]>();
/** How each table stood before the newer version came. */
const gridsBefore = new Map<string, GridBefore>();
const MOST_ON_THEIR_WAY = 50;

/** Others may have put in columns, or taken some away, since the cells were told of: these have no place (-1). */
function asNow(table: HTMLTableElement, { told, columns }: Telling): Told {
  const columnNow = columnsSince(table, columns);
  const cells = told.cells.map((cell) => ({ ...cell, c: columnNow(cell.c) }));
  const areMoved = columns.some((_, c) => columnNow(c) !== c);
  if (!told.tail || !areMoved) return { ...told, cells };
  const rows = rowsOf(told.tail.html);
  for (const row of rows) moveCells(row, columnNow, columnsOf(table).length);
  return { ...told, cells, tail: { ...told.tail, html: rows.map(({ outerHTML }) => outerHTML).join('') } };
}

/** A word whose column is gone stays behind the others: it has just been written. */
function moveCells(row: HTMLTableRowElement, columnNow: (column: number) => number, width: number): void {
  const next: HTMLTableCellElement[] = [];
  const left: HTMLTableCellElement[] = [];
  for (const [c, cell] of [...row.cells].entries()) {
    const place = columnNow(c);
    if (place >= 0) next[place] = cell;
    else if (cell.textContent) left.push(cell);
  }
  const cells = Array.from(
    { length: Math.max(width, next.length) },
    (_, c) => next[c] ?? document.createElement('td'),
  );
  row.replaceChildren(...cells, ...left);
}

/** Answers what the page lacked; null when it had everything. */
function putBack(table: HTMLTableElement, { tableId, cells, tableAttrs = [], tail }: Told): Told | null {
  const ownRows = rowsOf(tail?.html ?? '');
  const inTail = ownRows.flatMap((row, at) => {
    const place = { r: tail!.from + at, rowId: elementIdOf(row) ?? undefined };
    return [...row.cells].flatMap((cell, c) =>
      cell.textContent ? [{ ...place, c, html: cell.outerHTML }] : [],
    );
  });
  const rows = missingRows(table, cells, ownRows);
  const missing = rows.length > 0 && {
    from: authoredRows(table).length,
    gone: 0,
    html: rows.map(({ outerHTML }) => outerHTML).join(''),
  };
  if (missing) putTail(table, missing);
  const areBack = new Set(rows.map(elementIdOf));
  const written = [...cells, ...inTail].filter(({ rowId }) => !rowId || !areBack.has(rowId));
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

/** The rows at the end that the newer version lacks, down to the last of which the person has told, with what they have told. */
function missingRows(
  table: HTMLTableElement,
  cells: readonly SheetCellChange[],
  ownRows: readonly HTMLTableRowElement[],
): HTMLTableRowElement[] {
  const now = authoredRows(table);
  const there = new Set(now.map(elementIdOf));
  const before = rowsBefore.get(elementIdOf(table) ?? '') ?? [];
  const last = before.findLastIndex((id) => there.has(id));
  // Otherwise its rows have other names altogether.
  const ids = last < 0 ? [] : before.slice(last + 1);
  const width = [...(now.at(-1)?.cells ?? [])].filter((cell) => !isChromeCell(cell)).length;
  const rows = ids.map((id) => ownRows.find((row) => elementIdOf(row) === id) ?? emptyRow(id, width));
  for (const { rowId, c, html } of cells) {
    const cell = rowId && rows[ids.indexOf(rowId)]?.cells[c];
    if (cell) cell.outerHTML = html;
  }
  return rows.slice(0, rows.findLastIndex((row) => ownRows.includes(row) || row.textContent) + 1);
}

function emptyRow(id: string | null, width: number): HTMLTableRowElement {
  const row = document.createElement('tr');
  if (id) row.setAttribute(ELEMENT_ID_ATTR, id);
  for (let c = 0; c < width; c++) row.insertCell();
  return row;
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
