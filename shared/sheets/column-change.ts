// The cells of a long sheet have no ids. Where somebody has put in columns, or taken some out, what the rows say tells which these were.

export interface ColumnChange {
  at: number;
  /** How many have come; below zero, how many have gone. */
  more: number;
}

/** What the cells of one row say, and what they said before. */
export type RowPair = [old: readonly string[], now: readonly string[]];

/** Null when there are as many as before, or when the rows don't agree. */
export function columnChange(rows: readonly RowPair[]): ColumnChange | null {
  const more = rows[0] ? rows[0][1].length - rows[0][0].length : 0;
  if (!more || !rows.every(([old, now]) => now.length - old.length === more)) return null;
  return { at: placeOfChange(rows, more), more };
}

/** Where the column stands afterwards; -1 when it has gone. */
export function columnAfter({ at, more }: ColumnChange, column: number): number {
  if (column < at) return column;
  return column < at - more ? -1 : column + more;
}

/** Enough rows to tell one column from the next. */
export const ROWS_COMPARED = 40;

/** Where most of the words stand in both. */
function placeOfChange(rows: readonly RowPair[], more: number): number {
  const last = Math.max(...rows.map(([old, now]) => Math.min(old.length, now.length)));
  const sameAt = (at: number) =>
    rows.reduce((sum, [old, now]) => {
      const isSame = (text: string, c: number) => text !== '' && text === now[columnAfter({ at, more }, c)];
      return sum + old.filter(isSame).length;
    }, 0);
  const counts = Array.from({ length: last + 1 }, (_, at) => sameAt(at));
  return counts.indexOf(Math.max(...counts));
}
