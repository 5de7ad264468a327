// The elements of a page, each without those inside it, so that a change shows only where it was made.

import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';

export interface IndexedElement {
  id: string;
  /** Its own markup: an element with an id inside it stands there as nothing. */
  own: string;
  /** The nearest element with an id around it, and before it. */
  parent: string | null;
  prev: string | null;
  el: Element;
}

/** Of several elements with one id, the first. */
export function index(doc: Document): Map<string, IndexedElement> {
  const found = new Map<string, IndexedElement>();
  const visit = (el: Element, parent: string | null): void => {
    const id = elementIdOf(el);
    if (id !== null && !found.has(id)) {
      found.set(id, { id, own: withoutSlots(ownOf(el)), parent, prev: idBefore(el), el });
    }
    for (const child of el.children) visit(child, id ?? parent);
  };
  if (doc.body) visit(doc.body, null);
  return found;
}

/** Elements with an id inside it are comments that name them. */
export function ownOf(el: Element): string {
  const copy = el.cloneNode(true) as Element;
  const visit = (parent: Element): void => {
    for (const child of [...parent.children]) {
      const id = elementIdOf(child);
      if (id === null) visit(child);
      else child.replaceWith(copy.ownerDocument.createComment(`lx-slot:${id}`));
    }
  };
  visit(copy);
  return oneLine(copy.outerHTML);
}

function withoutSlots(own: string): string {
  return own.replace(/<!--lx-slot:[^>]*-->/g, '').replace(/>\s+</g, '><');
}

function idBefore(el: Element): string | null {
  for (let before = el.previousElementSibling; before; before = before.previousElementSibling) {
    const id = elementIdOf(before);
    if (id !== null) return id;
  }
  return null;
}
