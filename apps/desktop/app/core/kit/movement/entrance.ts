// Small pieces of motion that lists and moved cards share.

import type { CSSProperties } from 'react';

/** For so long after a list first shows, items that come still enter with it. */
export const ARRIVAL_WINDOW_MS = 600;
/** Items after this one enter together. */
export const LIST_STAGGER_CAP = 10;

/** Each item of a list enters a little after the one before it; long lists don't make anyone wait. */
export function staggerStyle(index: number): CSSProperties {
  return { animationDelay: `${Math.min(index, LIST_STAGGER_CAP) * 40}ms` };
}

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** The transform that shows an element where another box is, so that it can fly from there to its own place. */
export function flightTransform(from: Box, to: Box): string {
  const [x, y] = [from.left - to.left, from.top - to.top];
  return `translate(${x}px, ${y}px) scale(${from.width / Math.max(1, to.width)}, ${from.height / Math.max(1, to.height)})`;
}
