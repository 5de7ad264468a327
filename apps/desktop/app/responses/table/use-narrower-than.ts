// Whether an element has less room than a layout needs.
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** A hidden element, which has no width, doesn't count as narrow. */
export function useNarrowerThan<Element extends HTMLElement>(
  width: number,
): { ref: RefObject<Element | null>; isNarrow: boolean } {
  const ref = useRef<Element>(null);
  const [isNarrow, setNarrow] = useState(false);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const measure = (): void => setNarrow(element.clientWidth > 0 && element.clientWidth < width);
    measure();
    if (typeof ResizeObserver !== 'function') return;
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [width]);
  return { ref, isNarrow };
}
