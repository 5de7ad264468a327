// Where the bar floats: in the middle of the page's foot, clear of what stands in its corners.
import { type RefObject, useEffect, useState } from 'react';
import { measureNowAndThen } from '../../editor/view/stage-reserve.ts';

/** In whole pixels of the window. */
export interface BarBox {
  left: number;
  width: number;
  narrow: boolean;
  /** While the bar is about a part of the page. */
  wideLeft: number;
  wideWidth: number;
}

export const MAX_WIDTH = 480;
export const AIMED_MAX_WIDTH = 600;
/** Kept free on each side of the page, where the pen and the counts stand. */
export const PEN_RESERVE = 120;
export const NARROW_MIN = 300;
const EDGE_PX = 12;
const LEAST_WIDTH = 160;
const MEASURED_EVERY_MS = 1500;
const TARGET = '[data-testid="preview-frame-host"]';

/** Null when there is nothing to float over; the same box when nothing of it has changed. */
export function barBoxOver(
  target: { left: number; width: number } | null,
  shown: BarBox | null,
): BarBox | null {
  if (!target) return null;
  const { left, width } = target;
  if (width === 0) return shown;
  const centred = (most: number) => {
    const own = Math.min(most, width - 2 * PEN_RESERVE);
    return { left: Math.round(left + (width - own) / 2), width: Math.round(own) };
  };
  const middle = centred(MAX_WIDTH);
  const narrow = Math.min(MAX_WIDTH, width - 2 * PEN_RESERVE) < NARROW_MIN;
  const own = narrow
    ? {
        left: Math.round(left + EDGE_PX),
        width: Math.round(Math.max(LEAST_WIDTH, width - EDGE_PX - PEN_RESERVE)),
      }
    : middle;
  const wide = narrow ? own : centred(AIMED_MAX_WIDTH);
  const box = { ...own, narrow, wideLeft: wide.left, wideWidth: wide.width };
  const isSame = shown && (Object.keys(box) as (keyof BarBox)[]).every((side) => box[side] === shown[side]);
  return isSame ? shown : box;
}

/** `column` is what the bar floats over where no page is shown. */
export function useBarBox(column: RefObject<HTMLElement | null>): BarBox | null {
  const [box, setBox] = useState<BarBox | null>(null);
  useEffect(() => {
    let watched: Element | null = null;
    const measure = () => {
      const target = document.querySelector(TARGET) ?? column.current;
      if (target !== watched) {
        sizes.disconnect();
        if (target) sizes.observe(target);
        watched = target;
      }
      const place = target?.getBoundingClientRect() ?? null;
      setBox((shown) => barBoxOver(place, shown));
    };
    const sizes = new ResizeObserver(() => measuring.schedule());
    const measuring = measureNowAndThen(measure, MEASURED_EVERY_MS);
    return () => {
      measuring.end();
      sizes.disconnect();
    };
  }, [column]);
  return box;
}
