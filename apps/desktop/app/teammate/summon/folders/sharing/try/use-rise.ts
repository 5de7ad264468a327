// Rows that change places slide there, and those that come up are marked for a while.
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../../../core/kit/movement/reduced-motion.ts';

const SLIDE = { duration: 620, easing: 'cubic-bezier(.65,0,.35,1)' };
const MARKED_MS = 2600;
const NONE: ReadonlySet<string> = new Set();

/** Answers the keys that have come up. Each row carries its own in `data-ref`. */
export function useRise(list: RefObject<HTMLElement | null>, keys: readonly string[]): ReadonlySet<string> {
  const before = useRef({ tops: new Map<string, number>(), order: [] as readonly string[] });
  const [risen, setRisen] = useState(NONE);
  const order = keys.join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: it measures whenever the order is another one.
  useLayoutEffect(() => {
    const box = list.current;
    if (!box) return;
    const { top: start } = box.getBoundingClientRect();
    const rows = [...box.querySelectorAll<HTMLElement>('[data-ref]')];
    const tops = new Map(rows.map((row) => [row.dataset.ref!, row.getBoundingClientRect().top - start]));
    const { tops: last, order: lastOrder } = before.current;
    before.current = { tops, order: keys };
    const up = climbed(lastOrder, keys);
    if (!prefersReducedMotion()) {
      for (const row of rows) {
        const ref = row.dataset.ref!;
        const moved = (last.get(ref) ?? tops.get(ref)!) - tops.get(ref)!;
        if (Math.abs(moved) >= 1) slide(row, moved, up.has(ref));
      }
    }
    setRisen(up);
    if (up.size === 0) return;
    const timer = setTimeout(setRisen, MARKED_MS, NONE);
    return () => clearTimeout(timer);
  }, [order, list]);
  return risen;
}

/** Those that stand further up among the rows that were there before. */
export function climbed(before: readonly string[], now: readonly string[]): Set<string> {
  const [was, is] = [before.filter((key) => now.includes(key)), now.filter((key) => before.includes(key))];
  return new Set(is.filter((key, at) => at < was.indexOf(key)));
}

function slide(row: HTMLElement, from: number, isRisen: boolean): void {
  if (isRisen) row.style.zIndex = '1';
  const settle = (): void => {
    row.style.zIndex = '';
  };
  const motion = row.animate([{ transform: `translateY(${from}px)` }, { transform: 'none' }], SLIDE);
  motion.onfinish = settle;
  motion.oncancel = settle;
}
