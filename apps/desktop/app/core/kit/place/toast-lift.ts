// How far a toast must rise so that it covers nothing that stands at the bottom of the window.

import { createStore } from '../../store.ts';

/** Counts up when something else stands at the bottom: toasts that are shown find a new height. */
export const toastObstacles = createStore(0);

/** Elements that a toast must not cover carry this. */
export const TOAST_AVOID_ATTR = 'data-toast-avoid';

/** The widest toast, and the room below one that nothing lifts, as the notices' style sheet has them. */
export const TOAST_W = 520;
export const TOAST_EDGE = 20;

/** In pixels; 0 when nothing is in the way. */
export function toastLift(): number {
  const { innerWidth: width, innerHeight: height } = window;
  const half = Math.min(TOAST_W, width - 32) / 2;
  const [left, right] = [width / 2 - half, width / 2 + half];
  const lifts = [...document.querySelectorAll(`[${TOAST_AVOID_ATTR}]`)].map((element) => {
    const box = element.getBoundingClientRect();
    const isInBand = box.width > 0 && box.height > 0 && box.right > left && box.left < right;
    const isAtFoot = box.top <= height - TOAST_EDGE && box.bottom >= height - NEAR_FOOT;
    return isInBand && isAtFoot ? height - box.top + GAP - TOAST_EDGE : 0;
  });
  return Math.max(0, ...lifts);
}

/** What ends higher than this above the window's bottom isn't at its foot. */
const NEAR_FOOT = 160;
const GAP = 8;
