// From slide to slide in the rail, and slides to other places. The keyboard is at the new place of a slide that was moved before
// the page has it there: until then, keys on that tile mean the moved slide.
import { type RefObject, useRef } from 'react';
import type { OnSlideOp } from './deck-rail.tsx';
import { type ParsedDeck, slideKey, slideWithKey } from './parsed-deck.ts';

/** A page takes no longer to show a slide where it was moved. */
const MOVED_WITHIN_MS = 2000;

export interface SlideSteps {
  go(index: number): void;
  move(from: number, to: number): void;
  /** The slide that is meant by keys on a tile. */
  meantAt(tile: number): number;
}

export function useSlideSteps(
  deck: ParsedDeck,
  list: RefObject<HTMLElement | null>,
  onOp: OnSlideOp,
): SlideSteps {
  const moved = useRef<{ key: string; to: number; at: number } | null>(null);
  const focusTile = (index: number) =>
    list.current?.querySelector<HTMLElement>(`[data-slide="${index}"]`)?.focus({ preventScroll: true });
  return {
    go(index) {
      if (index < 0 || index >= deck.slides.length) return;
      moved.current = null;
      onOp('goto', index);
      focusTile(index);
    },
    move(from, to) {
      if (to < 0 || to >= deck.slides.length) return;
      onOp('move', from, to);
      focusTile(to);
      moved.current = { key: slideKey(deck, from), to, at: performance.now() };
    },
    meantAt(tile) {
      const last = moved.current;
      const isOnItsWay = last?.to === tile && performance.now() - last.at < MOVED_WITHIN_MS;
      const place = isOnItsWay ? slideWithKey(deck, last.key) : -1;
      return place < 0 ? tile : place;
    },
  };
}
