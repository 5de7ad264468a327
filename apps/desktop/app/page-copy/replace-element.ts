// Lands an element that the frame reports whole. When the copy has never heard of it, it is put where its neighbours
// say it belongs, and when they can't say, its parent is taken over as the live page has it.

import { ENSURED_BOOT_ATTR } from '#shared/documents/form-markup.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf, elementsHolding, heldIds, idsIn } from '#shared/page/dom/id-marks.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { markupOf, oneElement } from '#shared/page/dom/one-element.ts';
import { isElementIdAttr } from '#shared/page/editor-marks.ts';
import { attributeSpans, attributeText, TagReader } from '#shared/page/markup-tags.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { type ApplyOpResult, applyOp, applyOpIndexed } from './apply-operation.ts';
import { holdersOf, type IdIndex, soleHolder } from './id-index.ts';
import { beforeChange } from './source-text.ts';

/**
 * `livePage` is the text of the frame's page as last known, or null; `origin` gives it parsed and is called only when
 * it is needed.
 */
export function applyElementReplace(
  copy: Document,
  livePage: string | null,
  origin: () => Document,
  elementId: string,
  outerHTML: string,
  indexes?: { source: IdIndex; origin?: IdIndex },
): ApplyOpResult {
  const op = { type: 'elementReplace', elementId, newOuterHTML: outerHTML, timestamp: Date.now() } as const;
  const living = indexes?.origin?.get(elementId)?.length ?? (livePage ? countHolders(livePage, elementId) : 0);
  if (livePage && living > 1) return { applied: false, reason: 'generated-node' };
  const result = indexes ? applyOpIndexed(copy, op, indexes.source) : applyOp(copy, op);
  if (result.applied || result.reason !== 'not-found' || !livePage) return result;

  const live = origin();
  const el = elementsHolding(live, elementId)[0];
  const parent = el?.parentElement;
  const parentId = parent && elementIdOf(parent);
  if (!parentId) return result;
  const known = namedOtherwise(copy, el, parentId);
  if (known) return applyOp(copy, op, live, known);
  if (graftNewElement(copy, el, parentId, outerHTML)) return { applied: true };
  const parentOp = { ...op, elementId: parentId, newOuterHTML: markupOf(parent) };
  return applyOp(copy, parentOp, live);
}

/**
 * Pictures and players in a line have no id in the live page until somebody changes them, and then another one than in the copy.
 * Null for an element that is really new.
 */
function namedOtherwise(copy: Document, live: Element, parentId: string): Element | null {
  const parent = soleHolder(copy, parentId);
  const [ours, theirs] = [parent, live.parentElement].map((one) => (one ? authoredChildren(one) : []));
  const child = ours![theirs!.indexOf(live)];
  if (ours!.length !== theirs!.length || child?.localName !== live.localName) return null;
  if (child.firstElementChild || child.textContent.trim()) return null;
  const id = elementIdOf(child);
  return id && elementsHolding(live.ownerDocument, id).length ? null : child;
}

/** Puts an element that is new to the copy among its neighbours. False, and nothing done, when its place is a guess. */
export function graftNewElement(copy: Document, live: Element, parentId: string, outerHTML: string): boolean {
  const parent = soleHolder(copy, parentId);
  const el = parent && oneElement(copy, outerHTML);
  if (!el) return false;
  for (const id of [...heldIds(el), ...idsIn(el)]) if (holdersOf(copy, id).length) return false;
  const place = placeAmong(copy, parent, live);
  if (!place) return false;
  beforeChange(copy);
  place(el);
  if (wordsOf(parent) === wordsOf(live.parentElement)) return true;
  el.remove();
  return false;
}

/** The id of the element that an outer-HTML text replaces; null for a whole document, for several and for none. */
export function idFromOuterHTML(html: string): string | null {
  if (!html || /^\s*<(?:body|html|!doctype)[\s>]/i.test(html)) return null;
  const { childElementCount, firstElementChild, ownerDocument } = inertTemplate(html).content;
  if (childElementCount === 1) return elementIdOf(firstElementChild!);
  const one = oneElement(ownerDocument, html);
  return one && elementIdOf(one);
}

/** The text of an element, every stretch of white space as one space. */
export function wordsOf(el: Element | null | undefined): string {
  if (!el) return '';
  let words = el.textContent ?? '';
  if (el.querySelector(`script[${ENSURED_BOOT_ATTR}]`)) {
    const copy = el.cloneNode(true) as Element;
    for (const script of copy.querySelectorAll(`script[${ENSURED_BOOT_ATTR}]`)) script.remove();
    words = copy.textContent ?? '';
  }
  return oneLine(words);
}

/** A way to put an element into the parent as the live one stands among its siblings; null when none is known there. */
function placeAmong(copy: Document, parent: Element, live: Element): ((el: Element) => void) | null {
  const anchorOf = (sibling: Element): Element | null => {
    const id = elementIdOf(sibling);
    const anchor = id ? soleHolder(copy, id) : null;
    return anchor?.parentElement === parent ? anchor : null;
  };
  for (let at = live.previousElementSibling; at; at = at.previousElementSibling) {
    const anchor = anchorOf(at);
    if (anchor) return (el) => anchor.after(el);
  }
  for (let at = live.nextElementSibling; at; at = at.nextElementSibling) {
    const anchor = anchorOf(at);
    if (anchor) return (el) => anchor.before(el);
  }
  const isGuess = [...parent.children].some((child) => elementIdOf(child));
  return isGuess ? null : (el) => parent.append(el);
}

/** How many elements of a page's text hold the id. */
function countHolders(html: string, id: string): number {
  let count = 0;
  const tags = new TagReader(html);
  while (tags.next()) {
    if (tags.kind !== 'open') continue;
    if (!html.slice(tags.nameEnd, tags.end).includes(id)) continue;
    const attributes = attributeSpans(html, tags.nameEnd);
    if (attributes.some((span) => isElementIdAttr(span.name) && attributeText(html, span) === id)) count++;
  }
  return count;
}
