/**
 * What is drawn over the selected element. All of it stands in one container over the page, which lets the pointer
 * through, is emptied as a whole, and moves as a whole while the element moves.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeElement } from '../frame/runtime-chrome.ts';
import { canvas, type RotatedBox } from '../neighbours/canvas.ts';
import { chromeStyles, SELECTION_COLOR } from './chrome-look.ts';
import { selectedElement } from './selected-element.ts';
import {
  __startTrackingSelected,
  boxOf,
  type ChromeBox,
  chromeEntranceFor,
  sameBox,
} from './selection-tracking.ts';

/** Marks a held element while it is hidden. */
export const HELD_ATTR = 'data-lxp-held';

/** Kinds that count as selection chrome when they stand outside the container. */
export const SELECTION_CHROME_KINDS = new Set(['selection-frame', 'selection-part', 'drag-handle']);

/**
 * Draws something more for a selection: handles, buttons. It gets the box around the element, and the box that turns with it,
 * and adds to the container.
 */
export type SelectionPart = (
  target: Element,
  container: HTMLElement,
  box: ChromeBox,
  turned: RotatedBox,
) => void;

export let overlayContainer: HTMLElement | null = null;
/** Where the selected element stood when its chrome was drawn. */
export let __chromeDrawnAt: ChromeBox | null = null;
/** True while the chrome of an unchanged selection is drawn again. */
export let overlayRepositioning = false;

/** Elements of the chrome that outlive it: they are hidden with it and come back with the next. */
export const held = new Set<Element>();

export function addSelectionPart(draw: SelectionPart): void {
  parts.push(draw);
}

/** Draws the chrome for an element, in place of what was drawn before. */
export function showSelectionOverlay(target: Element): void {
  // Measured before anything is drawn, or the page would be laid out again for each part.
  const drawnAt = boxOf(target);
  const turned = canvas.rotatedBoxGeometry(target);
  clearOverlay();
  const container = ensureOverlayContainer();
  chromeStyles();
  container.style.transform = '';
  __chromeDrawnAt = drawnAt;
  const entrance = overlayRepositioning ? null : chromeEntranceFor(target);
  container.append(frameFor(turned, entrance));
  for (const draw of parts) {
    try {
      draw(target, container, drawnAt, turned);
    } catch (error) {
      console.warn('[selection-chrome] a part could not be drawn:', String(error).slice(0, 120));
    }
  }
  __startTrackingSelected(target, {
    reposition() {
      // Whoever sizes the element draws its chrome at once.
      if (!__chromeDrawnAt || !sameBox(boxOf(target), __chromeDrawnAt)) updateOverlayPosition();
    },
    shift: __shiftSelectionChrome,
    gone: () => {
      if (selectedElement === target) endSelection();
      else clearOverlay();
    },
  });
}

export function ensureOverlayContainer(): HTMLElement {
  if (overlayContainer && document.body.contains(overlayContainer)) return overlayContainer;
  overlayContainer = chromeElement('div', 'container');
  overlayContainer.style.cssText =
    'position:fixed;top:0;left:0;width:100%;height:100%;pointer-events:none;z-index:2147483647';
  document.body.append(overlayContainer);
  return overlayContainer;
}

export function clearOverlay(): void {
  __chromeDrawnAt = null;
  if (overlayContainer) clearChromeContainer(overlayContainer);
  const count = removeStrayChrome(document.body, overlayContainer, OVERLAY_ATTR);
  if (count) console.warn('[selection-chrome] removed stray chrome outside the overlay container', { count });
}

export function clearChromeContainer(container: Element): void {
  if (!held.size) {
    container.replaceChildren();
    return;
  }
  for (const node of [...container.childNodes]) {
    if (node instanceof HTMLElement && held.has(node)) {
      node.setAttribute(HELD_ATTR, '');
      node.style.visibility = 'hidden';
    } else {
      node.remove();
    }
  }
}

/** Looks at the body's own children only. Answers how many it removed. */
export function removeStrayChrome(body: Element, container: Element | null, attr: string): number {
  let removed = 0;
  for (const child of [...body.children]) {
    const kind = child.getAttribute(attr);
    if (kind === null || child === container || held.has(child) || !SELECTION_CHROME_KINDS.has(kind)) continue;
    child.remove();
    removed++;
  }
  return removed;
}

/** Draws the chrome again where the selected element now is. */
export function updateOverlayPosition(): void {
  if (!hasVisibleChrome() || !selectedElement || !document.body.contains(selectedElement)) return;
  overlayRepositioning = true;
  try {
    showSelectionOverlay(selectedElement);
  } finally {
    overlayRepositioning = false;
  }
}

/** Moves the drawn chrome to a box of the same size; answers false when it must be drawn again. */
export function __shiftSelectionChrome(box: ChromeBox): boolean {
  const drawn = __chromeDrawnAt;
  if (!overlayContainer || !drawn || !hasVisibleChrome()) return false;
  if (Math.abs(box.w - drawn.w) > 0.5 || Math.abs(box.h - drawn.h) > 0.5) return false;
  overlayContainer.style.transform = `translate(${box.x - drawn.x}px, ${box.y - drawn.y}px)`;
  return true;
}

/** Takes the chrome out of sight while another tool has the selected element to itself. */
export function hideSelChrome(): void {
  // Its handles take the pointer also where only the container is invisible.
  if (overlayContainer) overlayContainer.style.display = 'none';
}

export function restoreSelChrome(): void {
  if (overlayContainer) overlayContainer.style.display = '';
}

/** What ends the selection of an element that has left the page. */
export function whenSelectedIsGone(end: () => void): void {
  endSelection = end;
}

const parts: SelectionPart[] = [];
let endSelection: () => void = clearOverlay;

function hasVisibleChrome(): boolean {
  return [...(overlayContainer?.children ?? [])].some((child) => !child.hasAttribute(HELD_ATTR));
}

/** The line around the element stands just outside its box and turns with it. */
function frameFor({ cx, cy, w, h, deg }: RotatedBox, entrance: string | null): HTMLElement {
  const frame = chromeElement('div', 'selection-frame');
  frame.dataset.lxpEntrance = entrance ?? '';
  frame.style.cssText = `left:${cx - w / 2}px;top:${cy - h / 2}px;width:${w}px;height:${h}px;--lx-frame:${SELECTION_COLOR}`;
  if (deg) frame.style.rotate = `${deg}deg`;
  return frame;
}
