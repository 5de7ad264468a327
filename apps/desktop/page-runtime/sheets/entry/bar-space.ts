/**
 * Room for the formula bar above a document's table, where the words before it stand too close. Nothing moves on screen when
 * it comes and goes.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { __asInternal, chromeElement } from '../../core/frame/runtime-chrome.ts';

/** As high as the bar, with a little air on both sides. */
const SPACE_PX = 42;

/** Without a table the space is given back. */
export function reserveFormulaBarSpace(table: HTMLTableElement | null): void {
  if (table === reservedFor && (!table || table.previousElementSibling === spacer || !spacer)) return;
  const selected = getSelection()?.anchorNode;
  const kept = table ?? (selected instanceof Element ? selected : selected?.parentElement);
  const top = kept?.getBoundingClientRect().top;
  placeFormulaBarSpace(table);
  if (kept && top !== undefined) holdOnScreen(kept, top);
}

function placeFormulaBarSpace(table: HTMLTableElement | null): void {
  spacer?.remove();
  spacer = null;
  reservedFor = table;
  if (!table) return;
  const before = blockBeforeInFlow(table);
  const clear = before
    ? table.getBoundingClientRect().top - before.getBoundingClientRect().bottom
    : Number.POSITIVE_INFINITY;
  if (clear >= SPACE_PX) return;
  spacer = chromeElement('div', 'grid-bar-space');
  spacer.setAttribute('contenteditable', 'false');
  spacer.style.cssText = `height: ${Math.ceil(SPACE_PX - clear)}px; pointer-events: none; user-select: none`;
  table.before(spacer);
}

/** Never beyond the tab. */
function blockBeforeInFlow(el: Element): Element | null {
  for (let at: Element | null = el; at && !at.matches(SURFACE); at = at.parentElement) {
    for (let before = at.previousElementSibling; before; before = before.previousElementSibling) {
      if (!before.matches(NO_BLOCK) && getComputedStyle(before).display !== 'none') return before;
    }
  }
  return null;
}

function holdOnScreen(el: Element, top: number): void {
  const moved = el.getBoundingClientRect().top - top;
  const page = document.scrollingElement;
  if (!page || Math.abs(moved) < 1) return;
  const rest = page.scrollHeight - page.clientHeight - page.scrollTop;
  if (moved > rest) {
    if (!room?.isConnected) room = chromeElement('div', 'grid-bar-room');
    room.setAttribute('aria-hidden', 'true');
    room.style.height = `${Math.ceil(room.offsetHeight + moved - rest + 1)}px`;
    document.body.append(room);
  }
  __asInternal(() => page.scrollBy({ top: moved, behavior: 'instant' }));
}

const SURFACE = '[data-lx-doc-tab], [data-lx-sheet-tab], body';
const NO_BLOCK = `[${OVERLAY_ATTR}], style, script, template`;

let spacer: HTMLElement | null = null;
let reservedFor: HTMLTableElement | null = null;
let room: HTMLElement | null = null;
