/** Looks identified elements up on the open page. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import {
  ELEMENT_ID_ATTR,
  LEGACY_ID_ATTR_V1,
  LEGACY_ID_ATTR_V2,
  selectorForElementId,
} from '#shared/page/element-id.ts';

/** The elements with these ids, in the order of the ids, each once. What is not on the page is left out. */
export function liveElementsByIds(ids: readonly string[] | null | undefined): Element[] {
  const found: Element[] = [];
  for (const id of new Set(ids)) {
    const el = id ? document.querySelector(selectorForElementId(id)) : null;
    if (el) found.push(el);
  }
  return found;
}

/** How many authored elements have an id. Counting a large page takes a while, so the answer may be two seconds old. */
export function countIdentifiedElements(): number {
  const now = performance.now();
  if (now - countedAt < COUNT_HOLDS_MS) return count;
  try {
    count = document.querySelectorAll(COUNTED).length;
  } catch {
    // The last count stands.
  }
  countedAt = now;
  return count;
}

const COUNT_HOLDS_MS = 2000;
const COUNTED = [ELEMENT_ID_ATTR, LEGACY_ID_ATTR_V1, LEGACY_ID_ATTR_V2]
  .map((name) => `[${name}]:not([${OVERLAY_ATTR}])`)
  .join(',');

let count = 0;
let countedAt = Number.NEGATIVE_INFINITY;
