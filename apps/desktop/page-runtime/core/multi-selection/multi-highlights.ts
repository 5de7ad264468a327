/** The boxes over the members of a multi-selection. They are moved with the members and used again, never redrawn. */
import { chromeElement } from '../frame/runtime-chrome.ts';
import { groupDragState } from './group-drag-state.ts';
import { drawMultiUnionOverlay } from './multi-union.ts';
import { pagePlacer } from './page-place.ts';
import { selectStyles } from './select-look.ts';
import { computeMultiUnionViewportRect, multiSelectedElements } from './selected-elements.ts';

export const multiHighlightOverlays: HTMLElement[] = [];

/** Places one box over each member that is on the page, and the line around them all. */
export function positionMultiHighlights(): void {
  const visible = multiSelectedElements.filter((el) => document.body.contains(el));
  for (const spare of multiHighlightOverlays.splice(visible.length)) spare.remove();
  while (multiHighlightOverlays.length < visible.length)
    multiHighlightOverlays.push(chromeElement('div', 'multi-highlight'));
  if (visible.length) selectStyles();
  const boxes = visible.map((el) => el.getBoundingClientRect());
  const union = computeMultiUnionViewportRect();
  const place = pagePlacer();
  visible.forEach((el, i) => {
    const highlight = multiHighlightOverlays[i]!;
    if (!highlight.isConnected) document.body.append(highlight);
    // Under the hand it moves with the element, not after it.
    highlight.style.transition = groupDragState ? 'none' : '';
    place(highlight, boxes[i]!, 2);
    highlight.setAttribute('data-veskarune-highlight-target', el.id ? `${el.tagName}#${el.id}` : el.tagName);
  });
  drawMultiUnionOverlay(union, place);
}

/** Takes the marks off the page for as long as its markup is being read; placing them puts them back. */
export function removeMultiHighlights(): void {
  for (const highlight of multiHighlightOverlays) highlight.remove();
  drawMultiUnionOverlay(null);
}

/** Places them once in the next animation frame. */
export function scheduleUnionOverlayUpdate(): void {
  if (frame || !multiSelectedElements.length) return;
  frame = requestAnimationFrame(() => {
    frame = 0;
    positionMultiHighlights();
  });
}

/** From the first multi-selection on, its marks follow whatever moves the page. */
export function ensureMultiUnionListeners(): void {
  if (multiUnionListenersAttached) return;
  multiUnionListenersAttached = true;
  addEventListener('scroll', scheduleUnionOverlayUpdate, { capture: true, passive: true });
  addEventListener('resize', scheduleUnionOverlayUpdate, { passive: true });
  try {
    new ResizeObserver(scheduleUnionOverlayUpdate).observe(document.body);
  } catch {
    // The other two are enough for a page that stands still.
  }
}

let frame = 0;
let multiUnionListenersAttached = false;
