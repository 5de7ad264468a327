// Formulas may name cells past the end of their sheet: people write B2:B5000, or B:B, to be on the safe side. All that lies there is empty,
// and here it would be an error to name it.
import { formulaRefRects, replaceReferences } from '#shared/sheets/formula/formula-text.ts';

interface Place {
  r: number;
  c: number;
}

export interface NamedCells {
  /** The last row and column that the sheet needs for its formulas. */
  end: Place;
  /** The formula as it names no cell further on. */
  within(formula: string): string;
}

/** `last` are the last row and column that hold something. The formulas begin with "=". */
export function namedCells(formulas: Iterable<string>, last: Place): NamedCells {
  const named = { r: 0, c: 0 };
  for (const formula of formulas) {
    for (const { r1, c1 } of formulaRefRects(formula)) {
      named.r = Math.max(named.r, r1);
      named.c = Math.max(named.c, c1);
    }
  }
  const end = { r: Math.min(named.r, last.r + ROWS_BELOW), c: Math.min(named.c, last.c + COLUMNS_BESIDE) };
  const most = { r: Math.max(end.r, last.r), c: Math.max(end.c, last.c) };
  const isFurther = named.r > most.r || named.c > most.c;
  const keepIn = ({ row, col }: { row: number; col: number }) => ({
    row: Math.min(row, most.r),
    col: Math.min(col, most.c),
  });
  return { end, within: (formula) => (isFurther ? replaceReferences(formula, keepIn) : formula) };
}

const ROWS_BELOW = 1000;
const COLUMNS_BESIDE = 26;
