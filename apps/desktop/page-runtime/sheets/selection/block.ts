/** What is done to a selected block of cells as a whole: it is emptied, formatted, copied. */
import { plainNumber } from '#shared/sheets/formats/format-display.ts';
import type { GridFormat } from '#shared/sheets/formats/grid-format.ts';
import type { CellAddress, GridRect } from '#shared/sheets/formula/values.ts';
import { showsDayOf, writtenMoment } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { emptyTableCell } from '../../core/operations/empty-cell.ts';
import { isEmptyLine } from '../../editing/caret/landing-caret.ts';
import { lookOf } from '../cells/cell-look.ts';
import { effectiveGridFormat } from '../cells/commit-cell.ts';
import { gridLocaleOf } from '../cells/dom-io.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { formatCells } from '../commands/format-cells.ts';
import { heldBy, markupOf, wordsOf } from '../commands/place-cell.ts';
import { changeGrid } from '../edits/transaction.ts';
import { refreshFormulaBar } from '../entry/formula-bar.ts';
import { sheetEntry } from '../entry/sheet-entry.ts';
import { gridSelectionCells, gridSelectionGrid } from './grid-selection.ts';
import { gridSelAnchor } from './selection-state.ts';

export interface CopiedCell {
  text: string;
  /** What it looked like, with its format. */
  shown: string;
  formula: string | null;
  /** A table that never calculates has none: its language says what its amounts are. */
  format?: GridFormat | null;
  /** All that it holds, where that is more than words. */
  markup?: string;
  /** Its colours, borders and alignment, where it has some of its own. */
  look: string;
  /** Where it stood; its formula is moved from there. */
  from: CellAddress;
}

export interface GridCopyPayload {
  text: string;
  rows: CopiedCell[][];
  /** The first and the last cell of the block. */
  corners: readonly [HTMLTableCellElement, HTMLTableCellElement];
  /** What was cut keeps its formulas as they are, and where it is pasted first, other formulas follow it. */
  isCut?: boolean;
  /** Where the cut cells stand since rows or columns have come or gone, and how their formulas read now. */
  moved?: { rows: CopiedCell[][]; to: GridRect } | undefined;
}

/** Null while a single cell's text is being edited: then its words are copied. */
export function gridCopyPayload(): GridCopyPayload | null {
  const cells = gridSelectionCells();
  if (!cells.length || (cells.length === 1 && sheetEntry.mode !== 'nav')) return null;
  const rows = gridSelectionGrid().map((places) =>
    places.map(({ cell, ...from }) => ({
      text: heldBy(cell),
      shown: wordsOf(cell),
      formula: cell?.getAttribute(GRID_ATTRS.formula) ?? null,
      ...(cell?.closest(`table[${GRID_ATTRS.grid}]`) && { format: effectiveGridFormat(cell) }),
      ...markupOf(cell),
      look: lookOf(cell),
      from,
    })),
  );
  const text = gridBlockText();
  const corners = [cells[0]!, cells.at(-1)!] as const;
  return { text, rows, corners };
}

/** Cutting empty cells takes nothing away: what was copied before can still be pasted. */
export function holdsNothing({ rows }: GridCopyPayload): boolean {
  return rows.flat().every(({ text, formula, markup }) => !text && formula === null && !markup);
}

/** What the selected cells hold: a tab between cells, a line for each row. */
export function gridBlockText(): string {
  // A new line would be a new row.
  const textOf = (cell: Element | null) => readableIn(cell).replaceAll('\n', ' ');
  const rows = gridSelectionGrid().map((places) => places.map(({ cell }) => textOf(cell)).join('\t'));
  return rows.join('\n');
}

/**
 * A day or a time as it is shown: in a letter, or in a sheet on another page, 45657 would be no day any more. A number has the decimal
 * sign of its page, as other programs there read it.
 */
function readableIn(cell: Element | null): string {
  const [shown, held] = [wordsOf(cell), heldBy(cell)];
  if (!cell || shown === held) return held;
  const moment = writtenMoment(shown, [[shown, held]]);
  const isTime = moment !== null && Math.abs(moment - Number(held)) < MINUTE;
  if (isTime || showsDayOf(shown, Number(held))) return shown;
  return Number.isNaN(Number(held)) ? held : plainNumber(Number(held), gridLocaleOf(cell.closest('table')!));
}

const MINUTE = 1 / 1440;

/** Null while a cell's text is being edited. */
export function gridBlockInHand(): HTMLTableCellElement[] | null {
  const cells = gridSelectionCells();
  return cells.length && sheetEntry.mode === 'nav' ? cells : null;
}

/** `cells` are those of the block in hand. Answers false when there are none. */
export function applyToGridBlock(command: string, value?: string, cells = gridBlockInHand()): boolean {
  const table = cells?.[0]?.closest('table');
  if (!cells || !table) return false;
  if (blockedByReadOnly()) return true;
  changeGrid(table, 'Cells', cells, () => {
    if (command !== 'clearCells') formatCells(cells, command, value);
    else if (clearCells(cells) && table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  });
  // Formatting has closed the cell in which one types on.
  if (sheetEntry.cell?.isConnected && document.activeElement === document.body)
    sheetEntry.arrive(sheetEntry.cell);
  if (gridSelAnchor) refreshFormulaBar(gridSelAnchor);
  return true;
}

/** Empties the cells that hold something. Answers whether there were any. */
export function clearCells(cells: readonly HTMLTableCellElement[]): boolean {
  const filled = cells.filter(
    (cell) => cell.hasAttribute(GRID_ATTRS.formula) || cell.textContent !== '' || !isEmptyLine(cell),
  );
  for (const cell of filled) emptyTableCell(cell);
  return filled.length > 0;
}
