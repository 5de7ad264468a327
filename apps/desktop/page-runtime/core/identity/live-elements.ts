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

/**
 * How many authored elements have an id. Counting a large page takes a while: after the first time it is done when nobody
 * waits, and the answer may be that of the edit before.
 */
export function countIdentifiedElements(): number {
  if (count === null) recount();
  else if (!isCounting && performance.now() > holdsUntil) {
    isCounting = true;
    requestIdleCallback(recount);
  }
  return count ?? 0;
}

function recount(): void {
  const begun = performance.now();
  count = document.querySelectorAll(COUNTED).length;
  const took = performance.now() - begun;
  holdsUntil = begun + COUNT_HOLDS_MS + took * 1000;
  isCounting = false;
}

const COUNT_HOLDS_MS = 2000;
const COUNTED = [ELEMENT_ID_ATTR, LEGACY_ID_ATTR_V1, LEGACY_ID_ATTR_V2]
  .map((name) => `[${name}]:not([${OVERLAY_ATTR}])`)
  .join(',');

let count: number | null = null;
let holdsUntil = 0;
let isCounting = false;
