// Keeps a popup that opens at a point inside the window, also while it grows.
import { useLayoutEffect, useState } from 'react';

const MARGIN = 8;

export interface PopupPoint {
  x: number;
  y: number;
}

/** Null until the popup has a size. */
export function useClampedToViewport(
  anchor: PopupPoint | null,
  popup: HTMLElement | null,
): { left: number; top: number } | null {
  const [place, setPlace] = useState<{ left: number; top: number } | null>(null);
  const { x, y } = anchor ?? {};
  useLayoutEffect(() => {
    if (x === undefined || y === undefined || !popup) {
      setPlace(null);
      return;
    }
    const measure = () => {
      const { offsetWidth: width, offsetHeight: height } = popup;
      if (!height) return;
      const left = Math.max(MARGIN, Math.min(x, innerWidth - width - MARGIN));
      const top = Math.max(MARGIN, Math.min(y, innerHeight - height - MARGIN));
      setPlace((now) => (now?.left === left && now.top === top ? now : { left, top }));
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(popup);
    return () => sizes.disconnect();
  }, [x, y, popup]);
  return place;
}
