/** The boxes over the members of a multi-selection. They are moved with the members and used again, never redrawn. */
import { chromeElement } from '../frame/runtime-chrome.ts';
import { groupDragState } from './group-drag.ts';
import { computeMultiUnionViewportRect, multiSelectedElements } from './multi-selection.ts';
import { drawMultiUnionOverlay } from './multi-union.ts';
import { pagePlacer } from './page-place.ts';
import { selectStyles } from './select-look.ts';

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
