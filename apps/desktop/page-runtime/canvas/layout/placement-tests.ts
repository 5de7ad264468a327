/** How an element is placed: by coordinates, in the cells of a grid, or in the flow of the page. */
import type { EditorProfile } from '#shared/page/format/visual-contracts.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isPageLevelShell } from '../../core/hover/page-shell.ts';
import { isInline } from '../../core/hover/text-block.ts';

export function isAbsolutelyPositioned(el: Element): boolean {
  return getComputedStyle(el).position === 'absolute';
}

/** Placed on explicit lines of the grid around it. */
export function isGridPositioned(el: Element): boolean {
  const { gridColumnStart, gridRowStart } = getComputedStyle(el);
  if (gridColumnStart === 'auto' && gridRowStart === 'auto') return false;
  return el.parentElement !== null && /grid$/.test(getComputedStyle(el.parentElement).display);
}

/** Whether the element holds coordinates of the kind that its page places objects by. */
export function ownsCoordinates(el: Element, { coordinate }: EditorProfile): boolean {
  return coordinate === 'grid-cells' ? isGridPositioned(el) : isAbsolutelyPositioned(el);
}

/** Words in a line belong to the block around them. */
export function isTextContentOfBox(el: Element): boolean {
  return isInline(el) && !el.matches(PICTURES);
}

/** A block of its own, that can stand before or behind another one. A picture is one in a line, too. */
export function isBlockLevelUnit(el: Element): boolean {
  if (!(el instanceof HTMLElement) || el.matches(PARTS) || isOverlayElement(el)) return false;
  const isBlock = el.matches('img, picture, video') || BLOCK_DISPLAYS.test(getComputedStyle(el).display);
  return isBlock && !isPageLevelShell(el);
}

/** Whether the child is all that the box holds, however many wrappers stand between. */
export function isSoleBoxContent(child: Element, box: Element): boolean {
  let at = box;
  for (let level = 0; level < 6; level++) {
    const [only, ...others] = placedChildren(at);
    if (!only || others.length) return false;
    if (only === child) return true;
    at = only;
  }
  return false;
}

/** The children that the page's author placed. */
export function placedChildren(el: Element): HTMLElement[] {
  return [...el.children].filter(
    (child): child is HTMLElement => child instanceof HTMLElement && !isOverlayElement(child),
  );
}

const PICTURES = 'img, picture, svg, video, canvas, iframe, audio';
const PARTS =
  'html, body, main, script, style, template, br, thead, tbody, tfoot, tr, td, th, col, colgroup, option, optgroup, source';
const BLOCK_DISPLAYS = /^(block|flex|grid|table|list-item|flow-root)/;
