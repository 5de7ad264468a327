// Colleagues add and decide all the time, but no row moves under the pointer or the keyboard: the next press would hit another one.
import { useEffect, useRef } from 'react';
import { useWithin } from '../../../admin/kit/within.ts';

/** While somebody is within, what has left the list keeps its place, and what is new comes at the end. */
export function useSteadyRows<Row extends { id: string }>(now: readonly Row[]) {
  const { isWithin, whileWithin } = useWithin();
  const shown = useRef<readonly Row[]>([]);
  const there = new Map(now.map((row) => [row.id, row]));
  const kept = isWithin ? shown.current.map((row) => there.get(row.id) ?? row) : [];
  const ids = new Set(kept.map(({ id }) => id));
  const rows = [...kept, ...now.filter(({ id }) => !ids.has(id))];
  useEffect(() => {
    shown.current = rows;
  });
  return { rows, isThere: ({ id }: Row) => there.has(id), whileWithin };
}
