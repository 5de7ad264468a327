// From slide to slide in the rail, and slides to other places. The keyboard is at the new place of a slide that was moved before
// the page has it there: until then, keys on that tile mean the moved slide. Whatever else brings another slide on stage, or
// gives this one another place, takes the keyboard along: keys never mean a slide that isn't shown.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { OnSlideOp } from './deck-rail.tsx';
import { type ParsedDeck, slideKey, slideWithKey } from './parsed-deck.ts';

/** A page takes no longer to show a slide that is asked for, or one where it was moved. */
const SHOWN_WITHIN_MS = 2000;

export interface SlideSteps {
  /** While only some slides are listed, to the next one of these in that direction. */
  go(index: number): void;
  move(from: number, to: number): void;
  /** The slide that is meant by keys on a tile. */
  meantAt(tile: number): number;
  /** The slide that has the keyboard, or else the one on stage. */
  here(): number;
  /** For the list: whether the keyboard is in it. */
  onFocus(): void;
  onBlur(): void;
}

export function useSlideSteps(
  deck: ParsedDeck,
  active: number,
  list: RefObject<HTMLElement | null>,
  onOp: OnSlideOp,
): SlideSteps {
  /** The last step of one's own; `key` is that of a slide that was moved. */
  const last = useRef<{ key?: string; to: number; at: number; isShown: boolean } | null>(null);
  const hasKeyboard = useRef(false);
  const count = deck.slides.length;
  const focusTile = (index: number) =>
    list.current?.querySelector<HTMLElement>(`[data-slide="${index}"]`)?.focus({ preventScroll: true });
  const isFresh = () => last.current !== null && performance.now() - last.current.at < SHOWN_WITHIN_MS;
  const isOnItsWay = () => isFresh() && !last.current!.isShown;
  const step = (to: number, key?: string) => {
    last.current = { key, to, at: performance.now(), isShown: to === active && !isOnItsWay() };
    focusTile(to);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: a tile can come, or go, when its slide is on stage already.
  useLayoutEffect(() => {
    if (last.current?.to === active) last.current.isShown = true;
    // A tile may have gone with the keyboard, and the person may be writing elsewhere since.
    const { activeElement, body } = document;
    if (activeElement !== body && !list.current?.contains(activeElement)) hasKeyboard.current = false;
    if (hasKeyboard.current && !isOnItsWay()) focusTile(active);
  }, [active, count]);

  const listedTowards = (index: number) => {
    const tiles = [...(list.current?.querySelectorAll('[data-slide]') ?? [])];
    const listed = tiles.map((tile) => Number(tile.getAttribute('data-slide')));
    if (listed.length === 0 || listed.includes(index)) return index;
    const [next, before] = [listed.find((one) => one > index), listed.findLast((one) => one < index)];
    // Home and End lead to the first and the last of them.
    return index > here() ? (next ?? before) : (before ?? next);
  };
  const meantAt = (tile: number) => {
    const { key, to } = last.current ?? {};
    const place = key && to === tile && isFresh() ? slideWithKey(deck, key) : -1;
    return place < 0 ? tile : place;
  };
  const here = () => {
    const tile = hasKeyboard.current && document.activeElement?.getAttribute('data-slide');
    return tile ? meantAt(Number(tile)) : active;
  };
  return {
    go(wanted) {
      const index = wanted < 0 || wanted >= count ? undefined : listedTowards(wanted);
      if (index === undefined) return;
      onOp('goto', index);
      step(index);
    },
    move(from, to) {
      if (to < 0 || to >= count) return;
      onOp('move', from, to);
      step(to, slideKey(deck, from));
    },
    meantAt,
    here,
    onFocus() {
      hasKeyboard.current = true;
    },
    // Not called for a tile that goes: the next one gets the keyboard then.
    onBlur() {
      hasKeyboard.current = false;
    },
  };
}
