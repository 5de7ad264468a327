// Which row is chosen. It is known by its file: a later answer may put another one into its place.
import { useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';

type Rows = readonly Pick<FindRow, 'ref'>[];

/**
 * The chosen file, and how another one is chosen. `list` names the rows' text: with a new one the first row is chosen, and
 * none in a list that nobody has asked for.
 */
export function useRowChoice(rows: Rows, list: string | null): [string | null, (ref: string | null) => void] {
  const [choice, setChoice] = useState<{ list: string | null; ref: string | null }>({ list: null, ref: null });
  const isThere = choice.list === list && placeOf(rows, choice.ref) >= 0;
  const ref = isThere ? choice.ref : list === null ? null : (rows[0]?.ref ?? null);
  // Before anything is drawn: no key may meet a choice that isn't on the screen.
  if (ref !== choice.ref || list !== choice.list) setChoice({ list, ref });
  return [ref, (next) => setChoice({ list, ref: next })];
}

/** -1 for none. */
export function placeOf(rows: Rows, ref: string | null): number {
  return ref === null ? -1 : rows.findIndex((row) => row.ref === ref);
}

/** The next or previous one, which at either end stays. From outside the list, the first or the last. */
export function moved(rows: Rows, ref: string | null, by: number): string | null {
  const at = placeOf(rows, ref);
  const from = at >= 0 ? at + by : by > 0 ? 0 : rows.length - 1;
  return rows[Math.max(0, Math.min(from, rows.length - 1))]?.ref ?? null;
}
