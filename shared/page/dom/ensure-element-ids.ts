// Gives every element of a page its id. The frame and the shell's copy of a page both do it, each on its own, and arrive
// at the same ids, so that both can speak of an element that neither has been told about.
import { isBigSheetTable, isNamedInBigSheet, rowsWithoutNames } from '#shared/sheets/dom/big-sheet-table.ts';
import { FIT_WRAPPER_ATTR, OVERLAY_ATTR } from '../editor-marks.ts';
import { ELEMENT_ID_ATTR, UNIDENTIFIED_ELEMENTS } from '../element-id.ts';
import { elementIdOf, idsIn, stripIdsInside } from './id-marks.ts';
import { IdPlace } from './id-paths.ts';

export interface IdRules {
  /** Whether an element without an id gets one. */
  needsId?(el: Element): boolean;
  /** A new id, where the element's place must not decide it. */
  freshId?(): string;
}

/**
 * Elements keep the id they have; of several with one id the first keeps it. Of a big sheet only the rows have one.
 * A second run adds nothing.
 */
export function ensureElementIds(
  doc: Document,
  { needsId = () => true, freshId }: IdRules = {},
): { addedCount: number; strippedCount: number } {
  let addedCount = 0;
  let strippedCount = 0;
  if (!doc.body) return { addedCount, strippedCount };
  for (const table of doc.querySelectorAll('table'))
    if (isBigSheetTable(table))
      strippedCount += stripIdsInside(table, (el) => isNamedInBigSheet(el) && el.closest('table') === table);
  const used = idsIn(doc);
  const isMarked = used.size > 0;
  const claimed = new Set<string>();
  const hashes = new Set<number>();
  let unnamed: ReadonlySet<Element> = new Set();

  function visit(el: Element, place: IdPlace, isInBigSheet = false): void {
    const own = isMarked ? elementIdOf(el) : null;
    if (own && !claimed.has(own)) {
      claimed.add(own);
    } else if (own || needsId(el)) {
      el.setAttribute(ELEMENT_ID_ATTR, freshId?.() ?? freeId(place));
      addedCount++;
    }
    if (!el.firstElementChild || (el.localName === 'tr' && (isInBigSheet || unnamed.has(el)))) return;
    const isBig = isInBigSheet || isBigSheetTable(el);
    if (!isBig && el.localName === 'table') unnamed = unnamed.union(rowsWithoutNames(el));
    visitChildren(el, place, isBig);
  }

  /** The authored ones, without a list of them: there may be ten thousand parents. */
  function visitChildren(parent: Element, place: IdPlace, isBig: boolean): void {
    for (let child = parent.firstElementChild; child; child = child.nextElementSibling) {
      if (child.hasAttributes()) {
        if (child.hasAttribute(OVERLAY_ATTR)) continue;
        if (child.hasAttribute(FIT_WRAPPER_ATTR)) {
          visitChildren(child, place, isBig);
          continue;
        }
      }
      const inside = place.next(child);
      const hasId = isBig ? isNamedInBigSheet(child) : !UNIDENTIFIED_ELEMENTS.has(child.localName);
      if (hasId) visit(child, inside, isBig);
    }
  }

  /** An id that stands further down keeps its element. */
  function freeId(place: IdPlace): string {
    if (!isMarked) {
      // Two places have the same id only if these numbers are the same, and numbers are compared faster.
      const { size } = hashes;
      if (hashes.add(place.first).size > size) return place.id();
      for (const id of idsIn(doc)) used.add(id);
    }
    for (let salt = 0; ; salt++) {
      const id = place.id(salt);
      const { size } = used;
      if (used.add(id).size > size) return id;
    }
  }

  visit(doc.body, IdPlace.of(doc.body));
  return { addedCount, strippedCount };
}
