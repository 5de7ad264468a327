// Somebody types into words that only a script of the page has put there, which may do so again without theirs.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { soleHolder } from './id-index.ts';

/** Whether the file has the element without any words. To be asked before the operation lands. */
export function isTypedInDrawn(doc: Document, op: EditOp): boolean {
  if (op.type !== 'textEdit' || !op.shownBefore) return false;
  const [before, now] = [op.shownBefore, op.newOuterHTML].map((markup) => oneElement(doc, markup));
  const place = before && now && placeOfChange(before, now);
  // Words beside what a script has drawn are nobody else's.
  const isDrawn = place && [...place.childNodes].some((node) => node instanceof Text && node.data.trim());
  const holder = isDrawn ? place.closest(IDENTIFIED_SELECTOR) : null;
  const known = holder && soleHolder(doc, elementIdOf(holder) ?? '');
  return known?.textContent.trim() === '';
}

/** The innermost element that holds all that has changed. */
function placeOfChange(before: Element, now: Element): Element {
  const others = [...now.childNodes];
  const nodes = [...before.childNodes];
  const changed = nodes.filter((node, at) => !others[at]?.isEqualNode(node));
  const [only] = changed;
  const there = only && others[nodes.indexOf(only)];
  const isWithin = changed.length === 1 && nodes.length === others.length;
  return isWithin && only instanceof Element && there instanceof Element && only.localName === there.localName
    ? placeOfChange(only, there)
    : before;
}
