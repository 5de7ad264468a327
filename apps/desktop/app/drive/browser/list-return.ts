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
  const isNew = useRef(true);
  useLayoutEffect(() => {
    isNew.current = true;
    for (const from of left.keys()) if (!isInside(place, from)) left.delete(from);
  }, [place]);
  const isThere = items.length > 0;
  useLayoutEffect(() => {
    if (!isThere || !isNew.current) return;
    isNew.current = false;
    const top = left.get(place);
    if (list.current && top) list.current.scrollTop = top;
    left.delete(place);
  }, [list, place, isThere]);
  return () => void left.set(place, list.current?.scrollTop ?? 0);
}
