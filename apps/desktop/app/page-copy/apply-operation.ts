// Applies one edit operation of the frame to the page copy. Every function answers whether it could; none of them
// saves or sends anything, and a refusal leaves the copy as it was.

import { becomeLike, holdLike } from '#shared/page/dom/become-like.ts';
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { markupOf, oneElement } from '#shared/page/dom/one-element.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { writeStyle } from '#shared/page/dom/written-style.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { holdersOf, type IdIndex } from './id-index.ts';
import { beforeChange } from './source-text.ts';

export type ApplyOpResult = { applied: true } | { applied: false; reason: ApplyOpRefusal };

export type ApplyOpRefusal =
  /** Several elements of the live page hold the id, so the edited one has no counterpart here. */
  | 'generated-node'
  /** Several elements of the copy hold it. */
  | 'ambiguous'
  | 'not-found'
  /** Operations of this kind reach the copy by another road. */
  | 'unhandled-type';

/**
 * `origin` is the live page that the operation comes from, when it is at hand; `target` the element to change, when
 * the caller has found it. A field that is missing for its kind of operation changes nothing and is no refusal.
 */
export function applyOp(
  copy: Document,
  op: Partial<EditOp>,
  origin: Document = copy,
  target?: Element | null,
): ApplyOpResult {
  const id = op.elementId ?? '';
  let el = target;
  if (!el) {
    if (origin !== copy && elementsHolding(origin, id).length > 1) return refused('generated-node');
    const holders = holdersOf(copy, id);
    if (holders.length > 1) return refused('ambiguous');
    el = holders[0];
  }
  if (!el) return refused('not-found');
  const change = CHANGES[op.type as keyof typeof CHANGES] as
    | ((el: Element, op: Partial<EditOp>) => void)
    | undefined;
  if (!change) return refused('unhandled-type');
  beforeChange(copy);
  change(el, op);
  return { applied: true };
}

/** The same for one of many operations, with an index that was made once for all of them. */
export function applyOpIndexed(
  copy: Document,
  op: Partial<EditOp>,
  index: IdIndex,
  origin: Document = copy,
): ApplyOpResult {
  const listed = index.get(op.elementId ?? '') ?? [];
  if (listed.length > 1) return refused('ambiguous');
  // An earlier operation may have replaced the element.
  const target = listed[0]?.isConnected ? listed[0] : null;
  return applyOp(copy, op, origin, target);
}

/** The element becomes what the markup says. */
export function replaceOuter(el: Element, html: string): void {
  const { ownerDocument: doc, parentElement: parent } = el;
  if (el === doc.body || el === doc.documentElement) {
    replaceWholePage(doc, el, html);
    return;
  }
  const next = isForeign(el) && parent ? parsedInside(parent, html) : oneElement(doc, html);
  if (next) becomeLike(el, next);
  else if (parent) el.outerHTML = html;
}

const CHANGES: {
  [Type in EditOp['type']]?: (el: Element, op: Partial<Extract<EditOp, { type: Type }>>) => void;
} = {
  setText(el, { newText }) {
    if (newText !== undefined && el.textContent !== newText) el.textContent = newText;
  },
  textEdit: (el, { newOuterHTML }) => void (newOuterHTML && replaceOuter(el, newOuterHTML)),
  elementReplace: (el, { newOuterHTML }) => void (newOuterHTML && replaceOuter(el, newOuterHTML)),
  formatChange: (el, { newInnerHTML }) => void (newInnerHTML !== undefined && replaceInner(el, newInnerHTML)),
  elementReorder: (el, { newInnerHTML }) => void (newInnerHTML !== undefined && replaceInner(el, newInnerHTML)),
  styleChange(el, { property, newValue }) {
    if (property && typeof newValue === 'string') writeStyle(el, property, newValue);
  },
  attributeChange(el, { attribute, newValue }) {
    if (!attribute || newValue === undefined) return;
    if (newValue === null) el.removeAttribute(attribute);
    else if (el.getAttribute(attribute) !== newValue) el.setAttribute(attribute, newValue);
  },
};

/** Read as the whole of the element, so that nothing in the markup can end it. */
function replaceInner(el: Element, html: string): void {
  const shell = el.cloneNode(false) as Element;
  const [tag] = markupOf(shell).match(/<\/[^>]*>$/) ?? [];
  if (!tag) return;
  const whole = isForeign(el)
    ? null
    : oneElement(el.ownerDocument, markupOf(shell).slice(0, -tag.length) + html + tag);
  if (!whole) shell.innerHTML = html;
  holdLike(el, whole ?? shell);
}

/** The root can't be replaced, and a second body would bring a second head: they take over what the text holds. */
function replaceWholePage(doc: Document, el: Element, html: string): void {
  readParsedHtml(html, (next) => {
    becomeLike(el, el === doc.body ? next.body : next.documentElement);
  });
}

function parsedInside(parent: Element, html: string): Element | null {
  const place = parent.cloneNode(false) as Element;
  place.innerHTML = html;
  return place.childElementCount === 1 ? place.firstElementChild : null;
}

/** Drawings and formulas are read by rules of their own. */
function isForeign(el: Element): boolean {
  return el.namespaceURI !== 'http://www.w3.org/1999/xhtml';
}

function refused(reason: ApplyOpRefusal): ApplyOpResult {
  return { applied: false, reason };
}
