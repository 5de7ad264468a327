/**
 * The shell names an element by the selector that it was told, which says where it stands. When a command comes back, somebody
 * may have written above the element: the selector would lead to its neighbour then, and that would be deleted.
 */
import { getElementId } from './element-ids.ts';
import { buildCssSelector } from './element-selectors.ts';
import { liveElementsByIds } from './live-elements.ts';

/** The selector for a message to the shell. */
export function tellSelector(el: Element): string {
  const selector = buildCssSelector(el);
  told.delete(selector);
  told.set(selector, { el: new WeakRef(el), id: getElementId(el) });
  if (told.size > MOST_TOLD) told.delete(told.keys().next().value!);
  return selector;
}

/**
 * The element that was told by this selector last, wherever it stands now; for any other selector what it finds. Null when the
 * element has gone: its neighbour isn't meant. Throws for a selector that does not parse.
 */
export function toldElement(selector: string): Element | null {
  const known = told.get(selector);
  const el = known?.el.deref();
  if (el?.isConnected) return el;
  // It may have got its id since.
  const id = (el && getElementId(el)) ?? known?.id;
  return id ? (liveElementsByIds([id])[0] ?? null) : document.querySelector(selector);
}

const MOST_TOLD = 50;

/** The last told comes last. */
const told = new Map<string, { el: WeakRef<Element>; id: string | null }>();
