// Whoever comes back to a list from a page or a folder that they had opened there finds it scrolled to where it was.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { isInside } from '#shared/files/drive-path.ts';

/** The lists that led to where the person is: how far they are scrolled, and how many rows were drawn. */
const left = new Map<string, { top: number; rows: number }>();

/** For a list that is drawn from its beginning on: how many rows lead to where it was left. */
export function rowsLeftAt(place: string): number {
  return left.get(place)?.rows ?? 0;
}

/** `items` are those listed at `place`, drawn in `list`. What it answers is to be called when one of them is opened. */
export function useListReturn(
  list: RefObject<HTMLElement | null>,
  place: string,
  items: readonly unknown[],
): () => void {
  const isThere = items.length > 0;
  /** The place whose items are on screen. */
  const shown = useRef<string | null>(null);
  useLayoutEffect(() => {
    const hasCome = isThere && shown.current !== place;
    shown.current = isThere ? place : null;
    const before = left.get(place);
    if (!hasCome || !before) return;
    left.delete(place);
    if (before.top > 0) list.current?.scrollTo({ top: before.top });
  }, [list, place, isThere]);
  return () => {
    // Not earlier: on the way back, the place above may be shown for a moment.
    for (const from of left.keys()) if (!isInside(place, from)) left.delete(from);
    const rows = list.current?.querySelectorAll('[data-drive-row]').length ?? 0;
    left.set(place, { top: list.current?.scrollTop ?? 0, rows });
  };
}
