/**
 * Moves a multi-selection as one: by a press inside the line around it, by its handle, or by the arrow keys on that.
 * While it moves only the look of the page changes; the release makes one undo step of it, Escape makes it undone.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { __EDITOR_READONLY } from '../frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { __lxNoteDragEnded, countAsDrag, GROUP_DRAG_THRESHOLD } from '../hover/gesture-phase.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { suppressNextClick } from '../input/click-flags.ts';
import { holdPage } from '../input/held-page.ts';
import { flowsInLine, inOwnAxes, showMoved } from '../input/shown-move.ts';
import { blockedByReadOnly } from '../locks/read-only.ts';
import { canvas, type MoveRoom } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { styleStep } from '../operations/style-step.ts';
import { MULTI_FAB_ATTR } from './area-hits.ts';
import { type GroupDrag, groupDragState, setGroupDragState } from './group-drag-state.ts';
import {
  computeGroupSnap,
  forgetGroupSnap,
  gatherGroupSnapTargets,
  type SnappedMove,
  setGroupSnapBypass,
} from './group-snap.ts';
import { commitMultiEdit } from './multi-edit.ts';
import { positionMultiHighlights } from './multi-highlights.ts';
import { canMoveAsGroup } from './multi-union.ts';
import {
  computeMultiUnionViewportRect,
  multiSelectedElements,
  multiSelectMarquee,
} from './selected-elements.ts';

/** A group has moved under a button that is still down: the click of its release is nobody's. */
export let groupDragJustEnded = false;

/** Takes a press inside the group. Answers whether it did. */
export function maybeBeginGroupDrag(event: MouseEvent): boolean {
  groupDragJustEnded = false;
  if (!multiSelectedElements.length || event.button !== 0 || event.shiftKey || isRefused()) return false;
  const target = elementOf(event.target);
  if (!target || isOverlayElement(target) || target.closest(`[${MULTI_FAB_ATTR}]`)) return false;
  const { clientX: x, clientY: y } = event;
  return isInGroup(x, y) && arm(x, y, null);
}

/** Whether a press at a point would move the group. */
export function wouldMoveGroup(x: number, y: number): boolean {
  if (!multiSelectedElements.length || __EDITOR_READONLY || multiSelectMarquee) return false;
  return canMoveAsGroup() && isInGroup(x, y);
}

/** Starts a move by the group's handle, which keeps the pointer until that is released. */
export function beginGroupDragFromHandle(handle: Element, x: number, y: number, pointerId: number): void {
  if (!multiSelectedElements.length || groupDragState || isRefused() || !arm(x, y, pointerId)) return;
  handleDragEl = handle;
  handleDragPointerId = pointerId;
  try {
    handle.setPointerCapture(pointerId);
  } catch {
    // The pointer has gone already; the group is moved without it.
  }
  handleDragMoveListener = (event) => {
    if (!groupDragState || event.pointerId !== pointerId) return;
    onGroupDragMove(event.clientX, event.clientY, event);
    take(event);
  };
  handleDragUpListener = (event) => {
    if (event.pointerId !== pointerId) return;
    if (event.type === 'pointercancel') cancelGroupDrag();
    else {
      onGroupDragEnd(event.clientX, event.clientY);
      take(event);
    }
    teardownHandleDragListeners();
  };
  handleDragKeyListener = (event) => {
    if (event.key !== 'Escape' || !cancelGroupDrag()) return;
    teardownHandleDragListeners();
    take(event);
  };
  addEventListener('pointermove', handleDragMoveListener, true);
  addEventListener('pointerup', handleDragUpListener, true);
  addEventListener('pointercancel', handleDragUpListener, true);
  addEventListener('keydown', handleDragKeyListener, true);
}

export function teardownHandleDragListeners(): void {
  if (handleDragMoveListener) removeEventListener('pointermove', handleDragMoveListener, true);
  if (handleDragUpListener) {
    removeEventListener('pointerup', handleDragUpListener, true);
    removeEventListener('pointercancel', handleDragUpListener, true);
  }
  if (handleDragKeyListener) removeEventListener('keydown', handleDragKeyListener, true);
  try {
    if (handleDragPointerId !== null) handleDragEl?.releasePointerCapture(handleDragPointerId);
  } catch {
    // It was let go with the release.
  }
  handleDragEl = handleDragPointerId = null;
  handleDragMoveListener = handleDragUpListener = handleDragKeyListener = null;
}

/** Moves the group by keys, so many pixels further each time. `onGroupDragEnd` ends it like any other. */
export function nudgeGroup(dx: number, dy: number): void {
  if (!groupDragState) {
    if (!multiSelectedElements.length || isRefused() || !arm(0, 0, KEYS)) return;
    nudged = { x: 0, y: 0 };
    startMoving();
  }
  if (groupDragState?.pointerId !== KEYS) return;
  nudged = { x: nudged.x + dx, y: nudged.y + dy };
  onGroupDragMove(nudged.x, nudged.y);
}

export function endNudge(): void {
  if (groupDragState?.pointerId === KEYS) onGroupDragEnd(nudged.x, nudged.y);
}

/** The event tells whether Alt or Meta is held: only then is the group drawn to what stands near it. */
export function onGroupDragMove(x: number, y: number, event?: { altKey: boolean; metaKey: boolean }): void {
  const drag = groupDragState;
  if (!drag) return;
  const rawX = x - drag.startX;
  const rawY = y - drag.startY;
  if (!drag.moved) {
    if (Math.abs(rawX) < GROUP_DRAG_THRESHOLD && Math.abs(rawY) < GROUP_DRAG_THRESHOLD) return;
    startMoving();
  }
  setGroupSnapBypass(!event?.altKey && !event?.metaKey);
  const { dx, dy, guideX, guideY } = placeFor(drag, rawX, rawY);
  canvas.renderGroupSnapGuides(guideX, guideY);
  for (const { shown } of drag.baselines) shown.to(dx, dy);
  positionMultiHighlights();
}

/** Ends the move where the pointer is, and records it. */
export function onGroupDragEnd(x: number, y: number): void {
  const drag = groupDragState;
  if (!drag) return;
  canvas.endGroupPress(drag.moved);
  const { dx, dy } = placeFor(drag, x - drag.startX, y - drag.startY);
  release(drag);
  if (!drag.moved) return;
  groupDragJustEnded = true;
  const there = drag.baselines.filter(({ el }) => el.isConnected);
  const members = there.map(({ el }) => el);
  const changed: Element[] = [];
  const ops = canvas.movedAmong(members).flatMap((el) => {
    const made = moveForGood(el, dx, dy);
    if (made.length) changed.push(el);
    return made;
  });
  commitMultiEdit(ops, 'move-group', changed, members);
  positionMultiHighlights();
}

/** Puts everything back where it was. Answers whether anything had moved. */
export function cancelGroupDrag(): boolean {
  const drag = groupDragState;
  if (!drag) return false;
  release(drag);
  if (drag.moved) {
    groupDragJustEnded = true;
    positionMultiHighlights();
  }
  return drag.moved;
}

/** A mouse that moves with the group under it. Answers whether it is the group's. */
export function followGroupDrag(event: MouseEvent): boolean {
  if (groupDragState?.pointerId !== null) return false;
  // The release happened where this frame could not hear it.
  if (event.buttons & 1) onGroupDragMove(event.clientX, event.clientY, event);
  else onGroupDragEnd(event.clientX, event.clientY);
  return groupDragState?.moved === true;
}

export function releaseGroupDrag(event: MouseEvent): void {
  if (groupDragState?.pointerId === null) onGroupDragEnd(event.clientX, event.clientY);
  if (groupDragJustEnded) suppressNextClick();
  groupDragJustEnded = false;
}

export function installGroupDragState(): void {
  countAsDrag(() => groupDragState?.moved === true, cancelGroupDrag);
}

/** Stands for the pointer while the arrow keys move the group. */
const KEYS = -1;

let nudged = { x: 0, y: 0 };
let handleDragEl: Element | null = null;
let handleDragPointerId: number | null = null;
let handleDragMoveListener: ((event: PointerEvent) => void) | null = null;
let handleDragUpListener: ((event: PointerEvent) => void) | null = null;
let handleDragKeyListener: ((event: KeyboardEvent) => void) | null = null;
let letPageGo = () => {};

function isInGroup(x: number, y: number): boolean {
  const group = computeMultiUnionViewportRect();
  if (!group) return false;
  const { left, top, width, height } = group;
  return x >= left && x <= left + width && y >= top && y <= top + height;
}

function isRefused(): boolean {
  return (
    blockedByReadOnly() ||
    textEditing.editingElement() !== null ||
    multiSelectMarquee !== null ||
    !canMoveAsGroup()
  );
}

function arm(startX: number, startY: number, pointerId: number | null): boolean {
  // What stands inside another member moves with it.
  const members = multiSelectedElements.filter(
    (el) => el.isConnected && !multiSelectedElements.some((other) => other !== el && other.contains(el)),
  ) as HTMLElement[];
  if (!members.length) return false;
  for (const el of members) getOrAssignElementId(el);
  const baselines = members.map((el) => ({ el, shown: showMoved(el) }));
  setGroupDragState({ startX, startY, baselines, room: roomFor(members), moved: false, pointerId });
  gatherGroupSnapTargets(members, computeMultiUnionViewportRect());
  return true;
}

function roomFor(members: readonly HTMLElement[]): MoveRoom {
  const rooms = members.filter(canvas.isAbsolutelyPositioned).flatMap((el) => canvas.roomToMove(el) ?? []);
  return {
    left: Math.max(...rooms.map((room) => room.left), -Infinity),
    top: Math.max(...rooms.map((room) => room.top), -Infinity),
    right: Math.min(...rooms.map((room) => room.right), Infinity),
    bottom: Math.min(...rooms.map((room) => room.bottom), Infinity),
  };
}

/** The way that the group goes, and the lines that it meets there. */
function placeFor({ room }: GroupDrag, rawX: number, rawY: number): SnappedMove {
  const { dx, dy, guideX, guideY } = computeGroupSnap(rawX, rawY);
  const [x, y] = [Math.max(room.left, Math.min(dx, room.right)), Math.max(room.top, Math.min(dy, room.bottom))];
  return { dx: x, dy: y, guideX: x === dx ? guideX : null, guideY: y === dy ? guideY : null };
}

function startMoving(): void {
  if (groupDragState) groupDragState.moved = true;
  letPageGo = holdPage('grabbing');
}

function release(drag: GroupDrag): void {
  for (const { shown } of drag.baselines) shown.end();
  letPageGo();
  setGroupDragState(null);
  teardownHandleDragListeners();
  canvas.clearSnapGuides();
  forgetGroupSnap();
  if (drag.moved) __lxNoteDragEnded();
}

/** A placed box gets new coordinates, anything else a new transform. Answers what the shell must hear. */
function moveForGood(el: HTMLElement, dx: number, dy: number): UndoEntry[] {
  const written = canvas.readInlineTransform(el);
  if (canvas.isAbsolutelyPositioned(el)) return canvas.commitAbsoluteMove(el, { dx, dy }, written);
  if (!dx && !dy) return [];
  const { transform } = getComputedStyle(el);
  const way = inOwnAxes(el, dx, dy);
  const moved = canvas.composeTranslate(written || (transform === 'none' ? '' : transform), way.x, way.y);
  return [
    ...(flowsInLine(el) ? styleStep(el, 'display', 'inline-block') : []),
    ...styleStep(el, 'transform', moved),
  ];
}

function take(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
