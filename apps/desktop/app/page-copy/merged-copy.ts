// The copy of a page that somebody has changed beside the editor: it is read from their text, and becomes like the page in which the changes of
// both stand. So the file keeps the author's spelling wherever nobody has written, as after any edit.

import { becomeLike } from '#shared/page/dom/become-like.ts';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { changedPieces } from '#shared/text/text-pieces.ts';
import { construct, type SourceDocument } from './source-document.ts';
import { beforeChange } from './source-text.ts';

/** `merged` is the page as browsers write it, with the ids by which its frame knows the elements. */
export function mergedCopy(theirs: string, merged: string): SourceDocument {
  const next = parsePage(merged);
  // What the other program has changed has none yet.
  ensureElementIds(next);
  const copy = construct(theirs, (doc) => takeIds(doc.documentElement, next.documentElement));
  beforeChange(copy.doc);
  becomeLike(copy.doc.documentElement, next.documentElement);
  return copy;
}

/** Elements that the text names nowhere are called what the other page calls them. Answers how many. */
function takeIds(to: Element, from: Element): number {
  const id = elementIdOf(to) ? null : elementIdOf(from);
  if (id) to.setAttribute(ELEMENT_ID_ATTR, id);
  let taken = id ? 1 : 0;
  for (const [child, other] of pairs(childrenOf(to), childrenOf(from))) taken += takeIds(child, other);
  return taken;
}

/** The same elements of both, and between these one of a kind after the other. */
function pairs(some: readonly Element[], others: readonly Element[]): [Element, Element][] {
  // Pages often hold all that they say in one element, within another one: it needn't be read for each of them.
  if (some.length === 1 && others.length === 1)
    return some[0]!.localName === others[0]!.localName ? [[some[0]!, others[0]!]] : [];
  const found: [Element, Element][] = [];
  let [at, otherAt] = [0, 0];
  const pairUntil = (end: number) => {
    while (at < end) found.push([some[at++]!, others[otherAt++]!]);
  };
  for (const { from, to, newFrom, newTo } of changedPieces(some.map(saying), others.map(saying))) {
    pairUntil(from);
    const left = others.slice(newFrom, newTo);
    for (const el of some.slice(from, to)) {
      const place = left.findIndex((other) => other.localName === el.localName);
      if (place >= 0) found.push([el, left.splice(0, place + 1).at(-1)!]);
    }
    [at, otherAt] = [to, newTo];
  }
  pairUntil(some.length);
  return found;
}

/** Takes half the time of reading `children`, and there may be ten thousand parents. */
function childrenOf(parent: Element): Element[] {
  const children: Element[] = [];
  for (let child = parent.firstElementChild; child; child = child.nextElementSibling) children.push(child);
  return children;
}

function saying(el: Element): string {
  return `${el.localName} ${el.getAttribute('src') ?? ''} ${el.textContent}`;
}
