/** Cells beside and between each other, and the texts by which formulas name them. References count places, not cells. */

import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { rangeText } from '#shared/sheets/formula/references.ts';
import type { GridRect } from '#shared/sheets/formula/values.ts';
import { evaluateGridCell } from '#shared/sheets/grid/evaluator.ts';
import { formulaIn, readModel } from './dom-io.ts';
import { addressMapOf, isFilteredOut } from './table-views.ts';

/** "B3" or "B3:D9"; null for cells of two tables. */
export function rangeBetween(a: HTMLTableCellElement, b: HTMLTableCellElement): string | null {
  const rect = rectOf(a, b);
  return rect && rangeText(rect);
}

/** Row by row; a merged cell once. */
export function cellsBetween(a: HTMLTableCellElement, b: HTMLTableCellElement): HTMLTableCellElement[] {
  const rect = rectOf(a, b);
  const table = a.closest('table');
  return rect && table ? cellsIn(table, rect) : [];
}

/** The smallest rectangle around two cells that cuts no merged cell. */
export function rectOf(a: HTMLTableCellElement, b: HTMLTableCellElement): GridRect | null {
  const table = a.closest('table');
  if (!table || b.closest('table') !== table) return null;
  const { at, anchor } = addressMapOf(table);
  const extent = (cell: HTMLTableCellElement): GridRect | null => {
    const place = anchor.get(cell);
    if (!place) return null;
    let { row: r1, col: c1 } = place;
    while (at[r1 + 1]?.[place.col] === cell) r1++;
    while (at[place.row]?.[c1 + 1] === cell) c1++;
    return { r0: place.row, c0: place.col, r1, c1 };
  };
  const [one, other] = [extent(a), extent(b)];
  if (!one || !other) return null;
  const rect = union(one, other);
  for (let size = -1; size !== sizeOf(rect); ) {
    size = sizeOf(rect);
    for (const cell of edgeCells(at, rect)) Object.assign(rect, union(rect, extent(cell)!));
  }
  return rect;
}

/** Null past the edge of the table. A merged cell is left as a whole, and rows that a filter hides are passed over. */
export function neighbourCell(cell: HTMLTableCellElement, dx: number, dy: number): HTMLTableCellElement | null {
  const table = cell.closest('table');
  const rect = table && rectOf(cell, cell);
  if (!rect) return null;
  const { at } = addressMapOf(table);
  const col = dx > 0 ? rect.c1 + dx : rect.c0 + dx;
  let row = dy > 0 ? rect.r1 + dy : rect.r0 + dy;
  while (dy && isFilteredOut(at[row]?.[col])) row += Math.sign(dy);
  return at[row]?.[col] ?? null;
}

/** What a formula would show in a cell; nothing when it can't be worked out. */
export function previewFormula(table: HTMLTableElement, cell: HTMLTableCellElement, formula: string): string {
  try {
    const place = addressMapOf(table).anchor.get(cell);
    if (!place) return '';
    const model = readModel(table);
    model.text[place.row]![place.col] = formula;
    model.formula[place.row]![place.col] = formulaIn(table, formula);
    return evaluateGridCell(model, place.row, place.col).display;
  } catch {
    return '';
  }
}

/** The cells of each range that a formula names, each range once. */
export function referencedCellGroups(table: HTMLTableElement, formula: string): HTMLTableCellElement[][] {
  const rects = new Map(formulaRefRects(formula).map((rect) => [rangeText(rect), rect]));
  return [...rects.values()].map((rect) => cellsIn(table, rect)).filter((cells) => cells.length > 0);
}

export function cellsIn(table: HTMLTableElement, { r0, c0, r1, c1 }: GridRect): HTMLTableCellElement[] {
  const { at } = addressMapOf(table);
  const cells = new Set<HTMLTableCellElement>();
  for (let row = r0; row <= Math.min(r1, at.length - 1); row++) {
    for (const cell of at[row]!.slice(c0, c1 + 1)) if (cell) cells.add(cell);
  }
  return [...cells];
}

type Slots = readonly (readonly (HTMLTableCellElement | null)[])[];

function* edgeCells(at: Slots, { r0, c0, r1, c1 }: GridRect): Generator<HTMLTableCellElement> {
  for (let row = r0; row <= r1; row++) {
    const slots = at[row] ?? [];
    const isEdge = row === r0 || row === r1;
    for (let col = c0; col <= c1; col = isEdge ? col + 1 : Math.max(c1, col + 1)) {
      const cell = slots[col];
      if (cell) yield cell;
    }
  }
}

function union(a: GridRect, b: GridRect): GridRect {
  return {
    r0: Math.min(a.r0, b.r0),
    c0: Math.min(a.c0, b.c0),
    r1: Math.max(a.r1, b.r1),
    c1: Math.max(a.c1, b.c1),
  };
}

function sizeOf({ r0, c0, r1, c1 }: GridRect): number {
  return (r1 - r0 + 1) * (c1 - c0 + 1);
}
