/** Cells that are pasted into a grid: our own copy brings its formulas, any other table its texts. */
import {
  adjustFormulaRefs,
  followMovedBlock,
  type StructuralEdit,
} from '#shared/sheets/formula/adjust-references.ts';
import { offsetFormula } from '#shared/sheets/formula/formula-text.ts';
import type { CellAddress, GridRect } from '#shared/sheets/formula/values.ts';
import { dayOrderAmong } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { tableOperation } from '../../editing/tables/table-structure.ts';
import { giveLook, lookOf } from '../cells/cell-look.ts';
import { takeOlderNumbers } from '../cells/new-amounts.ts';
import { cellsIn, rectOf } from '../cells/ranges.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { addressMapOf, shownRowsOf } from '../cells/table-views.ts';
import { gridFollowers } from '../edits/grid-followers.ts';
import { changeGrid } from '../edits/transaction.ts';
import { refreshFormulaBar } from '../entry/formula-bar.ts';
import { type GridCopyPayload, holdsNothing } from '../selection/block.ts';
import { documentCellAt } from '../selection/document-blocks.ts';
import { gridSelectionCells, setGridSelection, sheetCellAt } from '../selection/grid-selection.ts';
import { gridSelAnchor } from '../selection/selection-state.ts';
import { paintTableHeads } from '../view/heads.ts';
import { isPadCell, padSheetCols, padTable } from '../view/pads.ts';
import { pastedDocumentRows, pastedGridRows } from './pasted-rows.ts';
import { cellsBefore, type PlacedCell, placeInCell } from './place-cell.ts';

/** What the next paste in this frame finds, also where the system's clipboard can't be written. */
export function setGridClipboard(payload: object): void {
  const copied = payload as GridCopyPayload;
  if (!copied.isCut || !holdsNothing(copied)) clipboard = copied;
}

/** Rows or columns of the table have come or gone since its cells were cut: what these name has moved. */
export function followInClipboard(table: HTMLTableElement, edit: StructuralEdit): void {
  const left = clipboard?.isCut ? placeLeftBy(clipboard, table) : null;
  if (!clipboard || !left || left.c1 - left.c0 + 1 !== clipboard.rows[0]!.length) return;
  const rows = (clipboard.moved?.rows ?? clipboard.rows).map((row) =>
    row.map((each) => ({ ...each, formula: each.formula && adjustFormulaRefs(each.formula, edit) })),
  );
  clipboard = { ...clipboard, moved: { rows, to: left } };
}

/**
 * Answers whether the text was placed: a single value is typed like any other. In a document, cells are placed in others,
 * and anything else is pasted as text is.
 */
export function pasteIntoGrid(text: string, cell: HTMLTableCellElement | null, html = ''): boolean {
  const at = firstOfBlock(cell ?? gridSelAnchor);
  const isSheet = at !== null && sheetCellAt(at) !== null;
  const table = at && (isSheet || documentCellAt(at)) ? at.closest('table') : null;
  const place = at && table ? addressMapOf(table).anchor.get(at) : null;
  if (!at || !table || !place) return false;
  const own = clipboard && (!text || text.trimEnd() === clipboard.text.trimEnd()) ? clipboard : null;
  const left = own?.isCut ? placeLeftBy(own, table) : null;
  const held = own && heldRows(own, left);
  const copied: CarriedCell[][] | null =
    held ?? (isSheet ? pastedGridRows(text, html, 1) : pastedDocumentRows(text, html, table));
  if (!copied) return false;
  // A column that goes on past its data is copied with its spare cells, and there may be twice as many by now.
  const isOnce =
    own !== null && (own.isCut || (own.corners[0] !== own.corners[1] && isPadCell(own.corners[1])));
  const rows = isOnce ? copied : repeatedOver(gridSelectionCells(), at, copied);
  const cols = Math.max(...rows.map((row) => row.length));
  const targetRows = () => shownRowsFrom(table, place);
  const block = left ?? (own?.isCut ? blockElsewhere(own, table) : null);
  const followed = (formula: string) =>
    block ? followMovedBlock(formula, block, place.row - block.r0, place.col - block.c0) : formula;
  const places = () =>
    placesOf(table, rows, place, (formula, from, to) =>
      followed(from && !own?.isCut ? offsetFormula(formula, to.row - from.row, to.col - from.col) : formula),
    );
  const formulaOf = (each: Element) => each.getAttribute(GRID_ATTRS.formula)!;
  const following = left
    ? [...table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`)].filter(
        (each) => followed(formulaOf(each)) !== formulaOf(each),
      )
    : [];
  // What is moved in a sheet leaves no colours behind. Cells of a document keep theirs.
  const coloured = left && isSheet ? cellsIn(table, left).filter(lookOf) : [];
  const order = dayOrderAmong(
    rows.flat().map(({ text, shown = text }) => [shown, shown === text ? null : text]),
  );
  const atFirst = places();
  const followers = left ? gridFollowers.followCells(table, followed) : null;
  // What goes along is a part of the step only when that tells the whole table.
  const before = followers
    ? null
    : cellsBefore(
        table,
        [...atFirst.map(({ target }) => target), ...following, ...coloured],
        atFirst.flatMap(({ cell }) => cell.formula ?? []),
      );
  const change = () => {
    followers?.();
    for (const each of following) each.setAttribute(GRID_ATTRS.formula, followed(formulaOf(each)));
    if (isSheet) {
      const hidden = addressMapOf(table).at.length - place.row - targetRows().length;
      padTable(table, place.row + hidden + rows.length + 1);
      padSheetCols(table, place.col + cols);
    } else growTableFor(table, place.row + rows.length, place.col + cols);
    // From the last one on: the first that is written makes all the spare rows above it real.
    for (const each of coloured) giveLook(each, '');
    const placed = (before ? atFirst : places()).reverse();
    for (const { target, cell } of placed)
      if (target) placeInCell(target, { ...cell, order, isMoved: left !== null });
    takeOlderNumbers(
      table,
      placed.flatMap(({ target }) => target ?? []),
    );
    if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  };
  const elsewhere = isSheet && own?.isCut && !left ? colouredElsewhere(own) : [];
  if (elsewhere.length) {
    undoManager.together('Paste', () => {
      changeGrid(table, 'Paste', before, change);
      changeGrid(elsewhere[0]!.closest('table')!, 'Paste', elsewhere, () => {
        for (const each of elsewhere) giveLook(each, '');
      });
    });
  } else changeGrid(table, 'Paste', before, change);
  // It has arrived; pasted once more, it is a copy that nothing follows.
  if (left) {
    const asPasted = held!.map((row) =>
      row.map((each) => ({ ...each, formula: each.formula && followed(each.formula) })),
    );
    clipboard = { ...own!, corners: [at, at], rows: asPasted, moved: undefined };
  }
  if (isSheet) paintTableHeads(table);
  const last = addressMapOf(table).at[targetRows()[rows.length - 1] ?? -1]?.[place.col + cols - 1];
  setGridSelection(at, last ?? at);
  refreshFormulaBar(at);
  return true;
}

/** A selected block is filled with what fits into it several times, as a formula that was copied for a whole column. */
function repeatedOver(
  block: readonly HTMLTableCellElement[],
  first: HTMLTableCellElement,
  copied: CarriedCell[][],
): CarriedCell[][] {
  const width = block.findIndex((cell) => cell.parentElement !== first.parentElement);
  const across = width < 0 ? block.length : width;
  const down = block.length / across;
  const cols = copied[0]!.length;
  const fits = block[0] === first && down % copied.length === 0 && across % cols === 0;
  if (!fits || copied.some((row) => row.length !== cols)) return copied;
  if (block.some((cell) => cell.colSpan > 1 || cell.rowSpan > 1)) return copied;
  return Array.from({ length: down }, (_, r) =>
    Array.from({ length: across }, (__, c) => copied[r % copied.length]![c % cols]!),
  );
}

/** `from`: where it was copied. */
type CarriedCell = PlacedCell & { from?: CellAddress };

/** Where each of them goes; without a target where the table has to grow first. What would go under a merged cell has no place. */
function placesOf(
  table: HTMLTableElement,
  rows: readonly (readonly CarriedCell[])[],
  place: CellAddress,
  carried: (formula: string, from: CellAddress | undefined, to: CellAddress) => string,
): { target: HTMLTableCellElement | null | undefined; cell: PlacedCell }[] {
  const into = shownRowsFrom(table, place);
  const { at: slots, anchor } = addressMapOf(table);
  return rows.flatMap((line, r) =>
    line.flatMap(({ formula, from, ...words }, c) => {
      const to = { row: into[r] ?? slots.length, col: place.col + c };
      const target = slots[to.row]?.[to.col];
      const first = target && anchor.get(target);
      if (first && (first.row !== to.row || first.col !== to.col)) return [];
      return [{ target, cell: { ...words, formula: formula && carried(formula, from, to) } }];
    }),
  );
}

/** Rows that a filter hides keep what they hold. */
function shownRowsFrom(table: HTMLTableElement, { row: first }: CellAddress): number[] {
  return shownRowsOf(table).filter((row) => row >= first);
}

/** A document's table has no cells to spare: rows and columns like its last ones are added. */
function growTableFor(table: HTMLTableElement, rows: number, cols: number): void {
  const slots = () => addressMapOf(table).at;
  const add = (cell: HTMLTableCellElement | null | undefined, command: string) =>
    cell != null && tableOperation(cell, command);
  const widest = () => slots().reduce((most, row) => Math.max(most, row.length), 0);
  for (let width = widest(); width < cols; width++) {
    const last = slots().find((row) => row[width - 1])?.[width - 1];
    if (!add(last, 'insertColumnRight')) return;
  }
  const missing = rows - slots().length;
  if (missing <= 0 || !add(slots().at(-1)!.find(Boolean), 'insertRowBelow')) return;
  const added = table.rows[table.rows.length - 1]!;
  added.after(...Array.from({ length: missing - 1 }, () => added.cloneNode(true)));
}

/** A block may have been drawn from any of its corners. */
function firstOfBlock(cell: HTMLTableCellElement | null): HTMLTableCellElement | null {
  const block = gridSelectionCells();
  return cell && block.includes(cell) ? block[0]! : cell;
}

/**
 * Where cut cells stood, while they still stand empty. After an undo of the cut nothing has moved, and where a filter hid
 * rows between them, they haven't moved as one block.
 */
function placeLeftBy({ corners, rows }: GridCopyPayload, table: HTMLTableElement): GridRect | null {
  const rect = corners.every((cell) => table.contains(cell)) ? rectOf(...corners) : null;
  if (!rect || rect.r1 - rect.r0 + 1 !== rows.length) return null;
  return cellsIn(table, rect).every((cell) => cell.textContent === '') ? rect : null;
}

/** Where the cells stood that were cut in another sheet: what their formulas name of each other comes along. */
function blockElsewhere({ corners, rows }: GridCopyPayload, table: HTMLTableElement): GridRect | null {
  const [first, last] = [rows[0]?.[0]?.from, rows.at(-1)?.at(-1)?.from];
  const isWhole = first && last && last.row - first.row + 1 === rows.length;
  return isWhole && !table.contains(corners[0])
    ? { r0: first.row, c0: first.col, r1: last.row, c1: last.col }
    : null;
}

/** The cells of another sheet that were cut and stand there empty, as long as they have the looks that go along. */
function colouredElsewhere(cut: GridCopyPayload): HTMLTableCellElement[] {
  const table = cut.corners[0].isConnected && sheetCellAt(cut.corners[0])?.closest('table');
  const left = table && placeLeftBy(cut, table);
  if (!left) return [];
  const { at } = addressMapOf(table);
  return cut.rows.flatMap((row, r) =>
    row.flatMap(({ look }, c) => {
      const cell = look ? at[left.r0 + r]?.[left.c0 + c] : null;
      return cell && lookOf(cell) === look ? cell : [];
    }),
  );
}

/** After an undo the cells may stand where they were cut. */
function heldRows({ rows, moved }: GridCopyPayload, left: GridRect | null): GridCopyPayload['rows'] {
  return moved && left?.r0 === moved.to.r0 && left.c0 === moved.to.c0 ? moved.rows : rows;
}

let clipboard: GridCopyPayload | null = null;
