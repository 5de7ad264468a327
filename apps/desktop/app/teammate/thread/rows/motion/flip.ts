// When the order of a list changes, its rows glide from their old places to the new ones.
import { type RefObject, useLayoutEffect } from 'react';
import { prefersReducedMotion } from '../../../../core/kit/movement/reduced-motion.ts';

const GLIDE = { duration: 300, easing: 'cubic-bezier(.2,.75,.15,1)' };

/** The last places by key, of each list. */
const places = new Map<string, ReadonlyMap<string, number>>();

/** `attribute` carries a row's key. */
export function useFlip(
  container: RefObject<HTMLElement | null>,
  keys: readonly string[],
  scope: string,
  attribute = 'data-ref',
): void {
  const order = keys.join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: it measures whenever the order is another one.
  useLayoutEffect(() => {
    const list = container.current;
    if (!list) return;
    // Scrolling moves no row within its list.
    const origin = list.getBoundingClientRect().top - list.scrollTop;
    const rows = list.querySelectorAll<HTMLElement>(`[${attribute}]`);
    const before = places.get(scope);
    const now = new Map<string, number>();
    for (const row of rows) {
      const key = row.getAttribute(attribute)!;
      const top = row.getBoundingClientRect().top - origin;
      now.set(key, top);
      const moved = (before?.get(key) ?? top) - top;
      if (Math.abs(moved) < 1 || prefersReducedMotion()) continue;
      row.animate([{ transform: `translateY(${moved}px)` }, { transform: 'none' }], GLIDE);
    }
    places.set(scope, now);
  }, [order, scope, attribute, container]);
}
