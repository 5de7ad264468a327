import { beginsRtl } from '../../text/begins-rtl.ts';

/** Whether the element's lines are read from the right: by its direction, or in most documents by its own words. */
export function readsRtl(element: Element, words = element.textContent ?? ''): boolean {
  const { unicodeBidi, direction } = getComputedStyle(element);
  return unicodeBidi === 'plaintext' ? beginsRtl(words) : direction === 'rtl';
}
