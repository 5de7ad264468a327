// A long list of rows of one height, of which only those near the view are drawn. Spacers stand for the others.
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

export const TREE_ROW_PX = 32;
export const WINDOW_THRESHOLD = 60;
export const NEAR_END_ROWS = 20;
/** Drawn beyond each end of the view. */
const SPARE_ROWS = 8;

export interface WindowedRange {
  start: number;
  /** One past the last drawn row. */
  end: number;
  windowed: boolean;
  padTop: number;
  padBottom: number;
}

interface WindowedChildrenProps<T> {
  items: readonly T[];
  renderItem(item: T, index: number): ReactNode;
  rowHeight?: number;
  threshold?: number;
  onNearEnd?(): void;
}

export function WindowedChildren<T>(props: WindowedChildrenProps<T>): ReactNode {
  const { items, renderItem, rowHeight = TREE_ROW_PX, threshold = WINDOW_THRESHOLD, onNearEnd } = props;
  const count = items.length;
  const { container, start, end, windowed, padTop, padBottom } = useWindowedList(count, rowHeight, threshold);
  const isNearEnd = count > 0 && end >= count - NEAR_END_ROWS;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a list that has grown may be near its new end.
  useEffect(() => {
    if (isNearEnd) onNearEnd?.();
  }, [isNearEnd, count, onNearEnd]);
  return (
    <div ref={container} role="group">
      {windowed && <div aria-hidden="true" data-window-spacer="top" style={{ height: padTop }} />}
      {items.slice(start, end).map((item, at) => renderItem(item, start + at))}
      {windowed && <div aria-hidden="true" data-window-spacer="bottom" style={{ height: padBottom }} />}
    </div>
  );
}

/** Follows whatever scrolls around the container. */
export function useWindowedList(
  count: number,
  rowHeight: number,
  threshold: number,
): WindowedRange & { container: RefObject<HTMLDivElement | null> } {
  const container = useRef<HTMLDivElement>(null);
  // About as many as will be seen. The browser's first layout tells.
  const [view, setView] = useState(() => ({ first: 0, rows: Math.ceil(innerHeight / rowHeight / 2) }));
  const windowed = count > threshold;
  useLayoutEffect(() => {
    if (!windowed) return;
    const list = container.current!;
    let scroller: HTMLElement | undefined;
    let frame = 0;
    const measure = (): void => {
      const above = scroller!.getBoundingClientRect().top - list.getBoundingClientRect().top;
      const [first, rows] = [Math.floor(above / rowHeight), Math.ceil(scroller!.clientHeight / rowHeight) + 1];
      setView((now) => (now.first === first && now.rows === rows ? now : { first, rows }));
    };
    const begin = (): void => {
      scroller = scrollerOf(list);
      scroller.addEventListener('scroll', measure, { passive: true });
      size.unobserve(list);
      // Of what is around it, the browser tells in its next picture at the earliest.
      frame = requestAnimationFrame(() => size.observe(scroller!));
    };
    // It first calls between the browser's layout and its painting: to measure earlier would cost another layout.
    const size = new ResizeObserver(() => {
      if (!scroller) begin();
      flushSync(measure);
    });
    size.observe(list);
    return () => {
      cancelAnimationFrame(frame);
      size.disconnect();
      scroller?.removeEventListener('scroll', measure);
    };
  }, [windowed, rowHeight]);
  // A list that has shrunk is shorter than where it was scrolled to.
  const first = Math.max(0, Math.min(view.first, count - view.rows));
  const start = windowed ? Math.max(0, first - SPARE_ROWS) : 0;
  const end = windowed ? Math.min(count, first + view.rows + SPARE_ROWS) : count;
  return { container, start, end, windowed, padTop: start * rowHeight, padBottom: (count - end) * rowHeight };
}

/** Scrolls as little as brings a row into view, drawn or not; `toMiddle` takes one that is out of view there. */
export function scrollToRow(list: HTMLElement, index: number, rowHeight: number, toMiddle = false): void {
  const scroller = scrollerOf(list);
  const top = list.getBoundingClientRect().top - scroller.getBoundingClientRect().top + index * rowHeight;
  const room = scroller.clientHeight - rowHeight;
  const least = Math.min(top, Math.max(0, top - room));
  scroller.scrollTop += toMiddle && Math.abs(least) >= rowHeight ? top - room / 2 : least;
}

function scrollerOf(list: HTMLElement): HTMLElement {
  let around = list.parentElement!;
  while (around.parentElement && !/auto|scroll/.test(getComputedStyle(around).overflowY)) {
    around = around.parentElement;
  }
  return around;
}
