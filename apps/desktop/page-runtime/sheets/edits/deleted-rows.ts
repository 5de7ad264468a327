/** The rows and columns that the person has deleted of late, and their table as it was before. */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { SheetCellChange } from '#shared/page/edit-operation.ts';
import { areAlike } from '#shared/sheets/formula/alike.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { idOfMarkup } from '../../core/collaboration/blocks.ts';
import { isChromeCell } from '../cells/addresses.ts';
import { type GridOrder, gridOrderOf } from '../cells/grid-order.ts';
import { cellsOfMarkup } from './cell-changes.ts';

export interface DeletedRows {
  tableId: string;
  /** The table before the deletion. */
  markup: string;
  before: GridOrder;
  after: GridOrder;
  time: number;
}

/** To be called right after an edit of the table's shape, with what it was before. */
export function noteDeletedRows(table: HTMLTableElement, before: GridOrder, markup: string): void {
  const after = gridOrderOf(table);
  const left = new Set([...after.rows, ...after.columns]);
  const tableId = elementIdOf(table);
  if (!tableId || [...before.rows, ...before.columns].every((name) => left.has(name))) return;
  deletions = [...recentOnes().slice(1 - MOST_DELETIONS), { tableId, markup, before, after, time: Date.now() }];
}

/** Answers the deletions in this table whose rows are back, with the ids of these. They are no longer known afterwards. */
export function takeReturned(table: HTMLTableElement): [DeletedRows, ReadonlySet<string>][] {
  const tableId = elementIdOf(table);
  deletions = recentOnes();
  const ofTable = deletions.filter((one) => one.tableId === tableId);
  if (!ofTable.length) return [];
  const now = new Set(gridOrderOf(table).rows);
  const returned = ofTable.flatMap((one): [DeletedRows, ReadonlySet<string>][] => {
    const left = new Set(one.after.rows);
    const back = one.before.rows.filter((id) => now.has(id) && !left.has(id));
    return back.length ? [[one, new Set(back)]] : [];
  });
  const gone = new Set(returned.map(([one]) => one));
  deletions = deletions.filter((one) => !gone.has(one));
  return returned;
}

/** Of cells that somebody has told of, and that have no place in the table: those in which they wrote before they heard that the column is gone. */
export function writtenInDeletedColumns(
  table: HTMLTableElement,
  told: readonly SheetCellChange[],
): SheetCellChange[] {
  const tableId = elementIdOf(table);
  const before = told.length > 0 ? recentOnes().findLast((one) => one.tableId === tableId) : undefined;
  if (!before) return [];
  const template = document.createElement('template');
  template.innerHTML = before.markup;
  const rows = new Map(Array.from(template.content.querySelectorAll('tr'), (row) => [elementIdOf(row), row]));
  return told.filter(({ c, rowId, html }) => {
    // Those of a row that is gone bring it back with the page's text.
    const row = rowId && elementsHolding(table, rowId).length > 0 ? rows.get(rowId) : undefined;
    const id = idOfMarkup(html);
    const saved = [...(row?.cells ?? [])].filter((cell) => !isChromeCell(cell));
    const was = id ? saved.find((cell) => elementIdOf(cell) === id) : saved[c];
    const now = cellsOfMarkup([html])[0];
    if (!was || !now?.textContent) return false;
    const [old, formula] = [was, now].map((cell) => cell.getAttribute(GRID_ATTRS.formula));
    // What is only worked out anew, nobody has written.
    return formula ? !old || !areAlike(old, formula) : now.textContent !== was.textContent;
  });
}

function recentOnes(): DeletedRows[] {
  return deletions.filter(({ time }) => time > Date.now() - UNHEARD_MS);
}

let deletions: DeletedRows[] = [];
const MOST_DELETIONS = 5;
/** Later on, rows come back with an older version of the page, and are to be as they were then. */
const UNHEARD_MS = 60_000;
