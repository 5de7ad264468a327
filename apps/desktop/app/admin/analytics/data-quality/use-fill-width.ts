/*
 * Measures the inside of a container and keeps the width up to date as it is resized. The caller
 * puts the returned ref on its element, which has to be there at the first mount, because the
 * effect runs only once.
 */
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

const LEAST = 160;

/** How wide a chart may be that fills its container, in pixels. */
export function useFillWidth<Container extends HTMLElement = HTMLDivElement>(
  fallback = 640,
): [RefObject<Container | null>, number] {
  const container = useRef<Container>(null);
  const [width, setWidth] = useState(fallback);
  useLayoutEffect(() => {
    const element = container.current;
    if (!element) return;
    const measure = (): void => {
      const { paddingLeft, paddingRight } = getComputedStyle(element);
      // `clientWidth` includes the padding, so 400 with 16 on each side leaves 368.
      const inner = element.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
      setWidth(Math.max(LEAST, Math.floor(inner)));
    };
    // Runs within the layout effect, so the fallback is replaced before the browser paints.
    measure();
    if (typeof ResizeObserver !== 'function') return;
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, []);
  return [container, width];
}
