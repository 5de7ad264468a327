// Whoever comes back to a list from a page or a folder that they had opened there finds it scrolled to where it was.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { isInside } from '#shared/files/drive-path.ts';

/** How far the lists are scrolled that led to where the person is. */
const left = new Map<string, number>();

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
    const top = left.get(place);
    if (!hasCome || top === undefined) return;
    left.delete(place);
    if (top > 0) list.current?.scrollTo({ top });
  }, [list, place, isThere]);
  return () => {
    // Not earlier: on the way back, the place above may be shown for a moment.
    for (const from of left.keys()) if (!isInside(place, from)) left.delete(from);
    left.set(place, list.current?.scrollTop ?? 0);
  };
}
