/**
 * A press on a grouped box of a slide takes the whole group. A quick second one reaches into it: the box under the pointer
 * is picked alone when the button is released.
 */
import { elementOf } from '../../core/frame/runtime-chrome.ts';

export interface GroupPressTools {
  busy(): boolean;
  isOverlay(el: Element): boolean;
  /** The element of the page below the runtime's own. */
  pageElementAt(x: number, y: number): Element | null;
  /** The box that a click on the element would pick. */
  unitOf(el: Element): HTMLElement | null;
  groupIdOf(unit: Element): string | null;
  membersOf(unit: Element): readonly HTMLElement[];
  multi(): readonly Element[];
  selected(): Element | null;
  setMulti(members: readonly HTMLElement[]): void;
}

/** Two presses within this time and distance are one double press. */
export const DOUBLE_PRESS_MS = 400;
export const DOUBLE_PRESS_PX = 5;

/** The box that was pressed twice in its selected group. */
export let pendingMember: HTMLElement | null = null;

/** Answers "group" when the press was a group's. */
export function selectGroupOnPress(event: MouseEvent, tools: GroupPressTools): 'group' | null {
  pendingMember = null;
  if (event.shiftKey || tools.busy()) return null;
  const { clientX: x, clientY: y } = event;
  const pressed = elementOf(event.target);
  const target = pressed && tools.isOverlay(pressed) ? tools.pageElementAt(x, y) : pressed;
  const unit = target && tools.unitOf(target);
  if (!unit?.closest('[data-lumivex-slide]') || !tools.groupIdOf(unit)) return null;
  const members = tools.membersOf(unit);
  if (members.length < 2) return null;
  const isDouble =
    event.timeStamp - last.time <= DOUBLE_PRESS_MS &&
    Math.abs(x - last.x) <= DOUBLE_PRESS_PX &&
    Math.abs(y - last.y) <= DOUBLE_PRESS_PX;
  last = { time: event.timeStamp, x, y };
  const multi = tools.multi();
  const isSelected = multi.length === members.length && members.every((member) => multi.includes(member));
  if (isSelected && isDouble) {
    last.time = Number.NEGATIVE_INFINITY;
    pendingMember = unit;
    return 'group';
  }
  // The person has reached into the group.
  if (tools.selected() === unit) return null;
  if (!isSelected) tools.setMulti(members);
  return 'group';
}

let last = { time: Number.NEGATIVE_INFINITY, x: 0, y: 0 };
