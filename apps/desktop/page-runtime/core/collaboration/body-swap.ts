/**
 * Puts a newer body into the page around the element that is being typed in. That element and everything it stands in
 * stay the same nodes, so that focus, caret and a word that is being composed survive.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { buildDomPath } from '../identity/element-selectors.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { clearMultiSelection, setMultiSelectedElements } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import {
  followAttributes,
  piecesToSettle,
  pieceToSettle,
  settleChildren,
} from '../operations/settle-children.ts';
import { deselectElement } from '../selection/element-selection.ts';
import { selectedElement, setSelectedElement } from '../selection/selected-element.ts';
import { clearOverlay, showSelectionOverlay } from '../selection/selection-chrome.ts';
import type { FindByKey } from './element-keys.ts';

/** On what stands in the incoming body where the kept element belongs. In a table, only a cell may stand for a cell. */
const SLOT_ATTR = 'lx-kept-element';

/** False when the bodies do not fit around the element; the page is unchanged then. */
export function swapBodyAround(
  kept: { el: Element; key: string },
  incoming: Document,
  find: FindByKey,
): boolean {
  // All of the page is kept then.
  if (kept.el === document.body) return true;
  const counterpart = find(incoming, kept.key);
  if (!document.body?.contains(kept.el) || !incoming.body || !counterpart) return false;

  const slot = incoming.createElement(counterpart.localName);
  slot.setAttribute(SLOT_ATTR, '');
  counterpart.replaceWith(slot);
  const template = document.createElement('template');
  template.innerHTML = incoming.body.innerHTML;
  slot.replaceWith(counterpart);
  const slotHere = template.content.querySelector(`[${SLOT_ATTR}]`);
  if (!slotHere) return false;

  const live = chainTo(kept.el, document.body);
  const next = chainTo(slotHere, template.content);
  const fits =
    live.length === next.length &&
    live.every((el, i) => i === live.length - 1 || el.localName === next[i]!.localName);
  if (!fits) return false;

  let nextParent: ParentNode & Node = template.content;
  live.forEach((keep, level) => {
    const keepNext = next[level]!;
    const parent = keep.parentElement!;
    const [before, after] = around(parent, keep);
    const [nextBefore, nextAfter] = around(nextParent, keepNext);
    settleChildren(parent, before.map(pieceToSettle), nextBefore, keep);
    settleChildren(parent, after.map(pieceToSettle), nextAfter, null);
    if (keep !== kept.el) followAttributes(keep, keepNext);
    nextParent = keepNext;
  });
  return true;
}

/** Puts the incoming body in the place of what is shown. The runtime's own elements stay. */
export function replaceBody(incoming: Document): void {
  const template = document.createElement('template');
  template.innerHTML = incoming.body.innerHTML;
  settleChildren(document.body, piecesToSettle(document.body), [...template.content.childNodes], null);
}

/** Everything by which an element may be found in a newer version of the page. */
export interface SelectionKey {
  eleId: string | null;
  domId: string;
  tag: string;
  path: readonly number[];
}

export function selectionKeyOf(el: Element): SelectionKey {
  return { eleId: elementIdOf(el), domId: el.id, tag: el.tagName, path: buildDomPath(el) };
}

export function resolveSelectionKey(key: SelectionKey | null): Element | null {
  if (!key) return null;
  const counts = (el: Element | null | undefined) =>
    el?.isConnected && el.tagName === key.tag && !isOverlayElement(el) ? el : null;
  return (
    counts(key.eleId ? liveElementsByIds([key.eleId])[0] : null) ??
    counts(key.domId ? document.getElementById(key.domId) : null) ??
    counts(key.path.length ? resolveDomPath(key.path) : null)
  );
}

/** Selects again what was selected before the page changed, on the elements that stand there now. */
export function reattachSelectionAfterSwap(
  selKey: SelectionKey | null,
  multiKeys: readonly SelectionKey[],
): void {
  try {
    if (selKey && selectedElement && !selectedElement.isConnected && !textEditing.editingElement()) {
      const now = resolveSelectionKey(selKey);
      if (now) {
        setSelectedElement(now);
        showSelectionOverlay(now);
      } else deselectElement();
    }
    if (multiKeys.length && multiSelectedElements.some((el) => !el.isConnected)) {
      const now = multiKeys.map(resolveSelectionKey).filter((el) => el !== null);
      if (now.length) setMultiSelectedElements(now);
      else clearMultiSelection();
    }
  } catch (error) {
    console.warn(
      '[set-content] could not re-attach the selection after the body swap',
      error instanceof Error ? error.message : String(error),
    );
    clearOverlay();
  }
}

/** The element at a path of child indexes, the runtime's own elements not counted. */
function resolveDomPath(path: readonly number[]): Element | null {
  let el: Element | undefined = document.documentElement;
  for (const index of path) el = [...(el?.children ?? [])].filter((child) => !isOverlayElement(child))[index];
  return el ?? null;
}

function around(parent: Node, child: Element): [before: ChildNode[], after: ChildNode[]] {
  const children = [...parent.childNodes];
  const at = children.indexOf(child);
  return [children.slice(0, at), children.slice(at + 1)];
}

/** The elements from just below `top` down to `el`. */
function chainTo(el: Element, top: Node): Element[] {
  const chain: Element[] = [];
  for (let at: Element | null = el; at && at !== top; at = at.parentElement) chain.unshift(at);
  return chain;
}
