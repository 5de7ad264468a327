/**
 * The line around a whole multi-selection, and the control that floats at it: a handle that moves the group, and a
 * button for the menu over all of it.
 */
import { i18n, i18nCount } from '../frame/frame-strings.ts';
import { chromeElement } from '../frame/runtime-chrome.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { __sendMultiAIEditMenu } from '../selection/selection-description.ts';
import { MULTI_FAB_ATTR } from './area-hits.ts';
import { placeGroupControl } from './control-place.ts';
import { cancelGroupDrag } from './group-drag.ts';
import { followHandle } from './group-handle.ts';
import { positionMultiHighlights } from './multi-highlights.ts';
import {
  clearMultiSelection,
  computeMultiUnionViewportRect,
  multiSelectedElements,
} from './multi-selection.ts';
import { type Box, pagePlacer } from './page-place.ts';

/** Draws the line and the control around the selected elements, or takes them away. */
export function drawMultiUnionOverlay(
  union: Box | null = computeMultiUnionViewportRect(),
  place = pagePlacer(),
): void {
  if (!union) {
    line?.remove();
    control?.remove();
    return;
  }
  line ??= chromeElement('div', 'multi-union');
  control ??= newControl();
  if (!line.isConnected || !control.isConnected) document.body.append(line, control);
  const count = multiSelectedElements.length;
  line.style.visibility = count > 1 ? 'visible' : 'hidden';
  place(line, union, UNION_GAP_PX);
  control.querySelector('[data-lx-count]')!.textContent = i18nCount('multiSelect.count', count);
  control.querySelector<HTMLElement>('[data-lx-move]')!.style.display = canMoveAsGroup() ? '' : 'none';
  placeGroupControl(control, union);
}

/** The same, once in the next animation frame, with the marks of the single elements. */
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

/** Words of a flowing document have their place by the text around them, not by coordinates. */
export function canMoveAsGroup(): boolean {
  return !multiSelectedElements.some((el) => textEditing.caretContextFor(el) && !canvas.caretObjectFor(el));
}

const UNION_GAP_PX = 6;

let line: HTMLElement | null = null;
let control: HTMLElement | null = null;
let frame = 0;
let multiUnionListenersAttached = false;

function newControl(): HTMLElement {
  const bar = chromeElement('div', 'multi-control');
  bar.setAttribute(MULTI_FAB_ATTR, '');
  bar.setAttribute('role', 'toolbar');
  const handle = button(MOVE_ICON, i18n('multiSelect.move'));
  handle.setAttribute('data-lx-move', '');
  const menu = button(`<span data-lx-count></span>${MORE_ICON}`, i18n('multiSelect.menu'));
  menu.setAttribute('aria-haspopup', 'menu');
  menu.addEventListener('click', () => __sendMultiAIEditMenu(menu.getBoundingClientRect()));
  bar.append(handle, menu);
  bar.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || cancelGroupDrag()) return;
    event.preventDefault();
    clearMultiSelection();
  });
  followHandle(handle);
  return bar;
}

function button(markup: string, title: string): HTMLButtonElement {
  const el = document.createElement('button');
  el.type = 'button';
  el.title = title;
  el.setAttribute('aria-label', title);
  el.innerHTML = markup;
  return el;
}

const MOVE_ICON =
  '<svg width="16" height="16" viewBox="0 0 24 24" fill="currentColor" aria-hidden="true"><circle cx="9" cy="6" r="1.7"/>' +
  '<circle cx="15" cy="6" r="1.7"/><circle cx="9" cy="12" r="1.7"/><circle cx="15" cy="12" r="1.7"/>' +
  '<circle cx="9" cy="18" r="1.7"/><circle cx="15" cy="18" r="1.7"/></svg>';
const MORE_ICON =
  '<svg width="14" height="14" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2"' +
  ' stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="M6 9l6 6 6-6"/></svg>';
