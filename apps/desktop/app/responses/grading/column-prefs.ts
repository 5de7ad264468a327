// Which quizzes a grade book shows and in which order, as this browser remembers it for each scope.
import { textsIn } from '#shared/values/given.ts';

export interface ColumnPrefs {
  hidden: string[];
  order: string[];
}

/** None for a scope without any, and where nothing can be read. */
export function readColumnPrefs(apiBase: string): ColumnPrefs {
  try {
    const { hidden, order } = JSON.parse(localStorage.getItem(keyFor(apiBase)) ?? '{}');
    return { hidden: textsIn(hidden), order: textsIn(order) };
  } catch {
    return { hidden: [], order: [] };
  }
}

export function keepColumnPrefs(apiBase: string, prefs: ColumnPrefs): void {
  try {
    localStorage.setItem(keyFor(apiBase), JSON.stringify(prefs));
  } catch {
    // The choice lasts for as long as the screen is open.
  }
}

/** All of them in the person's order; those that they haven't moved keep their places behind. */
export function inPreferredOrder<Column extends { id: string }>(
  columns: readonly Column[],
  { order }: ColumnPrefs,
): Column[] {
  const placeOf = ({ id }: Column) => (order.includes(id) ? order.indexOf(id) : order.length);
  return columns.toSorted((a, b) => placeOf(a) - placeOf(b));
}

export function withColumnMoved(ids: readonly string[], id: string, by: 1 | -1): string[] {
  const from = ids.indexOf(id);
  const to = Math.min(ids.length - 1, Math.max(0, from + by));
  return ids.toSpliced(from, 1).toSpliced(to, 0, id);
}

function keyFor(apiBase: string): string {
  return `lx_gradebook_columns:${apiBase}`;
}
