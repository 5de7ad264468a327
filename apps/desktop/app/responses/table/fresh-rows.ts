// Marks the answers that have just come into the list, for a moment.
import { useCallback, useEffect, useRef, useState } from 'react';

export const FRESH_MS = 2800;

interface Row {
  id?: unknown;
}

const NONE: ReadonlySet<string> = new Set();

export function freshIds(before: ReadonlySet<unknown>, rows: readonly Row[]): Set<string> {
  const ids = rows.map(({ id }) => id).filter((id): id is string => typeof id === 'string');
  return new Set(ids.filter((id) => !before.has(id)));
}

/** `arm` is called before a reload whose new rows are to be marked. */
export function useFreshRows(rows: readonly Row[]): { fresh: ReadonlySet<string>; arm(): void } {
  const [fresh, setFresh] = useState(NONE);
  const armed = useRef<{ rows: readonly Row[]; ids: Set<unknown> } | null>(null);
  const shown = useRef(rows);
  shown.current = rows;
  const arm = useCallback(() => {
    armed.current = { rows: shown.current, ids: new Set(shown.current.map(({ id }) => id)) };
  }, []);
  useEffect(() => {
    if (!armed.current || armed.current.rows === rows) return;
    const found = freshIds(armed.current.ids, rows);
    armed.current = null;
    if (found.size > 0) setFresh(found);
  }, [rows]);
  useEffect(() => {
    if (fresh.size === 0) return;
    const end = setTimeout(() => setFresh(NONE), FRESH_MS);
    return () => clearTimeout(end);
  }, [fresh]);
  return { fresh, arm };
}
