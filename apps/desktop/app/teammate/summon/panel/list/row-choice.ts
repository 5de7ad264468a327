// Which row is chosen. It is known by its file: a later answer may put another one into its place.
import { useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';

type Rows = readonly Pick<FindRow, 'ref'>[];

export interface RowChoice {
  ref: string | null;
  /** By the person. It holds until they type on, also when the answer to their words comes only then. */
  choose(ref: string | null): void;
  /** They type on. */
  release(): void;
}

/**
 * `list` names the text that the rows answer: with another one, the first row is chosen by itself, and none in a list that
 * nobody has asked for. Later answers to the same text leave the choice as it is.
 */
export function useRowChoice(rows: Rows, list: string | null): RowChoice {
  const [choice, setChoice] = useState<{ list: string | null; ref: string | null; isPicked?: boolean }>({
    list: null,
    ref: null,
  });
  const isHeld = choice.isPicked || choice.list === list;
  const isThere = isHeld && placeOf(rows, choice.ref) >= 0;
  const ref = isThere ? choice.ref : list === null ? null : (rows[0]?.ref ?? null);
  // Before anything is drawn: no key may meet a choice that isn't on the screen.
  if (ref !== choice.ref || list !== choice.list)
    setChoice({ list, ref, isPicked: isThere && choice.isPicked });
  return {
    ref,
    choose: (next) => setChoice({ list, ref: next, isPicked: next !== null }),
    release: () => setChoice((now) => ({ ...now, isPicked: false })),
  };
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
