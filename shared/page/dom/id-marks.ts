// Reading element ids from a document and taking them off. Nothing here makes an id.
import { ELEMENT_ID_ATTRS, IDENTIFIED_SELECTOR, selectorForElementId } from '../element-id.ts';

/** The element's id from the current attribute, else from an older one. An empty value is no id. */
export function elementIdOf(el: Element): string | null {
  for (const name of ELEMENT_ID_ATTRS) {
    const id = el.getAttribute(name);
    if (id) return id;
  }
  return null;
}

/** Every id that the element holds, each once. An element that was marked twice can hold two. */
export function heldIds(el: Element): string[] {
  const ids: string[] = [];
  for (const name of ELEMENT_ID_ATTRS) {
    const id = el.getAttribute(name);
    if (id && !ids.includes(id)) ids.push(id);
  }
  return ids;
}

/** Every element id below a root. */
export function idsIn(root: ParentNode): Set<string> {
  const ids = new Set<string>();
  for (const name of ELEMENT_ID_ATTRS) {
    for (const el of root.querySelectorAll(`[${name}]`)) {
      const id = el.getAttribute(name);
      if (id) ids.add(id);
    }
  }
  return ids;
}

/** The elements that hold this id, in document order. */
export function elementsHolding(root: ParentNode, id: string): Element[] {
  return id ? [...root.querySelectorAll(selectorForElementId(id))] : [];
}

export function removeElementIds(el: Element): void {
  for (const name of ELEMENT_ID_ATTRS) el.removeAttribute(name);
}

/** Takes the ids off everything inside the table, not off the table. Answers how many elements had one. */
export function stripIdsInside(table: Element, keeps: (el: Element) => boolean = () => false): number {
  const marked = [...table.querySelectorAll(IDENTIFIED_SELECTOR)].filter((el) => !keeps(el));
  for (const el of marked) removeElementIds(el);
  return marked.length;
}
