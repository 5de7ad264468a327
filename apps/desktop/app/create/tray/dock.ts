// Tells the page how much of the window's foot the tray covers, so that others who stand in that corner rise above it.
import { type RefObject, useLayoutEffect } from 'react';

/** On the root element; missing while the tray covers nothing there. */
export const TRAY_COVER = '--lx-tray-cover';
/** Whatever is this near to the window's right edge stands at it. */
const REACH = 48;

/** Over a page, the tray stands higher. */
export function useTrayDock(tray: RefObject<HTMLElement | null>, isOverPage: boolean): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it has another place then, and the same size.
  useLayoutEffect(() => {
    const element = tray.current;
    if (!element) return;
    const { style } = document.documentElement;
    const measure = () => {
      const { width, height, top, right } = element.getBoundingClientRect();
      const isDocked = width > 0 && height > 0 && rightEdge() - right <= REACH;
      if (isDocked) style.setProperty(TRAY_COVER, `${Math.max(0, Math.round(window.innerHeight - top))}px`);
      else style.removeProperty(TRAY_COVER);
    };
    const observer = typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(measure);
    observer?.observe(element);
    const app = document.getElementById(APP_ID);
    if (app) observer?.observe(app);
    window.addEventListener('resize', measure);
    measure();
    return () => {
      observer?.disconnect();
      window.removeEventListener('resize', measure);
      style.removeProperty(TRAY_COVER);
    };
  }, [tray, isOverPage]);
}

const APP_ID = 'root';

/** Where the window ends for whatever stands at its right: Vyr's panel takes a column for itself. */
function rightEdge(): number {
  const app = document.getElementById(APP_ID);
  return window.innerWidth - (app ? Number.parseFloat(getComputedStyle(app).paddingRight) : 0);
}
