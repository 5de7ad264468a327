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
import { blockedByReadOnly } from '../locks/read-only.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { dropEmptyStyle } from '../operations/clean-markup.ts';
import { styleStep } from '../operations/style-step.ts';
import { MULTI_FAB_ATTR } from './area-hits.ts';
import { type Baseline, type GroupDrag, groupDragState, setGroupDragState } from './group-drag-state.ts';
import { computeGroupSnap, forgetGroupSnap, gatherGroupSnapTargets, setGroupSnapBypass } from './group-snap.ts';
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
  const { dx, dy, guideX, guideY } = computeGroupSnap(rawX, rawY);
  canvas.renderGroupSnapGuides(guideX, guideY);
  for (const { el, inlineTransform, inlineDisplay } of drag.baselines) {
    if (inlineDisplay !== undefined) el.style.display = 'inline-block';
    el.style.transform = canvas.composeTranslate(inlineTransform, dx, dy);
  }
  positionMultiHighlights();
}

/** Ends the move where the pointer is, and records it. */
export function onGroupDragEnd(x: number, y: number): void {
  const drag = groupDragState;
  if (!drag) return;
  canvas.endGroupPress(drag.moved);
  const { dx, dy } = computeGroupSnap(x - drag.startX, y - drag.startY);
  release(drag);
  if (!drag.moved) return;
  groupDragJustEnded = true;
  const there = drag.baselines.filter(({ el }) => el.isConnected);
  const changed: Element[] = [];
  const ops = there.flatMap((baseline) => {
    const made = moveForGood(baseline, dx, dy);
    if (made.length) changed.push(baseline.el);
    return made;
  });
  commitMultiEdit(
    ops,
    'move-group',
    changed,
    there.map(({ el }) => el),
  );
  positionMultiHighlights();
}

/** Puts everything back where it was. Answers whether anything had moved. */
export function cancelGroupDrag(): boolean {
  const drag = groupDragState;
  if (!drag) return false;
  release(drag);
  if (drag.moved) {
    for (const baseline of drag.baselines) putBack(baseline);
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
  countAsDrag(() => groupDragState?.moved === true);
}

/** Stands for the pointer while the arrow keys move the group. */
const KEYS = -1;

let nudged = { x: 0, y: 0 };
let handleDragEl: Element | null = null;
let handleDragPointerId: number | null = null;
let handleDragMoveListener: ((event: PointerEvent) => void) | null = null;
let handleDragUpListener: ((event: PointerEvent) => void) | null = null;
let handleDragKeyListener: ((event: KeyboardEvent) => void) | null = null;
/** The body's own inline styles, which come back after the move. */
let bodyBefore: { cursor: string; userSelect: string } | null = null;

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
  const baselines = members.map((el) => ({
    el,
    inlineTransform: canvas.readInlineTransform(el),
    ...(flowsInLine(el) ? { inlineDisplay: el.style.display } : {}),
  }));
  setGroupDragState({ startX, startY, baselines, moved: false, pointerId });
  gatherGroupSnapTargets(members, computeMultiUnionViewportRect());
  return true;
}

function startMoving(): void {
  if (groupDragState) groupDragState.moved = true;
  const { style } = document.body;
  bodyBefore = { cursor: style.cursor, userSelect: style.userSelect };
  style.cursor = 'grabbing';
  style.userSelect = 'none';
  document.getSelection()?.removeAllRanges();
}

function release(drag: GroupDrag): void {
  if (bodyBefore) Object.assign(document.body.style, bodyBefore);
  bodyBefore = null;
  dropEmptyStyle(document.body);
  setGroupDragState(null);
  teardownHandleDragListeners();
  canvas.clearSnapGuides();
  forgetGroupSnap();
  if (drag.moved) __lxNoteDragEnded();
}

/** A placed box gets new coordinates, anything else a new transform. Answers what the shell must hear. */
function moveForGood(baseline: Baseline, dx: number, dy: number): UndoEntry[] {
  const { el, inlineTransform, inlineDisplay } = baseline;
  putBack(baseline);
  if (canvas.isAbsolutelyPositioned(el)) return canvas.commitAbsoluteMove(el, { dx, dy }, inlineTransform);
  if (!dx && !dy) return [];
  const transform = canvas.composeTranslate(inlineTransform, dx, dy);
  return [
    ...(inlineDisplay === undefined ? [] : styleStep(el, 'display', 'inline-block')),
    ...styleStep(el, 'transform', transform),
  ];
}

function putBack({ el, inlineTransform, inlineDisplay }: Baseline): void {
  el.style.transform = inlineTransform;
  if (inlineDisplay !== undefined) el.style.display = inlineDisplay;
  dropEmptyStyle(el);
}

/** A word or a link in a line of text. Pictures and fields in a line are boxes already. */
function flowsInLine(el: Element): boolean {
  return getComputedStyle(el).display === 'inline' && !el.matches(DRAWN_AS_BOX);
}

const DRAWN_AS_BOX = 'img, svg, video, audio, canvas, iframe, embed, object, input, select, textarea, button';

function take(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
