/**
 * Keeps the selection chrome on the selected element while that moves or changes its size, and decides how the chrome
 * makes its entrance. While the element only moves, the drawn chrome is shifted as a whole; it is drawn again once
 * the element has come to rest.
 */
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { __lxGestureInFlight } from '../hover/gesture-phase.ts';

export interface ChromeBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface TrackedChrome {
  reposition(): void;
  /** Moves the drawn chrome to a box; answers false when it must be drawn again. */
  shift(box: ChromeBox): boolean;
  /** The element has left the page. */
  gone(): void;
}

/** So many frames without a move, and the element counts as being at rest. */
export const SETTLE_FRAMES = 6;

export function __startTrackingSelected(target: Element, chrome: TrackedChrome): void {
  if (tracked === target && sizes) return;
  __stopTrackingSelected();
  tracked = target;
  watchSizes(target, chrome);
  let stillFrames = -1;
  const look = () => {
    frame = requestAnimationFrame(look);
    if (!target.isConnected) {
      __stopTrackingSelected();
      chrome.gone();
      return;
    }
    const box = boxOf(target);
    const before = lastBox;
    if (!before || !sameBox(box, before)) {
      lastBox = box;
      // It may have moved since its chrome was drawn: what has just been put in is scrolled into sight.
      if (!before) {
        chrome.reposition();
        return;
      }
      const shifted = chrome.shift(box);
      stillFrames = shifted ? 0 : -1;
      if (!shifted) chrome.reposition();
    } else if (stillFrames >= 0 && ++stillFrames >= SETTLE_FRAMES && !__lxGestureInFlight()) {
      stillFrames = -1;
      chrome.reposition();
    }
  };
  frame = requestAnimationFrame(look);
}

export function __stopTrackingSelected(): void {
  sizes?.disconnect();
  sizes = null;
  cancelAnimationFrame(frame);
  cancelAnimationFrame(sizeFrame);
  sizeFrame = 0;
  lastBox = null;
  tracked = null;
}

export type ChromeEntrance = 'enter' | 'settle' | null;

/** How the chrome that is about to show on the target comes in: null for at once. */
export function chromeEntranceFor(target: Element): ChromeEntrance {
  const entrance = nextEntrance(target);
  lastEntered = target;
  return entrance;
}

/** After a gesture the chrome settles on the element instead of appearing anew. */
export function settleChromeNext(target: Element): void {
  settleNext = target;
}

/** The next selection makes its entrance again, also when it is the same element. */
export function resetChromeEntrance(): void {
  lastEntered = null;
}

let tracked: Element | null = null;
let sizes: ResizeObserver | null = null;
let frame = 0;
let sizeFrame = 0;
let lastBox: ChromeBox | null = null;
let lastEntered: Element | null = null;
let settleNext: Element | null = null;

function nextEntrance(target: Element): ChromeEntrance {
  if (prefersReducedMotion()) return null;
  if (target === settleNext) {
    settleNext = null;
    return 'settle';
  }
  return target === lastEntered ? null : 'enter';
}

function watchSizes(target: Element, chrome: TrackedChrome): void {
  if (typeof ResizeObserver !== 'function') return;
  let watching = false;
  sizes = new ResizeObserver(() => {
    // The first report only says that the watch has begun.
    if (!watching || sizeFrame) {
      watching = true;
      return;
    }
    sizeFrame = requestAnimationFrame(() => {
      sizeFrame = 0;
      chrome.reposition();
    });
  });
  sizes.observe(target);
  if (target !== document.body) sizes.observe(document.body);
}

export function boxOf(el: Element): ChromeBox {
  const { x, y, width, height } = el.getBoundingClientRect();
  return { x, y, w: width, h: height };
}

export function sameBox(a: ChromeBox, b: ChromeBox): boolean {
  return a.x === b.x && a.y === b.y && a.w === b.w && a.h === b.h;
}
