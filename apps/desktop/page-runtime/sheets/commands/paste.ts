/** Cells that are pasted into a grid: our own copy brings its formulas, any other table its texts. */
import { followMovedBlock } from '#shared/sheets/formula/adjust-references.ts';
import { offsetFormula } from '#shared/sheets/formula/formula-text.ts';
import type { CellAddress, GridRect } from '#shared/sheets/formula/values.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { cellsIn, rectOf } from '../cells/ranges.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { addressMapOf } from '../cells/table-views.ts';
import { changeGrid } from '../edits/transaction.ts';
import type { GridCopyPayload } from '../selection/block.ts';
import { documentCellAt } from '../selection/document-blocks.ts';
import { gridPositionOf, setGridSelection, sheetCellAt } from '../selection/grid-selection.ts';
import { gridSelAnchor } from '../selection/selection-state.ts';
import { paintTableHeads } from '../view/heads.ts';
import { padSheetCols, padTable } from '../view/pads.ts';
import { type PlacedCell, placeInCell } from './place-cell.ts';

/** What the next paste in this frame finds, also where the system's clipboard can't be written. */
export function setGridClipboard(payload: object): void {
  clipboard = payload as GridCopyPayload;
}

/**
 * Answers whether the text was placed: a single value is typed like any other. In a document, only our own cells are placed
 * in others, where they fit; anything else is pasted as text is.
 */
export function pasteIntoGrid(text: string, cell: HTMLTableCellElement | null, html = ''): boolean {
  const at = cell ?? gridSelAnchor;
  const isSheet = at !== null && sheetCellAt(at) !== null;
  const table = at && (isSheet || documentCellAt(at)) ? at.closest('table') : null;
  const place = at && table ? addressMapOf(table).anchor.get(at) : null;
  if (!at || !table || !place) return false;
  const own = clipboard && (!text || text.trimEnd() === clipboard.text.trimEnd()) ? clipboard : null;
  const rows = own?.rows ?? (isSheet ? pastedGridRows(text, html) : null);
  if (!rows) return false;
  const here = gridPositionOf(at) ?? { r: 0, c: 0 };
  const from = own && !own.isCut ? own.origin : here;
  const cols = Math.max(...rows.map((row) => row.length));
  if (!isSheet && !hasRoom(table, { row: place.row + rows.length - 1, col: place.col + cols - 1 }))
    return false;
  const left = own?.isCut ? placeLeftBy(own, table) : null;
  const followed = (formula: string) =>
    left ? followMovedBlock(formula, left, place.row - left.r0, place.col - left.c0) : formula;
  changeGrid(table, 'Paste', null, () => {
    if (left) {
      for (const each of table.querySelectorAll(`[${GRID_ATTRS.formula}]`)) {
        const formula = each.getAttribute(GRID_ATTRS.formula)!;
        if (followed(formula) !== formula) each.setAttribute(GRID_ATTRS.formula, followed(formula));
      }
    }
    if (isSheet) {
      padTable(table, place.row + rows.length + 1);
      padSheetCols(table, place.col + cols);
    }
    const slots = addressMapOf(table).at;
    // From the last one on: the first that is written makes all the spare rows above it real.
    for (let r = rows.length - 1; r >= 0; r--) {
      for (let c = rows[r]!.length - 1; c >= 0; c--) {
        const target = slots[place.row + r]?.[place.col + c];
        const { formula, ...cell } = rows[r]![c]!;
        const moved = formula && followed(offsetFormula(formula, here.r - from.r, here.c - from.c));
        if (target) placeInCell(target, { ...cell, formula: moved });
      }
    }
    if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  });
  // It has arrived; pasted once more, it is a copy that nothing follows.
  if (left) {
    const asPasted = own!.rows.map((row) =>
      row.map((each) => ({ ...each, formula: each.formula && followed(each.formula) })),
    );
    clipboard = { ...own!, corners: [at, at], rows: asPasted };
  }
  if (isSheet) paintTableHeads(table);
  const last = addressMapOf(table).at[place.row + rows.length - 1]?.[place.col + cols - 1];
  setGridSelection(at, last ?? at);
  return true;
}

function hasRoom(table: HTMLTableElement, { row, col }: CellAddress): boolean {
  return addressMapOf(table).at[row]?.[col] != null;
}

/** Where cut cells stood, while they still stand empty. After an undo of the cut nothing has moved. */
function placeLeftBy({ corners }: GridCopyPayload, table: HTMLTableElement): GridRect | null {
  const rect = corners.every((cell) => table.contains(cell)) ? rectOf(...corners) : null;
  return rect && cellsIn(table, rect).every((cell) => cell.textContent === '') ? rect : null;
}

/** Null for anything but several cells. */
export function pastedGridRows(text: string, html = ''): PlacedCell[][] | null {
  const fromTable = /<table[\s>]/i.test(html) ? rowsFromHtmlTable(html) : null;
  if (fromTable && (fromTable.length > 1 || fromTable[0]!.length > 1)) return fromTable;
  const plain = text.replace(/\r\n?/g, '\n');
  if (!/[\t\n]/.test(plain)) return null;
  const lines = plain.replace(/\n$/, '');
  if (!lines) return null;
  return lines.split('\n').map((line) => line.split('\t').map((words) => ({ text: words, formula: null })));
}

export function rowsFromHtmlTable(html: string): PlacedCell[][] | null {
  try {
    const template = document.createElement('template');
    template.innerHTML = html;
    const table = template.content.querySelector('table');
    const rows = [...(table?.rows ?? [])]
      .map((row) =>
        [...row.cells].flatMap((cell): PlacedCell[] => [
          { text: pastedCellText(cell), formula: null },
          ...Array.from({ length: Math.min(50, Math.max(1, cell.colSpan)) - 1 }, () => ({
            text: '',
            formula: null,
          })),
        ]),
      )
      .filter((row) => row.length);
    return rows.length ? rows : null;
  } catch {
    return null;
  }
}

/** Line by line, as it is read. */
export function pastedCellText(cell: Element): string {
  const copy = cell.cloneNode(true) as Element;
  for (const br of copy.querySelectorAll('br')) br.replaceWith('\n');
  for (const block of copy.querySelectorAll('p, div, li')) block.append('\n');
  const lines = (copy.textContent ?? '').split('\n').map((line) => line.replace(/[ \t\u00A0]+/g, ' ').trim());
  return lines.join('\n').trim();
}

let clipboard: GridCopyPayload | null = null;
