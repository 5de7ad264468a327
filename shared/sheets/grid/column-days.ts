// Whether 1/2/2027 is in January or in February: the other days of its column tell.
import type { CellAddress, DayOrder } from '../formula/values.ts';
import { dayOrderAmong, type ShownCell } from '../formula/written-days.ts';
import type { GridSource } from './grid-model.ts';

/** What the days of a column have first; null where none tells. `without`: as if that row were empty. */
export function dayOrderOfColumn(source: GridSource, col: number, without = -1): DayOrder | null {
  return dayOrderAmong(cellsOf(source, col, without));
}

/** With the whole column where a new day has told how the others are meant. */
export function withDaysTold(source: GridSource, changed: readonly CellAddress[]): readonly CellAddress[] {
  return changed.flatMap((cell) => {
    const { row, col } = cell;
    const hasTold =
      dayOrderAmong([[source.text(row, col)]]) !== null &&
      dayOrderOfColumn(source, col) !== dayOrderOfColumn(source, col, row);
    return hasTold ? Array.from({ length: source.rows }, (_, each) => ({ row: each, col })) : cell;
  });
}

/** Results are shown anew each time, as the language has it: they tell nothing of how the column is written. */
function* cellsOf(source: GridSource, col: number, without: number): Generator<ShownCell> {
  for (let row = 0; row < source.rows; row++) {
    const text = row === without || source.formula(row, col) ? '' : source.text(row, col);
    const shown = text && (source.shown?.(row, col) ?? text);
    if (text) yield shown === text ? [text] : [shown, text];
  }
}
