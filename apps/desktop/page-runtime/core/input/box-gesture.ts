/**
 * A press on a placed box: released where it was, it selects the box; carried on, it moves it. A press on words or on
 * a control is not the box's; a press on the box's edge always is.
 */
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import {
  clearEdgeHoverCursor,
  clearEditEdgeBand,
  coordinateUnitNearPoint,
  EDGE_BAND_IN_PX,
  EDGE_BAND_OUT_PX,
  flowDragTargetFor,
  isPointInEdgeBand,
} from '../hover/edge-band.ts';
import { countAsDrag, GROUP_DRAG_THRESHOLD } from '../hover/gesture-phase.ts';
import { pageElementAt } from '../hover/hover-target.ts';
import { cellIn, isPointOnText, onGlyphsInside } from '../hover/words-at-point.ts';
import { findInteractiveElement, pictureTakesClickFrom } from '../hygiene/interactive-elements.ts';
import { playingObjectOf } from '../locks/play-objects.ts';
import { blockedByReadOnly } from '../locks/read-only.ts';
import { groupDragState } from '../multi-selection/group-drag-state.ts';
import { type BoxDrag, canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement, selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { clearOverlay } from '../selection/selection-chrome.ts';
import { editorIgnoreNextClick, suppressNextClick } from './click-flags.ts';
import { isMediaControlClick } from './media-controls.ts';

/** So far a press must travel at the rim of a box whose text is being written: there a press is mostly meant for the caret. */
export const EDIT_DRAG_THRESHOLD = 8;

interface BoxGesture {
  box: HTMLElement;
  startX: number;
  startY: number;
  onText: boolean;
  onInteractive: boolean;
  pictureInButton: boolean;
  onPlaceholder: boolean;
  onCell: boolean;
  fromEditing: boolean;
  /** With Shift a click adds to what is selected, wherever it is. */
  adds: boolean;
  drag: BoxDrag | null;
  /** The body's inline `user-select` from before text selection was switched off. */
  userSelectBefore: string | null;
}

export let boxGesture: BoxGesture | null = null;

/** Opens a gesture when the press is a box's. Answers whether it did. */
export function maybeBeginBoxGesture(event: MouseEvent): boolean {
  boxGesture = null;
  cancelledBeforeRelease = false;
  if (!__EDITOR_MODE_DETECT__ || groupDragState || blockedByReadOnly() || !isMousePress(event)) return false;
  const { clientX: x, clientY: y } = event;
  const group = canvas.enteredGroup();
  let target = elementOf(event.target);
  // The handles of a selected box have a press of their own.
  if (group && isOverlayElement(target) && !target?.closest('[data-lx-handle]')) {
    const below = pageElementAt(x, y);
    if (below && group.contains(below)) target = below;
  }
  if (!target || isOverlayElement(target)) return false;

  const rim = rimPressedAt(target, x, y);
  if (textEditing.editingElement() && !rim && !group?.contains(target)) return false;
  const box =
    rim ?? coordinateUnitNearPoint(x, y) ?? canvas.coordinateOwnerFor(target) ?? flowDragTargetFor(target);
  if (!(box instanceof HTMLElement)) return false;
  if (ownsPageGesture(target, event) && !isPointInEdgeBand(box.getBoundingClientRect(), x, y)) return false;

  const interactive = findInteractiveElement(target);
  boxGesture = {
    box,
    startX: x,
    startY: y,
    onText: hasOwnWords(target),
    onInteractive: interactive !== null,
    pictureInButton: interactive !== null && pictureTakesClickFrom(target, interactive),
    onPlaceholder: target.closest('[data-lumivex-placeholder]') !== null,
    onCell: canvas.contractProfileFor(box)?.selectionUnit === 'element' && cellIn(box, target) !== null,
    fromEditing: rim !== null,
    adds: event.shiftKey,
    drag: null,
    userSelectBefore: null,
  };
  return true;
}

/** Answers whether the move has moved the box. */
export function onBoxGestureMove(event: MouseEvent): boolean {
  const gesture = boxGesture;
  if (!gesture) return false;
  if (!(event.buttons & 1)) {
    // The release happened where this frame could not hear it.
    onBoxGestureEnd(false);
    return false;
  }
  const { clientX: x, clientY: y } = event;
  if (!gesture.drag) {
    const threshold = gesture.fromEditing ? EDIT_DRAG_THRESHOLD : GROUP_DRAG_THRESHOLD;
    const { startX, startY } = gesture;
    if (Math.abs(x - startX) < threshold && Math.abs(y - startY) < threshold) return false;
    if (textEditing.editingElement()) textEditing.stopTextEditing();
    clearEdgeHoverCursor();
    gesture.drag = canvas.createBoxDrag(gesture.box, startX, startY, { clamped: !event.altKey });
    if (!gesture.drag) {
      boxGesture = null;
      return false;
    }
    // Another box is no longer what the person has in hand.
    if (gesture.box !== selectedElement) clearOverlay();
    if (gesture.onText) switchTextSelectionOff(gesture);
  }
  return gesture.drag.move(x, y, event);
}

/** Answers whether the release was the gesture's. */
export function onBoxGestureEnd(allowClickFallback = true): boolean {
  const gesture = boxGesture;
  if (cancelledBeforeRelease) suppressNextClick();
  cancelledBeforeRelease = false;
  if (!gesture) return false;
  boxGesture = null;
  switchTextSelectionOn(gesture);
  if (gesture.drag?.moved) {
    gesture.drag.commit();
    suppressNextClick();
    return true;
  }
  gesture.drag?.cancel();
  if (!allowClickFallback || gesture.adds || isPageClick(gesture)) return false;
  return clickBox(gesture);
}

/** Ends a running drag as if it had not been. The button is still down; the click that its release brings is nobody's. */
export function cancelBoxDrag(): void {
  const gesture = boxGesture;
  if (!gesture?.drag) return;
  boxGesture = null;
  cancelledBeforeRelease = true;
  gesture.drag.cancel();
  switchTextSelectionOn(gesture);
}

export function forgetBoxGesture(): void {
  boxGesture = null;
}

export function installBoxGestureState(): void {
  countAsDrag(() => boxGesture?.drag?.moved === true, cancelBoxDrag);
}

let cancelledBeforeRelease = false;

function clickBox({ box, fromEditing, startX, startY, pictureInButton }: BoxGesture): boolean {
  if (textEditing.editingElement()) {
    const { left, top, right, bottom } = box.getBoundingClientRect();
    const inside = startX >= left && startX <= right && startY >= top && startY <= bottom;
    if (!rimPressTakesBox(fromEditing, inside)) return false;
    clearEditEdgeBand();
    textEditing.stopTextEditing();
    if (box.isConnected) selectOnly(box);
    editorIgnoreNextClick();
    return true;
  }
  if (box === selectedElement) return false;
  selectOnly(box);
  if (pictureInButton) suppressNextClick();
  else editorIgnoreNextClick();
  return true;
}

function selectOnly(box: HTMLElement): void {
  if (selectedElement && selectedElement !== box) deselectElement();
  selectElementForEdit(box);
}

/** The unit whose text is being written, when the press is on its rim and not on its words. */
function rimPressedAt(target: Element, x: number, y: number): HTMLElement | null {
  const unit = textEditing.editingElement() && textEditing.editingRimUnit();
  if (!(unit instanceof HTMLElement)) return null;
  if (!unit.contains(target) && coordinateUnitNearPoint(x, y) !== unit) return null;
  const box = unit.getBoundingClientRect();
  if (!isPointInEdgeBand(box, x, y, EDGE_BAND_IN_PX, EDGE_BAND_OUT_PX, false)) return null;
  return onGlyphsInside(unit, x, y) ? null : unit;
}

/** The rim shows the move cursor: a click there means the box. Elsewhere the press must have begun in the box. */
function rimPressTakesBox(fromEditing: boolean, startInside: boolean): boolean {
  return fromEditing || startInside;
}

/** Words, cells, controls and placeholders answer a click themselves. */
function isPageClick(gesture: BoxGesture): boolean {
  const { box, onText, onInteractive, onPlaceholder, onCell, pictureInButton, startX, startY } = gesture;
  if (pictureInButton) return false;
  if (onInteractive || onPlaceholder || onCell || (onText && isPointOnText(startX, startY))) return true;
  const isPlainText = onText && canvas.isTextLeafBlock(box) && !canvas.coordinateOwnerFor(box);
  return isPlainText && (!canvas.contractProfileFor(box) || canvas.inElementPage(box));
}

function isMousePress(event: MouseEvent): boolean {
  return event.button === 0 && (event as PointerEvent).pointerType !== 'touch';
}

/** The person drags in it to use it. A film is taken by its picture, as a picture is. */
function ownsPageGesture(target: Element, press: MouseEvent): boolean {
  const media = target.closest('video, audio');
  const inUse = 'canvas, input, textarea, select, [draggable="true"], iframe';
  return (
    playingObjectOf(target) !== null ||
    (media !== null && isMediaControlClick(media, press)) ||
    target.closest(inUse) !== null
  );
}

function hasOwnWords(el: Element): boolean {
  return [...el.childNodes].some((node) => node instanceof Text && /\S/.test(node.data));
}

function switchTextSelectionOff(gesture: BoxGesture): void {
  document.getSelection()?.removeAllRanges();
  gesture.userSelectBefore = document.body.style.userSelect;
  document.body.style.userSelect = 'none';
}

function switchTextSelectionOn({ userSelectBefore }: BoxGesture): void {
  if (userSelectBefore === null) return;
  document.body.style.userSelect = userSelectBefore;
  if (!document.body.getAttribute('style')) document.body.removeAttribute('style');
  document.getSelection()?.removeAllRanges();
}
