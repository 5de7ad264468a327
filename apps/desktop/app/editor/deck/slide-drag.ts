// Moves a slide of the rail by dragging it between two others.
import { type DragEvent, type RefObject, useRef, useState } from 'react';
import { type ParsedDeck, slideKey, slideWithKey } from './parsed-deck.ts';

export interface SlideDrag {
  start(index: number, event: DragEvent | null): void;
  over(event: DragEvent): void;
  drop(event: DragEvent): void;
  /** Where the line stands that shows the new place. */
  markAt(index: number): 'before' | 'after' | null;
}

/** `onMove` gets the slide's index and the one that it has afterwards. */
export function useSlideDrag(
  list: RefObject<HTMLElement | null>,
  isRow: boolean,
  onMove: (from: number, to: number) => void,
): SlideDrag {
  const dragged = useRef<number | null>(null);
  const [gap, setGap] = useState<number | null>(null);
  const latest = useRef({ isRow, onMove });
  latest.current = { isRow, onMove };

  /** Gaps are counted from the one before the first slide. */
  const gapAt = (event: DragEvent): number => {
    const tiles = [...(list.current?.querySelectorAll<HTMLElement>('[data-index]') ?? [])];
    const isRtl = getComputedStyle(list.current!).direction === 'rtl';
    const next = tiles.find((tile) => {
      const box = tile.getBoundingClientRect();
      if (!latest.current.isRow) return event.clientY < box.top + box.height / 2;
      const middle = box.left + box.width / 2;
      return isRtl ? event.clientX > middle : event.clientX < middle;
    });
    return next ? Number(next.dataset.index) : Number(tiles.at(-1)?.dataset.index ?? -1) + 1;
  };
  const start = useRef((index: number, event: DragEvent | null) => {
    dragged.current = event ? index : null;
    if (event) event.dataTransfer.effectAllowed = 'move';
    else setGap(null);
  }).current;

  return {
    start,
    over(event) {
      if (dragged.current === null) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'move';
      setGap(gapAt(event));
    },
    drop(event) {
      const from = dragged.current;
      if (from === null) return;
      event.preventDefault();
      const at = gapAt(event);
      const to = at > from ? at - 1 : at;
      dragged.current = null;
      setGap(null);
      if (to !== from) latest.current.onMove(from, to);
    },
    markAt: (index) => (gap === index ? 'before' : gap === index + 1 ? 'after' : null),
  };
}

/** The same where others may move and delete slides meanwhile. */
export function useDeckDrag(
  deck: ParsedDeck,
  list: RefObject<HTMLElement | null>,
  isRow: boolean,
  onMove: (from: number, to: number) => void,
): SlideDrag {
  const dragged = useRef('');
  const latest = useRef(deck);
  latest.current = deck;
  const drag = useSlideDrag(list, isRow, (was, to) => {
    const from = slideWithKey(deck, dragged.current);
    const gap = to >= was ? to + 1 : to;
    if (from >= 0) onMove(from, gap > from ? gap - 1 : gap);
  });
  const start = useRef((index: number, event: DragEvent | null) => {
    if (event) dragged.current = slideKey(latest.current, index);
    drag.start(index, event);
  }).current;
  return { ...drag, start };
}
