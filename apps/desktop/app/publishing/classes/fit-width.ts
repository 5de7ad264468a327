// Keeps one line of text as large as its place allows.
import { type RefObject, useLayoutEffect, useRef } from 'react';

const SMALLEST = 14;

/** In pixels; null for a text that fits as it is. */
export function fittedSize(fontSize: number, contentWidth: number, visibleWidth: number): number | null {
  if (!(visibleWidth > 0) || contentWidth <= visibleWidth) return null;
  return Math.max(SMALLEST, Math.floor((fontSize * visibleWidth) / contentWidth));
}

/** For an element that shows its text on one line. `key` changes with the text. */
export function useFitWidth<Fitted extends HTMLElement>(key: string): RefObject<Fitted | null> {
  const fitted = useRef<Fitted>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has another width.
  useLayoutEffect(() => {
    const el = fitted.current;
    if (!el) return;
    let isOver = false;
    const resize = (): void => {
      if (isOver) return;
      el.style.fontSize = '';
      const size = fittedSize(Number.parseFloat(getComputedStyle(el).fontSize), el.scrollWidth, el.clientWidth);
      if (size !== null) el.style.fontSize = `${size}px`;
    };
    resize();
    let width = el.clientWidth;
    const watch = new ResizeObserver(() => {
      if (el.clientWidth === width) return;
      width = el.clientWidth;
      resize();
    });
    watch.observe(el);
    document.fonts?.addEventListener('loadingdone', resize);
    void document.fonts?.ready.then(resize);
    return () => {
      isOver = true;
      watch.disconnect();
      document.fonts?.removeEventListener('loadingdone', resize);
    };
  }, [key]);
  return fitted;
}
