// While a menu is open, no row comes or goes: what the page, the service or this computer says only now would move another one under
// the hand. What can't be done any more can't be pressed.
import { useRef } from 'react';

interface SteadyRow<Row> {
  /** Lines and headings have none, and stay as they were. */
  id?: string;
  submenu?: Row[];
}

/** `withoutUse` answers a row that can't be pressed. */
export function useSteadyMenu<Row extends SteadyRow<Row>>(
  rows: readonly Row[],
  isOpen: boolean,
  withoutUse: (row: Row) => Row,
): readonly Row[] {
  const atFirst = useRef<readonly Row[] | null>(null);
  if (!isOpen) {
    atFirst.current = null;
    return rows;
  }
  atFirst.current ??= rows;
  return steadyRows(atFirst.current, rows, withoutUse);
}

/** The rows that were there at first, as they are now. */
function steadyRows<Row extends SteadyRow<Row>>(
  atFirst: readonly Row[],
  now: readonly Row[],
  withoutUse: (row: Row) => Row,
): Row[] {
  return atFirst.map((row) => {
    const same = row.id === undefined ? row : now.find(({ id }) => id === row.id);
    if (!same) return withoutUse(row);
    return row.submenu ? { ...same, submenu: steadyRows(row.submenu, same.submenu ?? [], withoutUse) } : same;
  });
}
