/** The boxes of a checklist, which the page's style draws in front of each row's text. A press on one ticks the row. */
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import { besideTyping } from '../session/text-session.ts';

/** So far left of the row's content a press still counts. */
const REACH_PX = 2;
/** The room that a box takes in front of an empty row. */
const BOX_EM = 1.2;

/** The row whose box was pressed, or null. `x` is the press's place in the window. */
export function checklistBoxAt(target: Element, x: number): HTMLElement | null {
  const item = target.closest<HTMLElement>('li');
  if (item?.parentElement?.getAttribute('data-lx-list') !== 'check' || !item.closest(DOC_TAB)) return null;
  const row = item.getBoundingClientRect();
  const { paddingInlineStart, fontSize, direction } = getComputedStyle(item);
  const fromStart = (left: number, right: number) =>
    direction === 'rtl' ? row.right - right : left - row.left;
  const edge = Number.parseFloat(paddingInlineStart) || 0;
  const content = document.createRange();
  content.selectNodeContents(item);
  const text = content.getBoundingClientRect();
  const textStart =
    text.width || text.height
      ? fromStart(text.left, text.right)
      : edge + BOX_EM * (Number.parseFloat(fontSize) || 16);
  const pressed = fromStart(x, x);
  return pressed >= Math.min(edge, drawnAt(item) ?? edge) - REACH_PX && pressed < textStart ? item : null;
}

/** Ticks the row or clears it. A tick is no undo step, and undoing what is typed afterwards leaves it. */
export function toggleChecklistItem(item: HTMLElement): void {
  try {
    const checked = besideTyping(() => item.toggleAttribute('data-lx-checked'));
    const elementId = getOrAssignElementId(item);
    sendContentChanged(buildCssSelector(item), {
      attributeOps: [{ elementId, attribute: 'data-lx-checked', value: checked ? '' : null }],
    });
  } catch {
    // The tick stands in the page; the next edit of the row carries it.
  }
}

/** Where a box begins that the style places into the row's padding. */
function drawnAt(item: HTMLElement): number | null {
  const box = getComputedStyle(item, '::before');
  const start = Number.parseFloat(box.insetInlineStart);
  return box.position === 'absolute' && Number.isFinite(start) ? start : null;
}
