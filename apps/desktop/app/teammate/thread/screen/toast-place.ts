// Keeps the screen's messages off what the person is about to press.
import { TOAST_AVOID_ATTR, toastObstacles } from '../../../core/kit/place/toast-lift.ts';

/** In pixels: so high above the window's bottom do messages appear. */
export const TOAST_BAND = 96;

/** Whether a message at the bottom would cover the dock's buttons or the composer. */
export function toastCoversActions(): boolean {
  return coveredActions().length > 0;
}

/** Messages rise above them from now on. */
export function liftToasts(): void {
  const fresh = coveredActions().filter((element) => !element.hasAttribute(TOAST_AVOID_ATTR));
  for (const element of fresh) element.setAttribute(TOAST_AVOID_ATTR, '');
  if (fresh.length > 0) toastObstacles.update((count) => count + 1);
}

function coveredActions(): Element[] {
  if (typeof document === 'undefined') return [];
  return [...document.querySelectorAll('.tt-dock > .tt-acts, .tt-composer')].filter((element) => {
    const { top, bottom, height } = element.getBoundingClientRect();
    return height > 0 && bottom > innerHeight - TOAST_BAND && top < innerHeight;
  });
}
