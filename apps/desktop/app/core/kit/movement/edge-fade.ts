// Fades the edges of a strip that scrolls sideways where more of it is hidden.

import { type CSSProperties, type RefObject, useLayoutEffect, useRef, useState } from 'react';

export interface ScrollEdges {
  start: boolean;
  end: boolean;
}

export interface EdgeFade<E extends HTMLElement> {
  ref: RefObject<E | null>;
  /** Undefined while nothing is hidden. */
  style: CSSProperties | undefined;
}

/** A change of any of the values measures the strip again. */
export function useEdgeFade<E extends HTMLElement = HTMLDivElement>(values: readonly unknown[]): EdgeFade<E> {
  const ref = useRef<E>(null);
  const [edges, setEdges] = useState({ start: false, end: false, rightToLeft: false });

  useLayoutEffect(() => {
    const strip = ref.current;
    if (!strip) return;
    const rightToLeft = getComputedStyle(strip).direction === 'rtl';
    let pending = 0;
    const measure = (): void => {
      pending = 0;
      const next = { ...scrollEdges(strip.scrollLeft, strip.clientWidth, strip.scrollWidth), rightToLeft };
      setEdges((now) =>
        Object.keys(next).every((key) => now[key as 'start'] === next[key as 'start']) ? now : next,
      );
    };
    const later = (): void => {
      pending ||= requestAnimationFrame(measure);
    };
    measure();
    strip.addEventListener('scroll', later, { passive: true });
    const size = new ResizeObserver(later);
    size.observe(strip);
    return () => {
      cancelAnimationFrame(pending);
      strip.removeEventListener('scroll', later);
      size.disconnect();
    };
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller says what changes the strip.
  }, values);

  const maskImage = edgeFadeMask(edges, edges.rightToLeft);
  return { ref, style: maskImage ? { maskImage, WebkitMaskImage: maskImage } : undefined };
}

/** What is hidden at either edge. A strip that runs from right to left has a scroll offset below 0. */
export function scrollEdges(offset: number, visible: number, whole: number): ScrollEdges {
  const scrolled = Math.abs(offset);
  return { start: scrolled > 1, end: scrolled + visible < whole - 1 };
}

/** The mask that fades a scrolled strip where content is hidden; undefined when there is none. */
export function edgeFadeMask(
  edges: ScrollEdges,
  rightToLeft = false,
  startFade = 36,
  endFade = 44,
): string | undefined {
  if (!edges.start && !edges.end) return undefined;
  const start = edges.start ? `transparent 0, #000 ${startFade}px` : '#000 0';
  const end = edges.end ? `#000 calc(100% - ${endFade}px), transparent 100%` : '#000 100%';
  return `linear-gradient(to ${rightToLeft ? 'left' : 'right'}, ${start}, ${end})`;
}
