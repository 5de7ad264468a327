// Keeps a sheet from jumping while what it shows changes: it only grows. A smaller window gets its room back.
import { type RefCallback, useLayoutEffect, useState } from 'react';

/** For the element that must not shrink. With another `resetKey` it begins anew. */
export function useNoShrink(resetKey: unknown): RefCallback<HTMLElement> {
  const [element, setElement] = useState<HTMLElement | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key means another content.
  useLayoutEffect(() => (element ? holdHeight(element) : undefined), [element, resetKey]);
  return setElement;
}

/** Gives the function that ends it. */
function holdHeight(element: HTMLElement): () => void {
  let tallest = 0;
  let { innerWidth: width, innerHeight: height } = window;

  function measure(): void {
    const now = element.getBoundingClientRect().height;
    if (now <= tallest + 0.5) return;
    tallest = now;
    const { maxHeight } = getComputedStyle(element);
    const most = maxHeight.endsWith('px') ? Number.parseFloat(maxHeight) : Number.POSITIVE_INFINITY;
    element.style.minHeight = `${Math.min(Math.round(now), most)}px`;
  }
  function begin(): void {
    element.style.minHeight = '';
    tallest = 0;
    measure();
  }
  function onResize(): void {
    const { innerWidth, innerHeight } = window;
    const hasLessRoom = innerHeight < height || innerWidth !== width;
    [width, height] = [innerWidth, innerHeight];
    if (hasLessRoom) begin();
  }

  begin();
  // In the next picture: a height that is set while sizes are being reported would be reported again.
  let next = 0;
  const measureSoon = (): void => {
    cancelAnimationFrame(next);
    next = requestAnimationFrame(measure);
  };
  const observer = typeof ResizeObserver === 'function' ? new ResizeObserver(measureSoon) : null;
  observer?.observe(element);
  window.addEventListener('resize', onResize);
  return () => {
    observer?.disconnect();
    cancelAnimationFrame(next);
    window.removeEventListener('resize', onResize);
  };
}
