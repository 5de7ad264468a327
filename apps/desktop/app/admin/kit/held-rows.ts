// A list that is asked for again and again, and moves no row under the pointer: the next press would hit another one.
import { useEffect, useState } from 'react';

export interface HeldRows<Row> {
  /** In the order in which they were taken in, each as it is now. */
  rows: readonly Row[] | undefined;
  /** So many wait to be taken in. */
  waiting: number;
  /** Shows the list as it is now. */
  takeIn(): void;
}

/** With another `question`, the rows are another list. `idOf` is always the same function. */
export function useHeldRows<Row>(
  question: string,
  now: readonly Row[] | undefined,
  idOf: (row: Row) => string,
): HeldRows<Row> {
  const [taken, setTaken] = useState<{ question: string; rows: readonly Row[] } | null>(null);
  // An empty list has no row that could move.
  const held = taken?.question === question && taken.rows.length > 0 ? taken.rows : null;
  useEffect(() => {
    if (now?.length && !held) setTaken({ question, rows: now });
  }, [question, now, held]);
  const takeIn = (): void => setTaken(null);
  if (!held || !now) return { rows: now, waiting: 0, takeIn };
  const current = new Map(now.map((row) => [idOf(row), row]));
  const rows = held.map((row) => current.get(idOf(row)) ?? row);
  const known = new Set(held.map(idOf));
  return { rows, waiting: now.filter((row) => !known.has(idOf(row))).length, takeIn };
}
