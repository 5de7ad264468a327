// What a sheet's chart plots.
import { colLetters, parseRange } from '../../sheets/formula/references.ts';
import type { SheetChartSpec } from './sheet-chart-spec.ts';

/** The cells of a range, row by row. */
export type SheetBlock = readonly (readonly SheetBlockCell[])[];

export interface SheetBlockCell {
  text: string;
  number: number | null;
}

export interface SheetChartData {
  categories: string[];
  /** The numbers in the label cells. */
  xs: (number | null)[];
  series: { name: string; values: (number | null)[] }[];
  /** "percent" where all of them are written so. */
  format: 'percent' | null;
}

export function sheetChartData(block: SheetBlock, spec: SheetChartSpec): SheetChartData {
  const { x, series, headers, range } = spec;
  const head = headers ? block[0] : undefined;
  const body = headers ? block.slice(1) : block;
  const textAt = (row: SheetBlock[number], col: number) => row[col]?.text.trim() ?? '';
  const rows = body.filter((row) => (x >= 0 && textAt(row, x)) || series.some((col) => textAt(row, col)));
  const plotted = rows.flatMap((row) => series.map((col) => textAt(row, col))).filter(Boolean);
  const arePercentages = plotted.length > 0 && plotted.every((text) => /\p{Nd}\s*[%٪％]$/u.test(text));
  return {
    format: arePercentages ? 'percent' : null,
    categories: rows.map((row, at) => (x >= 0 ? textAt(row, x) : String(at + 1))),
    xs: rows.map((row) => (x >= 0 ? (row[x]?.number ?? null) : null)),
    series: series.map((col) => ({
      name: columnName(range, head, col),
      values: rows.map((row) => row[col]?.number ?? null),
    })),
  };
}

/** The head's text, or the letters of the column. */
export function columnName(range: string, head: SheetBlock[number] | undefined, col: number): string {
  return head?.[col]?.text.trim() || colLetters((parseRange(range)?.c0 ?? 0) + col);
}
