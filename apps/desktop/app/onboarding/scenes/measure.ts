// Where things lie in a scene, for the pointer that travels to them.
import { type RefObject, useCallback, useLayoutEffect, useState } from 'react';

/** In the scene's own pixels, whatever scale or camera it is shown with. */
export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** `root` must be positioned. Null for an element that isn't laid out in it. */
export function boxWithin(element: HTMLElement | null, root: HTMLElement | null): Box | null {
  if (!element || !root) return null;
  let [x, y] = [0, 0];
  for (let at: Element | null = element; at instanceof HTMLElement && at !== root; at = at.offsetParent) {
    if (!root.contains(at)) return null;
    x += at.offsetLeft;
    y += at.offsetTop;
  }
  return { x, y, w: element.offsetWidth, h: element.offsetHeight };
}

/**
 * What `measure` answers, before the first paint and again when the scene has another size or other fonts, or one of the
 * inputs has changed. Where it answers null, the last geometry stands.
 */
export function useMeasure<Geometry extends object>(
  root: RefObject<HTMLElement | null>,
  measure: () => Geometry | null,
  inputs: readonly unknown[],
): Geometry | null {
  const [geometry, setGeometry] = useState<Geometry | null>(null);
  const look = useCallback(
    () => {
      const now = measure();
      if (now) setGeometry(now);
    },
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller says what its function reads.
    inputs,
  );
  useLayoutEffect(() => {
    look();
    if (!root.current || typeof ResizeObserver === 'undefined') return;
    let isHere = true;
    const sizes = new ResizeObserver(look);
    sizes.observe(root.current);
    document.fonts.ready.then(
      () => isHere && look(),
      () => {},
    );
    return () => {
      isHere = false;
      sizes.disconnect();
    };
  }, [look, root]);
  return geometry;
}
