// Which rows of a long list are drawn: those near the view. The list keeps its full height, so scrolling is true.

import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { firstWhere } from '#shared/values/first-where.ts';

export interface RowWindow {
  first: number;
  /** One past the last drawn row. */
  end: number;
}

/** How far beyond the view rows are drawn, in pixels. */
const AHEAD_PX = 300;

/** `offsets[i]` is the top of row i; the last entry is the height of the whole list. */
export function windowOf(offsets: readonly number[], top: number, height: number): RowWindow {
  const count = offsets.length - 1;
  const first = Math.max(0, firstWhere(offsets, (offset) => offset >= top - AHEAD_PX) - 1);
  const end = firstWhere(offsets, (offset) => offset >= top + height + AHEAD_PX);
  return { first, end: Math.min(count, end) };
}

/** Follows the scrolling of `scroller`, in which the list begins at the top of `list`. */
export function useRowWindow(
  offsets: readonly number[],
  scroller: RefObject<HTMLElement | null>,
  list: RefObject<HTMLElement | null>,
): RowWindow {
  const [shown, setShown] = useState<RowWindow>(() => windowOf(offsets, 0, innerHeight - AHEAD_PX));
  /** Such a list is drawn whole, and nothing is measured. */
  const isShort = offsets.at(-1)! <= innerHeight;
  // What comes together with its scroller knows it only afterwards.
  const [isThere, setThere] = useState(false);
  useEffect(() => setThere(!isShort), [isShort]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: by then the scroller can be followed.
  useLayoutEffect(() => {
    const view = scroller.current;
    if (!view || isShort) return;
    const measure = (): void => {
      const above = (list.current?.getBoundingClientRect().top ?? 0) - view.getBoundingClientRect().top;
      const next = windowOf(offsets, -above, view.clientHeight);
      setShown((now) => (now.first === next.first && now.end === next.end ? now : next));
    };
    measure();
    const size = new ResizeObserver(measure);
    size.observe(view);
    view.addEventListener('scroll', measure, { passive: true });
    return () => {
      size.disconnect();
      view.removeEventListener('scroll', measure);
    };
  }, [offsets, scroller, list, isShort, isThere]);
  return isShort ? { first: 0, end: offsets.length - 1 } : shown;
}
