/**
 * Turns fingers into the editor's gestures. On a phone or tablet the page stays a page until the person has asked to
 * edit it; then a tap picks what is under the finger, a double tap types there, and a long press begins to pick several.
 * On a computer with a touch screen taps are clicks.
 */
import { SIGNATURE_ATTR } from '#shared/documents/signature-line.ts';
import {
  __EDITOR_MODE_DETECT__,
  __IS_TOUCH,
  __mobileEditingEngaged,
  setMobileEditingEngaged,
  waitsForTouchEditing,
} from '../frame/frame-state.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { isPointInEdgeBand } from '../hover/edge-band.ts';
import { hoverTargetFor } from '../hover/hover-target.ts';
import { isPointOnText } from '../hover/words-at-point.ts';
import { playOwns } from '../locks/play-objects.ts';
import { clearMultiSelection, toggleMultiSelectedElement } from '../multi-selection/multi-selection.ts';
import { isOutOfArea } from '../multi-selection/select-modes.ts';
import { multiSelectedElements, multiSelectMarquee } from '../multi-selection/selected-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement, selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { __mobileNeutralizedTouch, sheetCellAt } from './neutralized-touch.ts';
import { synthClick } from './synthetic-clicks.ts';
import { __mobileEditTextAt, __mobileSelectAt } from './tap-actions.ts';
import {
  isDoubleTap,
  type Tap,
  TOUCH_LONG_PRESS_MS,
  TOUCH_MARQUEE_START_PX,
  TOUCH_MOVE_THRESHOLD_PX,
} from './touch-limits.ts';
import {
  beginTouchMarquee,
  cancelTouchMarquee,
  drawTouchMarquee,
  endTouchMarquee,
  touchMarqueeActive,
} from './touch-marquee.ts';
import {
  enterTouchMultiSelect,
  exitTouchMultiSelect,
  installTouchMultiSelect,
  touchMultiSelectMode,
} from './touch-multi-select.ts';

export function installTouchGestures(): void {
  installTouchMultiSelect();
  onHostMessage('mobile-editing:set', ({ engaged }) => engage(Boolean(engaged)));
  const capture = true;
  // Scrolling never waits for these: where a finger draws instead, the page's styles say so beforehand.
  document.addEventListener('touchstart', route, { capture, passive: true });
  document.addEventListener('touchmove', route, { capture, passive: true });
  document.addEventListener('touchend', route, { capture, passive: false });
  document.addEventListener('touchcancel', abandon, { capture, passive: true });
  // A finger that is held must not also open the browser's menu or select a word.
  document.addEventListener('contextmenu', keepHold, capture);
  document.addEventListener('selectstart', keepHold, capture);
}

/** Takes an element into the selection of several, or begins one with it. */
export function fireLongPress(el: Element): void {
  if (waitsForTouchEditing() || isOutOfArea(el)) return;
  longPressed = true;
  const picked = hoverTargetFor(el, startX, startY) ?? el;
  if (touchMultiSelectMode) toggleUnder(picked);
  else enterTouchMultiSelect(picked);
}

let startX = 0;
let startY = 0;
let startTime = 0;
let startTarget: Element | null = null;
/** The finger has gone further than a tap does. */
let moved = false;
let longPressed = false;
let longPressTimer = 0;
let lastTap: Tap | null = null;
/** The touch began in a cell of a sheet. */
let isSheetTouch = false;

function engage(engaged: boolean): void {
  if (engaged === __mobileEditingEngaged) return;
  setMobileEditingEngaged(engaged);
  if (engaged || !__IS_TOUCH) return;
  textEditing.stopTextEditing();
  exitTouchMultiSelect();
  if (multiSelectedElements.length) clearMultiSelection();
  deselectElement();
}

/** Every touch is heard by one of the two: the sheet's taps, or the gestures of the page. */
function route(event: TouchEvent): void {
  if (!__EDITOR_MODE_DETECT__) return;
  if (event.type === 'touchstart') isSheetTouch = __IS_TOUCH && sheetCellAt(event.target) !== null;
  if (isSheetTouch) __mobileNeutralizedTouch(event.type, event);
  else if (event.type === 'touchstart') touchStart(event);
  else if (event.type === 'touchmove') touchMove(event);
  else touchEnd(event);
}

function touchStart(event: TouchEvent): void {
  clearTimeout(longPressTimer);
  const touch = event.touches[0];
  if (!touch || event.touches.length !== 1) {
    abandon();
    return;
  }
  const target = elementOf(event.target);
  startX = touch.clientX;
  startY = touch.clientY;
  startTime = Date.now();
  startTarget = target;
  moved = longPressed = false;
  if (!target || isOverlayElement(target) || staysNative(target, event)) return;
  longPressTimer = window.setTimeout(() => {
    if (!moved && startTarget === target) fireLongPress(target);
  }, TOUCH_LONG_PRESS_MS);
}

function touchMove(event: TouchEvent): void {
  const touch = event.touches[0];
  if (!touch || event.touches.length !== 1) return;
  const { clientX: x, clientY: y } = touch;
  if (touchMarqueeActive) {
    drawTouchMarquee(x, y);
    return;
  }
  const away = Math.hypot(x - startX, y - startY);
  if (away > TOUCH_MOVE_THRESHOLD_PX) {
    moved = true;
    clearTimeout(longPressTimer);
  }
  if (!__IS_TOUCH || !__mobileEditingEngaged || !multiSelectMarquee || textEditing.editingElement()) return;
  if (!startTarget || isOverlayElement(startTarget) || away <= TOUCH_MARQUEE_START_PX) return;
  beginTouchMarquee(startX, startY);
  drawTouchMarquee(x, y);
}

function touchEnd(event: TouchEvent): void {
  clearTimeout(longPressTimer);
  const target = startTarget;
  if (touchMarqueeActive) {
    const lifted = event.changedTouches[0];
    startTarget = null;
    endTouchMarquee(lifted?.clientX ?? startX, lifted?.clientY ?? startY);
    preventDefault(event);
    return;
  }
  startTarget = null;
  if (!target || isOverlayElement(target) || moved || waitsForTouchEditing() || staysNative(target, event))
    return;
  if (!longPressed && Date.now() - startTime >= TOUCH_LONG_PRESS_MS) fireLongPress(target);
  preventDefault(event);
  if (!longPressed) tap(target, { time: Date.now(), x: startX, y: startY });
}

function tap(target: Element, at: Tap): void {
  const { x, y } = at;
  if (touchMultiSelectMode) {
    if (target.matches('html, body')) exitTouchMultiSelect();
    else toggleUnder(hoverTargetFor(target, x, y) ?? target);
    return;
  }
  if (isTouchPointOnSelectionEdge(target, x, y)) {
    if (textEditing.editingElement()) {
      synthClick(target, x, y, 1);
      return;
    }
    if (selectedElement) {
      selectElementForEdit(selectedElement);
      return;
    }
  }
  const isDouble = isDoubleTap(lastTap, at);
  lastTap = isDouble ? null : at;
  const opens = isDouble && target.closest(OPENED_BY_TWO) !== null;
  if (!__IS_TOUCH || opens) synthClick(target, x, y, isDouble ? 2 : 1);
  else if (isUsed(target, x)) synthClick(target, x, y, 1);
  else if (isDouble) __mobileEditTextAt(target, x, y);
  else __mobileSelectAt(target);
}

/** The box of a checklist, a chip with words to choose from, a line to sign: a tap uses them, as a click does. */
function isUsed(target: Element, x: number): boolean {
  return target.closest(USED_IN_TEXT) !== null || textEditing.checklistBoxAt(target, x) !== null;
}

/** An equation, and the words of a quiz or a form that is still closed. */
const OPENED_BY_TWO = '[data-lx-equation], [data-lx-object][contenteditable="false"] form';
const USED_IN_TEXT = `[data-lx-chip="choice"], [${SIGNATURE_ATTR}]`;

function abandon(): void {
  clearTimeout(longPressTimer);
  startTarget = null;
  cancelTouchMarquee();
}

function keepHold(event: Event): void {
  if (!startTarget || moved || waitsForTouchEditing() || isOverlayElement(startTarget)) return;
  if (staysNative(startTarget, event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** A tap into the gap between two selected elements is a miss, and does not mean what lies around both. */
function toggleUnder(el: Element): void {
  const isAround = multiSelectedElements.some((member) => member !== el && el.contains(member));
  if (!isAround && !isOutOfArea(el)) toggleMultiSelectedElement(el);
}

/**
 * Touches that the browser must see itself: in the text that is being written they move the caret and select words, a
 * playing game has its own, and on a computer fields and players are used by them.
 */
function staysNative(target: Element, event: Event): boolean {
  const typing = textEditing.editingElement();
  if (typing?.contains(target) && (!__IS_TOUCH || typing.contains(document.activeElement))) return true;
  return playOwns(event) || (!__IS_TOUCH && target.closest(USED_NATIVELY) !== null);
}

const USED_NATIVELY = 'input, textarea, select, video, audio, iframe, canvas';

/** The edge of what is selected, beside its words. A neighbour that is tapped near it is meant itself. */
function isTouchPointOnSelectionEdge(target: Element, x: number, y: number): boolean {
  const current = textEditing.editingRimUnit() ?? textEditing.editingElement() ?? selectedElement;
  if (!current?.isConnected || !(current.contains(target) || target.contains(current))) return false;
  return isPointInEdgeBand(current.getBoundingClientRect(), x, y) && !isPointOnText(x, y);
}

function preventDefault(event: Event): void {
  if (event.cancelable) event.preventDefault();
}
