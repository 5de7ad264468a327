/**
 * The browser tells of copying and pasting at the element with the caret. A caret that was left on a slide that is out of sight
 * counts as one in the next element that can be seen, and that may be the runtime's own: still the page is meant.
 */
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';

/** Somebody copies or pastes in a tool of the runtime. */
export function isForTool({ target }: ClipboardEvent): boolean {
  if (!isOverlayElement(elementOf(target))) return false;
  return isOverlayElement(document.activeElement) || getSelection()?.isCollapsed === false;
}
