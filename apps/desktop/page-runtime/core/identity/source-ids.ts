/**
 * The ids of a page whose scripts have changed it while it loaded. Such a page is served with a number on each start tag
 * and an outline of its file: each element gets the id that its counterpart in the file has, wherever it stands now.
 */
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { elementIdOf, removeElementIds } from '#shared/page/dom/id-marks.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { OUTLINE_SELECTOR, outlineMarkup, SOURCE_MARK_ATTR } from '#shared/page/source-marks.ts';
import { noteScripts } from '../frame/drawing-scripts.ts';

let outline: string | null = null;

/** Takes the outline out of the page before its own scripts see it. */
export function takeOutline(): void {
  const holder = document.querySelector(OUTLINE_SELECTOR);
  if (!holder) return;
  outline = outlineMarkup(holder.textContent);
  holder.remove();
}

/** False for a page that came without an outline: its elements stand where the file has them. */
export function takeSourceIds(): boolean {
  if (outline === null) return false;
  const markup = outline;
  outline = null;
  readParsedHtml(markup, (source) => {
    noteScripts(source);
    ensureElementIds(source);
    giveSourceIds(source);
  });
  return true;
}

function giveSourceIds(source: Document): void {
  const shown = new Map<Element, Element>([[source.body, document.body]]);
  const marked = Map.groupBy(source.querySelectorAll(`[${SOURCE_MARK_ATTR}]`), markOf);
  for (const el of document.querySelectorAll(`[${SOURCE_MARK_ATTR}]`)) {
    const counterpart = marked.get(markOf(el))?.shift();
    if (counterpart) shown.set(counterpart, el);
    // A script has copied it.
    else removeElementIds(el);
    el.removeAttribute(SOURCE_MARK_ATTR);
  }
  // Elements such as a table's body have no tag in many files: the parser adds them in the same place.
  const taken = new Set(shown.values());
  for (const el of source.body.querySelectorAll(`:not([${SOURCE_MARK_ATTR}])`)) {
    const parent = shown.get(authoredParent(el)!);
    const added =
      parent && authoredChildren(parent).find((child) => child.localName === el.localName && !taken.has(child));
    if (!added) continue;
    shown.set(el, added);
    taken.add(added);
  }
  for (const [counterpart, el] of shown) {
    const id = elementIdOf(counterpart);
    if (id && elementIdOf(el) !== id) el.setAttribute(ELEMENT_ID_ATTR, id);
  }
}

function markOf(el: Element): string {
  return el.getAttribute(SOURCE_MARK_ATTR)!;
}
