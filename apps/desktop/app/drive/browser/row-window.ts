// Which rows of a long list are drawn: those near the view. The list keeps its full height, so scrolling is true.

import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { firstWhere } from '#shared/values/first-where.ts';

export interface RowWindow {
  first: number;
  /** One past the last drawn row. */
  end: number;
}

/** How far beyond the view rows are drawn, in pixels. */
const AHEAD_PX = 300;

/** So many new rows are drawn in the time of one picture. Where more are due, those in view come first. */
const MOST_NEW = 8;
/** The others come when the list has rested for so long. */
const REST_MS = 60;

/** `offsets[i]` is the top of row i; the last entry is the height of the whole list. */
export function windowOf(offsets: readonly number[], top: number, height: number, ahead = AHEAD_PX): RowWindow {
  const count = offsets.length - 1;
  const first = Math.max(0, firstWhere(offsets, (offset) => offset >= top - ahead) - 1);
  const end = firstWhere(offsets, (offset) => offset >= top + height + ahead);
  return { first, end: Math.min(count, end) };
}

function newRows(now: RowWindow, next: RowWindow): number {
  const kept = Math.min(now.end, next.end) - Math.max(now.first, next.first);
  return next.end - next.first - Math.max(0, kept);
}

/** What stands above a list, at least. */
const ABOVE_PX = 150;

/** Follows the scrolling of `scroller`, in which the list begins at the top of `list`. */
export function useRowWindow(
  offsets: readonly number[],
  scroller: RefObject<HTMLElement | null>,
  list: RefObject<HTMLElement | null>,
): RowWindow {
  // The upper half is there first, the rest with the next picture: to draw all in one takes longer than a picture lasts.
  const [shown, setShown] = useState<RowWindow>(() => windowOf(offsets, 0, (innerHeight - ABOVE_PX) / 2, 0));
  const isBegun = useRef(false);
  /** Such a list is drawn whole, and nothing is measured. */
  const isShort = offsets.at(-1)! <= innerHeight;
  // What comes together with its scroller knows it only afterwards.
  const [isThere, setThere] = useState(false);
  useEffect(() => setThere(!isShort), [isShort]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: by then the scroller can be followed.
  useLayoutEffect(() => {
    const view = scroller.current;
    if (!view || isShort) return;
    let [rest, next] = [0, 0];
    const measure = (why: 'scrolled' | 'laid out' | 'rests'): void => {
      const above = (list.current?.getBoundingClientRect().top ?? 0) - view.getBoundingClientRect().top;
      const seen = windowOf(offsets, -above, view.clientHeight, 0);
      const whole = windowOf(offsets, -above, view.clientHeight);
      setShown((now) => {
        const isWhole = why === 'rests' || (why === 'scrolled' && newRows(now, whole) <= MOST_NEW);
        if (!isWhole && newRows(now, seen) === 0) return now;
        const due = isWhole ? whole : seen;
        return now.first === due.first && now.end === due.end ? now : due;
      });
      clearTimeout(rest);
      if (why !== 'rests') rest = window.setTimeout(measure, REST_MS, 'rests');
    };
    const follow = (): void => measure('scrolled');
    // It first calls between the browser's layout and its painting: to measure earlier would cost another layout.
    const fill = (): void => flushSync(() => measure('laid out'));
    const size = new ResizeObserver(() => {
      if (isBegun.current) return fill();
      isBegun.current = true;
      next = requestAnimationFrame(fill);
    });
    size.observe(view);
    view.addEventListener('scroll', follow, { passive: true });
    return () => {
      clearTimeout(rest);
      cancelAnimationFrame(next);
      size.disconnect();
      view.removeEventListener('scroll', follow);
    };
  }, [offsets, scroller, list, isShort, isThere]);
  return isShort ? { first: 0, end: offsets.length - 1 } : shown;
}
