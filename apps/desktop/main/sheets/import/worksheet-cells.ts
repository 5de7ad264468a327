// The cells of a worksheet, as the reader of workbooks leaves them.
import type { CellObject, WorkSheet } from '@e965/xlsx';

export type SheetCells = readonly (readonly (CellObject | undefined)[] | undefined)[];

export function cellsOf(sheet: WorkSheet | undefined): SheetCells {
  return sheet?.['!data'] ?? [];
}

/** What it shows. A formula without a stored result is worked out when the sheet is opened. */
export function textOf({ v, w, f }: CellObject): string {
  if (f && v === `=${f}`) return '';
  return w ?? (v === undefined ? '' : String(v));
}

/** The last row and column that hold something: a workbook's own range counts whatever was ever formatted. */
export function lastFilled(sheet: WorkSheet): { r: number; c: number } {
  const last = { r: 0, c: 0 };
  for (const [r, row] of cellsOf(sheet).entries()) {
    for (let c = (row?.length ?? 0) - 1; c >= 0; c--) {
      const cell = row![c];
      if (!cell || (!cell.f && textOf(cell) === '')) continue;
      last.r = r;
      last.c = Math.max(last.c, c);
      break;
    }
  }
  return last;
}

/** How many cells hold something. */
export function cellsFilled(sheet: WorkSheet | undefined): number {
  return cellsOf(sheet).reduce(
    (sum, row) => sum + (row?.filter((cell) => cell && textOf(cell) !== '').length ?? 0),
    0,
  );
}
