/** The insert menu on screen: it stands at the trigger, clear of what Vyr suggests there, and leaves the caret in the text. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { hostReserve } from '../../core/frame/shell-settings.ts';
import { h } from '../../core/tool-kit/tool-elements.ts';
import { openToolPopover, type PopoverPlace } from '../../core/tool-kit/tool-popover.ts';
import { tr, uiDir } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import { caretRect } from '../../editing/caret/caret-clearance.ts';
import { MENU_CSS, MENU_STYLE } from './look.ts';
import type { Menu, MenuRow, MenuView } from './state.ts';

export function openView(menu: Menu, take: (menu: Menu, row: MenuRow) => void): MenuView {
  defineToolCss(MENU_STYLE, MENU_CSS);
  const list = h('div', 'lxk-im-list');
  list.setAttribute('role', 'listbox');
  list.setAttribute('aria-label', tr('toolDialogs.insertMenu.title'));
  const foot = h('div', 'lxk-im-foot');
  const says = h('span', 'lxk-im-says');
  says.setAttribute('role', 'status');
  const popover = openToolPopover({
    className: 'lxk-im',
    overlay: 'insert-menu',
    keepCaret: false,
    place: (el) => placeMenu(menu, el),
    closeOnOutsidePress: true,
    onClose: () => menu.view && menu.close('caret'),
  });
  const { el } = popover;
  el.append(list, foot, says);
  const rowAt = ({ target }: Event) => menu.rows.findIndex((row) => row.el.contains(target as Node));
  el.addEventListener('mousedown', (event) => {
    if ((event.target as Element).matches('input')) return;
    event.preventDefault();
    const row = menu.rows[rowAt(event)];
    if (row && row.el === menu.askRow?.el) menu.askRow.field.focus({ preventScroll: true });
  });
  el.addEventListener('click', (event) => {
    const row = menu.rows[rowAt(event)];
    if (row && row.el !== menu.askRow?.el) take(menu, row);
  });
  // A list that is scrolled by keys moves under a pointer that lies still.
  let lastPointer = '';
  el.addEventListener('pointermove', (event) => {
    const pointer = `${event.clientX} ${event.clientY}`;
    const index = rowAt(event);
    if (pointer !== lastPointer && index !== menu.active) menu.setActive(index, 'pointer');
    lastPointer = pointer;
  });
  return { popover, list, foot, says };
}

/** After every drawing. */
export function placeList({ view }: Menu): void {
  view?.popover.place();
}

export function scrollToRow({ view, rows, active }: Menu): void {
  const row = rows[active]?.el;
  if (!view || !row || !view.list.contains(row)) return;
  const box = view.list.getBoundingClientRect();
  const { top, bottom } = row.getBoundingClientRect();
  // The title above the first row is shown with it.
  if (active === 0) view.list.scrollTop = 0;
  else if (top < box.top + PADDING) view.list.scrollTop -= box.top + PADDING - top;
  else if (bottom > box.bottom - PADDING) view.list.scrollTop += bottom - box.bottom + PADDING;
}

/** The lowest edge of what Vyr suggests at the caret; 0 when it suggests nothing. */
export function ghostBottom(): number {
  const ghost = document.querySelector(`[${OVERLAY_ATTR}="ac-ghost"]`);
  if (!ghost?.textContent?.trim()) return 0;
  const boxes = [ghost, ...ghost.querySelectorAll('*')].map((el) => el.getBoundingClientRect());
  return Math.max(0, ...boxes.filter(({ height }) => height > 0).map(({ bottom }) => bottom));
}

const PADDING = 4;
const GAP = 6;
const MARGIN = 8;
const TALLEST = 400;
/** With less room than this below the line, the menu stands above it, if there is more. */
const ENOUGH = 260;

function placeMenu(menu: Menu, el: HTMLElement): PopoverPlace | null {
  const { view } = menu;
  const line = lineOf(menu);
  if (!line) return null;
  const bottom = Math.max(line.bottom, ghostBottom());
  const below = innerHeight - hostReserve() - bottom - GAP - MARGIN;
  const above = line.top - GAP - MARGIN;
  const isAbove = view?.isAbove ?? (below < ENOUGH && above > below);
  // It stays on its side, and rows stay under the pointer: above the line the menu no longer grows then.
  if (view) view.isAbove = isAbove;
  const room = Math.min(TALLEST, Math.max(120, isAbove ? above : below));
  const isHeld = isAbove && el.matches(':hover') && el.offsetHeight > 0;
  if (!isHeld) tkCss(el, { maxHeight: `${Math.round(room / zoomOf(el))}px` });
  const { width, height } = toolSize(el);
  const start = uiDir() === 'rtl' ? line.right - width : line.left - PADDING;
  const left = Math.max(MARGIN, Math.min(start, innerWidth - width - MARGIN));
  const top = isAbove ? line.top - GAP - height : bottom + GAP;
  return { left, top, origin: `${Math.round(line.left - left)}px ${isAbove ? '100%' : '0%'}` };
}

/** Of the trigger, else of the caret. */
function lineOf({ trigger, openCaret }: Menu): DOMRect | null {
  if (!trigger) return openCaret && (openCaret.getClientRects()[0] ?? caretRect(getSelection()));
  if (!trigger.node.isConnected) return null;
  const char = document.createRange();
  char.setStart(trigger.node, Math.min(trigger.at, trigger.node.length));
  char.setEnd(trigger.node, Math.min(trigger.at + 1, trigger.node.length));
  return char.getBoundingClientRect();
}

function zoomOf(el: HTMLElement): number {
  return el.offsetHeight ? toolSize(el).height / el.offsetHeight : 1;
}
