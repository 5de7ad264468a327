/**
 * Things that a page keeps together in one element. A double click goes into such a group: its members are then picked and
 * moved one by one, until Escape or a press elsewhere leaves it.
 */

import { writeStyle } from '#shared/page/dom/written-style.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { __lxInDragMode, GROUP_DRAG_THRESHOLD } from '../../core/hover/gesture-phase.ts';
import { isPointOnText } from '../../core/hover/words-at-point.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { boxGesture } from '../../core/input/box-gesture.ts';
import { showMoved } from '../../core/input/shown-move.ts';
import type { BoxDrag } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { isTextLeafBlock } from '../../editing/session/text-hosts.ts';
import { coordinateOwnerFor } from '../layout/coordinate-owner.ts';
import { enteredGroup, enterGroup } from '../layout/entered-group.ts';
import { isAbsolutelyPositioned, placedChildren } from '../layout/placement-tests.ts';
import { percentOf, writtenSize } from '../placing/box-units.ts';
import { commitAbsoluteMove, readInlineTransform } from '../placing/move.ts';
import { GROUP_ATTR } from './groups.ts';

/**
 * Listens on the window while events are still on their way down, so a double click or an Escape
 * that is used up here never reaches the handlers further in.
 */
export function installGroupMembers(): void {
  addEventListener('dblclick', enter, true);
  addEventListener('mousedown', leaveByPress, true);
  addEventListener('keydown', leaveByEscape, true);
}

/**
 * Places a member of a group by coordinates of its own, exactly where it stands; the others stay together. Answers whether it
 * is placed so now.
 */
export function promoteChildToAbsolute(child: HTMLElement, group: HTMLElement): boolean {
  if (isAbsolutelyPositioned(child)) return true;
  const { offsetWidth: width, offsetHeight: height } = group;
  // The place is written as shares of the group's size, which a group without width or height
  // can't give.
  if (!width || !height) return false;
  // Without a position of its own, the group would not be what the member's coordinates count
  // from.
  if (getComputedStyle(group).position === 'static') writeStyle(group, 'position', 'relative');
  const around = group.getBoundingClientRect();
  const box = child.getBoundingClientRect();
  // How much larger the group is drawn than laid out. At 400 drawn pixels for a width of 200 it is
  // 2, and a distance of 80 on the screen is 40 in the page.
  const scale = around.width / width || 1;
  // Everything is measured before the first style is written, since each write can shift the
  // member. Coordinates count from inside the border, hence the subtraction of `clientLeft` and
  // `clientTop`. A picture 50 wide in a group of 200 gets 25%.
  const place = {
    width: writtenSize(child, 'width', child.offsetWidth) / group.clientWidth,
    height: writtenSize(child, 'height', child.offsetHeight) / group.clientHeight,
    left: ((box.left - around.left) / scale - group.clientLeft) / group.clientWidth,
    top: ((box.top - around.top) / scale - group.clientTop) / group.clientHeight,
  };
  for (const [side, share] of Object.entries(place)) writeStyle(child, side, percentOf(share, 1));
  writeStyle(child, 'position', 'absolute');
  writeStyle(child, 'margin', '0');
  // A placed member no longer holds the group open. If that was the last one, the group falls to
  // nothing and gets its former height written: 60 in a parent of 500 becomes 12%, and without a
  // parent to measure by it stays in pixels.
  if (group.offsetHeight < 1) {
    const room = group.offsetParent?.clientHeight;
    writeStyle(group, 'height', room ? percentOf(height, room) : `${Math.round(height)}px`);
  }
  return true;
}

/** The entered group, when it is what places the element so far. */
export function groupPlacing(child: Element): HTMLElement | null {
  // A member that already has coordinates gives null, so this path is taken only for its first
  // move.
  const group = enteredGroup();
  return group && child.parentElement === group && !isAbsolutelyPositioned(child) ? group : null;
}

/** Moves a member that its group has placed so far. Null for everything else. */
export function createMemberDrag(child: HTMLElement, startX: number, startY: number): BoxDrag | null {
  const group = groupPlacing(child);
  if (!group) return null;
  const shown = showMoved(child);
  let way: { dx: number; dy: number } | null = null;
  return {
    get moved() {
      return way !== null;
    },
    move(x, y) {
      const [dx, dy] = [x - startX, y - startY];
      // The threshold counts just until the drag has begun. After that the member follows even
      // when the pointer comes back close to its start.
      if (!way && Math.max(Math.abs(dx), Math.abs(dy)) < GROUP_DRAG_THRESHOLD) return false;
      way = { dx, dy };
      shown.to(dx, dy);
      return true;
    },
    commit() {
      // The shown shift ends before the member is measured; otherwise the distance would be
      // counted twice, once in its place and once in the move.
      shown.end();
      if (way) moveMember(child, group, way);
    },
    cancel: () => shown.end(),
  };
}

/** One step, in which the member leaves its place among the others. */
export function moveMember(child: HTMLElement, group: HTMLElement, way: { dx: number; dy: number }): boolean {
  // Taken before anything is written, because the step replaces the whole group: its own position
  // and height may change along with the member.
  const before = group.outerHTML;
  const selector = buildCssSelector(group);
  if (!promoteChildToAbsolute(child, group)) return false;
  // These entries are not recorded themselves, as the replacement covers them. They only tell
  // whether the member went anywhere.
  const moved: UndoEntry[] = commitAbsoluteMove(child, way, readInlineTransform(child));
  pushElementReplace(group, before, undefined, 'move-absolute');
  sendContentChanged(selector);
  selectElementForEdit(child);
  return moved.length > 0;
}

function enter(event: MouseEvent): void {
  const target = elementOf(event.target);
  const group = selectedElement;
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || textEditing.editingElement()) return;
  if (!target || isOverlayElement(target) || !(group instanceof HTMLElement) || !group.contains(target)) return;
  // A double click on words is left to go on, and so is one in a group that is already entered.
  if (group === enteredGroup() || !holdsMembers(group) || isPointOnText(event.clientX, event.clientY)) return;
  enterGroup(group);
  const member = coordinateOwnerFor(target);
  if (member) selectElementForEdit(member);
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** A box with nothing but text in it is written in instead. */
function holdsMembers(el: HTMLElement): boolean {
  const children = placedChildren(el);
  // It takes the group mark, at least two placed children, and one among them that is more than
  // text.
  return el.hasAttribute(GROUP_ATTR) && children.length > 1 && !children.every(isTextLeafBlock);
}

function leaveByPress({ target }: MouseEvent): void {
  const pressed = elementOf(target);
  // A press within the group or on the editor's own controls keeps it entered. The event isn't
  // stopped, so the press still does its usual work.
  if (enteredGroup() && pressed && !isOverlayElement(pressed) && !enteredGroup()!.contains(pressed))
    enterGroup(null);
}

function leaveByEscape(event: KeyboardEvent): void {
  // Kept before leaving, since it is selected afterwards. While a drag or the writing of text goes
  // on, Escape belongs to that, and the group stays entered.
  const group = enteredGroup();
  if (
    event.key !== 'Escape' ||
    !group ||
    boxGesture?.drag ||
    __lxInDragMode() ||
    textEditing.editingElement() ||
    isOverlayElement(event.target)
  )
    return;
  enterGroup(null);
  selectElementForEdit(group);
  // Used up here, so that one press goes up one level and doesn't also clear the selection just
  // made.
  event.preventDefault();
  event.stopImmediatePropagation();
}
