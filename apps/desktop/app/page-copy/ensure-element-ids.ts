// Gives every element of a page copy its id. The frame marks the live page on its own with the same position ids, so
// that both can speak of an element that neither has been told about.
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf, idsIn, stripIdsInside } from '#shared/page/dom/id-marks.ts';
import { deterministicIdsFor } from '#shared/page/dom/id-paths.ts';
import { ELEMENT_ID_ATTR, UNIDENTIFIED_ELEMENTS } from '#shared/page/element-id.ts';
import { isBigSheetTable } from '#shared/sheets/dom/big-sheet-table.ts';

/**
 * Elements keep the id they have; of several with one id the first keeps it. Big sheet tables hold none inside.
 * A second run adds nothing.
 */
export function ensureElementIds(doc: Document): { addedCount: number } {
  if (!doc.body) return { addedCount: 0 };
  for (const table of doc.querySelectorAll('table')) if (isBigSheetTable(table)) stripIdsInside(table);
  const used = idsIn(doc);
  const claimed = new Set<string>();
  const idFor = deterministicIdsFor(doc);
  let addedCount = 0;

  function visit(el: Element): void {
    const own = elementIdOf(el);
    if (own && !claimed.has(own)) {
      claimed.add(own);
    } else {
      const id = freeId(el);
      el.setAttribute(ELEMENT_ID_ATTR, id);
      used.add(id);
      claimed.add(id);
      addedCount++;
    }
    if (!el.firstElementChild || isBigSheetTable(el)) return;
    for (const child of authoredChildren(el)) if (!UNIDENTIFIED_ELEMENTS.has(child.localName)) visit(child);
  }

  function freeId(el: Element): string {
    for (let salt = 0; ; salt++) {
      const id = idFor(el, salt);
      if (!used.has(id)) return id;
    }
  }

  visit(doc.body);
  return { addedCount };
}
