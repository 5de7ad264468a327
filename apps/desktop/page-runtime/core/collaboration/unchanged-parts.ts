/**
 * A page's own scripts draw in it: a list that they fill, a clock, a mark behind each heading. None of that is in the
 * versions that the shell sends. So where a newer version says what the one before it said, the live page is left as it
 * is, and elsewhere the elements that only a script can have put there stay.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { isChromeAttrName } from '#shared/page/editor-marks.ts';
import { UNIDENTIFIED_ELEMENTS } from '#shared/page/element-id.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { undoManager } from '../history/undo-history.ts';
import { standInFor } from '../operations/left-alone.ts';

/**
 * Marks in `incoming`, which was read from `html`, what is to be left alone. `toBefore` makes of its text the version
 * before it. The element that is being typed in is kept by itself.
 */
export function leaveUnchangedParts(
  incoming: Document,
  html: string,
  toBefore: TextSplice,
  editing: Element | null,
): void {
  const { index, deleteCount, insert } = toBefore;
  const before = html.slice(0, index) + insert + html.slice(index + deleteCount);
  readParsedHtml(before, (was) => leaveIn(document.body, was.body, incoming.body, editing));
}

function leaveIn(live: Element, was: Element, next: Element, editing: Element | null): void {
  keepAttributes(live, was, next);
  const shown = authoredChildren(live);
  const before = childrenByKey(was);
  const after = childrenByKey(next);
  let place: Element | null = null;
  for (const el of shown) {
    const key = keysOf(el).find((key) => after.has(key));
    if (key) {
      const now = after.get(key)!;
      place = now;
      const then = before.get(key);
      if (!then || el === editing) continue;
      if (el.contains(editing) || !then.isEqualNode(now)) {
        if (el.localName === now.localName) leaveIn(el, then, now, editing);
      } else {
        place = standInFor(el, next.ownerDocument);
        now.replaceWith(place);
      }
    } else if (!keysOf(el).some((key) => before.has(key)) && isDrawn(el, next) && !el.contains(editing)) {
      const drawn = standInFor(el, next.ownerDocument);
      if (place) place.after(drawn);
      else next.prepend(drawn);
      place = drawn;
    }
  }
}

/** What a script has made of attributes that did not change now. */
function keepAttributes(live: Element, was: Element, next: Element): void {
  for (const name of new Set([...live.getAttributeNames(), ...next.getAttributeNames()])) {
    if (isChromeAttrName(name) || was.getAttribute(name) !== next.getAttribute(name)) continue;
    const value = live.getAttribute(name);
    if (value === null) next.removeAttribute(name);
    else next.setAttribute(name, value);
  }
}

function childrenByKey(parent: Element): Map<string, Element> {
  return new Map([...parent.children].flatMap((child) => keysOf(child).map((key) => [key, child] as const)));
}

function keysOf(el: Element): string[] {
  const id = elementIdOf(el);
  return [...(id ? [id] : []), ...(el.id ? [`#${el.id}`] : [])];
}

/** Neither the file nor this person has put it there. */
function isDrawn(el: Element, next: Element): boolean {
  if (UNIDENTIFIED_ELEMENTS.has(el.localName)) return false;
  const id = elementIdOf(el);
  if (id) return !undoManager.undoStack.some((entry) => JSON.stringify(entry).includes(id));
  // An empty element of the file may have no id.
  return ![...next.children].some((child) => child.localName === el.localName && !elementIdOf(child));
}
