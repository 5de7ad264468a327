/**
 * Keeps element ids unique while the browser edits. Its own editing copies elements with all their attributes: Enter
 * makes two blocks of one id, and typing at the edge of a span can make a second span. The element that was there
 * first keeps the id.
 */
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTRS, IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { dedupeElementIds, getElementId, renewElementId } from '../../core/identity/element-ids.ts';

/** Gives what a split added its own ids. The new elements come in document order. */
export function healSplitBlockIds(added: readonly Element[]): void {
  for (const el of added) {
    if (!el.isConnected) continue;
    if (el.id && countById(el) > 1) el.removeAttribute('id');
    dedupeElementIds(el);
    if (el.matches('[data-lx-list="check"] > li[data-lx-checked]')) el.removeAttribute('data-lx-checked');
  }
}

/** Finds later copies of ids in a block that is being typed in. A span that is nothing but a copy goes away. */
export function healTypedIdCopies(block: Element): void {
  try {
    for (const el of [block, ...block.querySelectorAll(IDENTIFIED_SELECTOR)]) {
      const id = getElementId(el);
      if (!id || !el.isConnected || isOverlayElement(el)) continue;
      const first = elementsHolding(el.ownerDocument, id)[0];
      if (!first || first === el) continue;
      if (isBareCopy(el)) unwrapKeepingSelection(el);
      else renewElementId(el);
    }
  } catch (error) {
    console.warn('[typed-id-heal] failed', String((error as Error)?.message ?? error).slice(0, 120));
  }
}

function countById(el: Element): number {
  try {
    return el.ownerDocument.querySelectorAll(`#${CSS.escape(el.id)}`).length;
  } catch {
    return 0;
  }
}

function isBareCopy(el: Element): boolean {
  const ids: readonly string[] = ELEMENT_ID_ATTRS;
  return el.localName === 'span' && el.getAttributeNames().every((name) => ids.includes(name));
}

function unwrapKeepingSelection(el: Element): void {
  const selection = el.ownerDocument.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const places =
    range && ([range.startContainer, range.startOffset, range.endContainer, range.endOffset] as const);
  el.replaceWith(...el.childNodes);
  if (!places?.[0].isConnected || !places[2].isConnected) return;
  try {
    selection?.setBaseAndExtent(...places);
  } catch {
    // The browser keeps the selection that it has.
  }
}
