/**
 * Keeps element ids unique while the browser edits. Its own editing copies elements with all their attributes: Enter
 * makes two blocks of one id, and typing at the edge of a span can make a second span. The element that was there
 * first keeps the id.
 */
import { PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTRS, IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { dedupeElementIds, getElementId, renewElementId } from '../../core/identity/element-ids.ts';

/**
 * Gives what a split added its own ids, and takes off what only the first block is. The new elements come in document order;
 * those that merely moved along, such as the rows below a row, stay what they are.
 */
export function healSplitBlockIds(added: readonly Element[]): void {
  const copies = added.filter((el) => {
    if (!el.isConnected || !OF_ONE_BLOCK.some((name) => el.hasAttribute(name))) return false;
    const id = getElementId(el);
    if (id) return elementsHolding(el.ownerDocument, id).length > 1;
    return !added.some((other) => other !== el && other.localName === el.localName && other.contains(el));
  });
  for (const copy of copies) partFromTranslation(copy);
  // Words that have come from another line keep its id. What goes on behind them is none of them.
  for (const el of added) if (isBareCopy(el) && hasIdOfAnother(el)) unwrapKeepingSelection(el);
  for (const el of added) {
    if (!el.isConnected) continue;
    if (el.id && countById(el) > 1) el.removeAttribute('id');
    dedupeElementIds(el);
  }
  for (const el of copies) for (const name of OF_ONE_BLOCK) el.removeAttribute(name);
}

/**
 * Of a text that is parted in its midst, neither half says what the translation does: following the one, that would lose
 * the words of the other.
 */
function partFromTranslation(copy: Element): void {
  const first = copy.previousElementSibling;
  const isHalf = [PAIR_ATTR, PAIR_LANGUAGE_ATTR].every(
    (name) => copy.hasAttribute(name) && copy.getAttribute(name) === first?.getAttribute(name),
  );
  if (!first || !isHalf || !hasWords(first) || !hasWords(copy)) return;
  for (const name of [PAIR_ATTR, PAIR_LANGUAGE_ATTR]) first.removeAttribute(name);
}

/** The rows below a row are texts of their own. */
function hasWords(block: Element): boolean {
  const isBelow = (node: Node) => node instanceof Element && node.matches('li > ul, li > ol');
  return [...block.childNodes].some((node) => !isBelow(node) && /\S/.test(node.textContent ?? ''));
}

/** That it is done, whose task it is, of which text it is the translation, which work it names. */
const OF_ONE_BLOCK = [
  'data-lx-checked',
  'data-lx-task',
  'data-lx-assignee',
  'data-lx-due',
  PAIR_ATTR,
  PAIR_LANGUAGE_ATTR,
  'data-lx-bib-entry',
];

/** Finds later copies of ids in a block that is being typed in. A span that is nothing but a copy goes away. */
export function healTypedIdCopies(block: Element): void {
  try {
    for (const el of [block, ...block.querySelectorAll(IDENTIFIED_SELECTOR)]) {
      if (!el.isConnected || isOverlayElement(el) || !hasIdOfAnother(el)) continue;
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

/** One that stands further up in the page. */
function hasIdOfAnother(el: Element): boolean {
  const id = getElementId(el);
  const [first = el] = id ? elementsHolding(el.ownerDocument, id) : [];
  return first !== el;
}

/** It stands for nothing but the line from which its words have come. */
export function isBareCopy(el: Element): boolean {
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
