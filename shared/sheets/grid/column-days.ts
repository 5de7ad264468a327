// Whether 1/2/2027 is in January or in February: the other days of its column tell.

import { cellsAround } from '../formula/new-moments.ts';
import type { CellAddress, DayOrder } from '../formula/values.ts';
import { bothDaysOf, dayOrderAmong, momentOf, type ShownCell } from '../formula/written-days.ts';
import type { GridSource } from './grid-model.ts';

/** What the days of a column have first; null where none tells. `without`: as if that row were empty. */
export function dayOrderOfColumn(source: GridSource, col: number, without = -1): DayOrder | null {
  return dayOrderAmong(cellsOf(source, col, without));
}

/**
 * With the whole column where a new day has told how the others are meant, and where the only one that did may be gone: it isn't known any more
 * what the cell held.
 */
export function withDaysTold(source: GridSource, changed: readonly CellAddress[]): readonly CellAddress[] {
  return changed.flatMap((cell) => {
    const { row, col } = cell;
    const isTelling = dayOrderAmong([[source.text(row, col)]]) !== null;
    const mayDiffer = isTelling
      ? dayOrderOfColumn(source, col) !== dayOrderOfColumn(source, col, row)
      : hasUnsureDayNear(source, cell) && dayOrderOfColumn(source, col) === null;
    return mayDiffer ? Array.from({ length: source.rows }, (_, each) => ({ row: each, col })) : cell;
  });
}

/** 1/2/2027, or 3.5.10. In most columns stand none, and they needn't be read to their ends. */
function hasUnsureDayNear(source: GridSource, { row, col }: CellAddress): boolean {
  const near = cellsAround(row, (other) => {
    const isThere = other >= 0 && other < source.rows && !source.formula(other, col);
    return isThere ? [source.text(other, col)] : null;
  });
  let looked = 0;
  for (const [text] of near) {
    if (text && isUnsureDay(text)) return true;
    if (text && ++looked >= MOST_LOOKED_AT) break;
  }
  return false;
}

function isUnsureDay(text: string): boolean {
  return (
    /\d\D\d/.test(text) && (bothDaysOf(text) !== null || momentOf(text, 'day') !== momentOf(text, 'day', true))
  );
}

const MOST_LOOKED_AT = 5;

/** Results are shown anew each time, as the language has it: they tell nothing of how the column is written. */
function* cellsOf(source: GridSource, col: number, without: number): Generator<ShownCell> {
  for (let row = 0; row < source.rows; row++) {
    const text = row === without || source.formula(row, col) ? '' : source.text(row, col);
    const shown = text && (source.shown?.(row, col) ?? text);
    if (text) yield shown === text ? [text] : [shown, text];
  }
}
