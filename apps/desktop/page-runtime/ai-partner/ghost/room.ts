/**
 * Room for what is shown below a line: the text under it moves down as far as it will when the suggestion is taken. One rule
 * of a stylesheet does that, for one element at a time, and the page's own markup says nothing of it.
 */
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { PAGE_GAP } from '../../documents/pages/page-gaps.ts';
import { pixels } from './look.ts';

/** On the element that has room. */
export const ROOM_ATTR = 'data-lxp-ac-room';

/** Longer than between the two presses of a double one. */
const PRESS_AGAIN_MS = 600;

export type RoomProperty = 'padding-bottom' | 'margin-bottom' | 'height';

/** Moves what follows the block down to a point of the window. Room outside a block stands below its own ground. */
export function makeTextRoom(block: HTMLElement, bottom: number, outside = false): void {
  endPress();
  const property = outside ? 'margin-bottom' : 'padding-bottom';
  if (!canMakeRoom(block, bottom)) {
    clearRoom();
    return;
  }
  if (roomOf(block) && style?.dataset.prop !== property) clearRoom();
  const had = extraOf(block);
  const computed = getComputedStyle(block);
  const edge = block.getBoundingClientRect().bottom + (outside ? pixels(computed.marginBottom) : 0) - had;
  const extra = Math.ceil(bottom - edge);
  if (extra <= 0) {
    clearRoom();
    return;
  }
  if (roomOf(block) && extra === had) return;
  giveRoom(block, property, `${pixels(computed.getPropertyValue(property)) - had + extra}px`, extra);
}

/**
 * Whether the line itself would stay where it is. Columns are filled anew by any room, and beyond the end of a page it would
 * carry the line to the next one.
 */
export function canMakeRoom(block: HTMLElement, bottom: number): boolean {
  if (block.closest('[data-lx-doc-columns]')) return bottom <= block.getBoundingClientRect().bottom + 1;
  const tab = block.closest('[data-lx-doc-mode="paged"] [data-lx-doc-tab]');
  if (!tab) return true;
  const edge = block.getBoundingClientRect().bottom - extraOf(block) - 1;
  for (const gap of tab.querySelectorAll(PAGE_GAP)) {
    const { top } = gap.getBoundingClientRect();
    if (top >= edge) return bottom <= top + 1;
  }
  return true;
}

/** Writes the rule, and takes the room of any other element away. */
export function giveRoom(block: HTMLElement, property: RoomProperty, value: string, extra: number): void {
  endPress();
  if (roomFor !== block) roomFor?.removeAttribute(ROOM_ATTR);
  roomFor = block;
  block.setAttribute(ROOM_ATTR, '');
  if (!style?.isConnected) {
    style = chromeElement('style', 'ac-room');
    (document.head ?? document.documentElement).append(style);
  }
  // An element may be told its own height with some weight.
  style.textContent = `[${ROOM_ATTR}]:not(#lx-ac#lx-ac) { ${property}: ${value} !important; }`;
  style.dataset.extra = String(extra);
  style.dataset.prop = property;
}

/**
 * Until the press that has just begun is over, and one that may follow it at once, the text stays where the person saw it:
 * what is pressed is what was aimed at. A box on a slide moves nothing, and may be pressed to get another size.
 */
export function keepRoomForPress(): void {
  if (!roomFor || style?.dataset.prop === 'height') return;
  press?.abort();
  const stop = new AbortController();
  press = stop;
  let resting: ReturnType<typeof setTimeout> | undefined;
  const end = () => {
    const isOver = isLeft;
    endPress();
    if (isOver) clearRoom();
  };
  const rest = () => {
    clearTimeout(resting);
    resting = setTimeout(end, PRESS_AGAIN_MS);
  };
  for (const type of ['pointerup', 'pointercancel'])
    addEventListener(type, rest, { capture: true, signal: stop.signal });
  // Enter makes the new line like the old one, with the mark of its room.
  addEventListener('keydown', end, { capture: true, signal: stop.signal });
  stop.signal.addEventListener('abort', () => clearTimeout(resting));
}

export function clearRoom(): void {
  if (!roomFor) return;
  if (press) {
    isLeft = true;
    return;
  }
  roomFor.removeAttribute(ROOM_ATTR);
  roomFor = null;
  if (!style) return;
  style.textContent = '';
  delete style.dataset.extra;
  delete style.dataset.prop;
}

/** How much the element has been given. */
export function extraOf(block: Element): number {
  return roomOf(block) ? Number(style?.dataset.extra) || 0 : 0;
}

/** What the element's own padding or margin below would be without any room. */
export function ownBelow(block: Element, property: 'padding-bottom' | 'margin-bottom'): number {
  const had = style?.dataset.prop === property ? extraOf(block) : 0;
  return pixels(getComputedStyle(block).getPropertyValue(property)) - had;
}

let style: HTMLStyleElement | null = null;
let roomFor: HTMLElement | null = null;
/** While the room is kept for a press. */
let press: AbortController | null = null;
/** Nothing needs the room any more. */
let isLeft = false;

function endPress(): void {
  press?.abort();
  press = null;
  isLeft = false;
}

function roomOf(block: Element): boolean {
  return roomFor === block && block.hasAttribute(ROOM_ATTR);
}
