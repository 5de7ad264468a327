// How wide a table's columns are and which of them hold figures, judged by a sample of rows.
import type { TableRow } from './page-cache.ts';

const LETTER_PX = 7.6;
const PADDING_PX = 28;
const NARROWEST_PX = 72;
const WIDEST_PX = 360;
const FIGURES_SHARE = 0.6;
const LONGEST_FIGURE = 60;
/** "1,234.50", "-3", "12 %", "€ 5" and "1.2e-7" are figures. */
const FIGURE = /^[-+(]?\s*[$€£¥]?\s*[-+]?(?:\d[\d\s.,'’]*|[.,]\d+)(?:e[-+]?\d+)?\s*[%$€£¥]?\)?$/i;

export function columnCount(header: TableRow, sample: readonly TableRow[]): number {
  return sample.reduce((most, row) => Math.max(most, row.length), header.length);
}

/** In pixels, one for each column. */
export function columnWidths(header: TableRow, sample: readonly TableRow[]): number[] {
  return Array.from({ length: columnCount(header, sample) }, (_, column) => {
    const letters = sample.reduce(
      (most, row) => Math.max(most, row[column]?.trim().length ?? 0),
      (header[column]?.length ?? 0) + 2,
    );
    return Math.round(Math.min(WIDEST_PX, Math.max(NARROWEST_PX, letters * LETTER_PX + PADDING_PX)));
  });
}

export function isNumericColumn(sample: readonly TableRow[], column: number): boolean {
  const filled = sample.map((row) => row[column]?.trim()).filter((cell) => cell);
  const figures = filled.filter((cell) => cell!.length <= LONGEST_FIGURE && FIGURE.test(cell!));
  return filled.length > 0 && figures.length >= filled.length * FIGURES_SHARE;
}
