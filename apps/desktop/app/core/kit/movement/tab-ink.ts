// The bar under a selected tab, or the block behind a selected segment, that glides to the next one.

import { type RefObject, useLayoutEffect, useRef } from 'react';

export interface TabInkOptions {
  /** "ink": a bar under the item; "thumb": a block behind it. */
  mode?: 'ink' | 'thumb';
  /** Finds the selected item. */
  selector?: string;
  /** The items whose size moves the ink. */
  itemSelector?: string;
}

export function useTabInk<L extends HTMLElement = HTMLDivElement, I extends HTMLElement = HTMLSpanElement>(
  activeKey: unknown,
  options: TabInkOptions = {},
): { listRef: RefObject<L | null>; inkRef: RefObject<I | null> } {
  const listRef = useRef<L>(null);
  const inkRef = useRef<I>(null);
  const {
    mode = 'ink',
    selector = '[role="tab"][aria-selected="true"]',
    itemSelector = '[role="tab"]',
  } = options;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another selected item moves the ink.
  useLayoutEffect(() => {
    const [list, ink] = [listRef.current, inkRef.current];
    if (!list || !ink) return;
    const place = (): void => placeInk(ink, list.querySelector<HTMLElement>(selector), mode);
    place();
    if (typeof ResizeObserver === 'undefined') return;
    const sizes = new ResizeObserver(place);
    for (const element of [list, ...list.querySelectorAll(itemSelector)]) sizes.observe(element);
    return () => sizes.disconnect();
  }, [activeKey, mode, selector, itemSelector]);

  return { listRef, inkRef };
}

/** The first time it jumps to its place; from then on it glides. */
function placeInk(ink: HTMLElement, item: HTMLElement | null, mode: 'ink' | 'thumb'): void {
  if (!item) {
    ink.style.opacity = '0';
    return;
  }
  const isFirst = !ink.dataset.placed;
  const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = item;
  if (isFirst) ink.style.transition = 'none';
  ink.style.opacity = '1';
  if (mode === 'thumb') {
    Object.assign(ink.style, {
      width: `${width}px`,
      height: `${height}px`,
      transform: `translate3d(${left}px, ${top}px, 0)`,
    });
  } else {
    ink.style.transform = `translateX(${left}px) scaleX(${width})`;
  }
  if (!isFirst) return;
  void ink.offsetWidth;
  ink.style.transition = '';
  ink.dataset.placed = '1';
}
