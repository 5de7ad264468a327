/**
 * Where exactly a removed child stood. Its index counts elements only; words can stand on both sides of it, and when
 * they have become one text meanwhile, the index alone would put the child before or after all of them.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { ElementDeleteEntry, ElementInsertEntry } from '#shared/page/edit-operation.ts';

type ChildEntry = ElementDeleteEntry | ElementInsertEntry;

/** Remembers the place of the child that an entry removes. The child may still be there or have gone already. */
export function noteRemovedPlace(entry: ChildEntry, parent: Element): void {
  const children = authoredChildren(parent);
  const at = children[entry.childIndex];
  const child = at && isMarkupOf(at, markupIn(entry)) ? at : null;
  const previous = children[entry.childIndex - 1];
  const next = children[entry.childIndex + (child ? 1 : 0)];
  const texts = textsBetween(parent, previous, next);
  if (child)
    places.set(entry, {
      before: lengthOf(texts.filter((text) => precedes(text, child))),
      all: lengthOf(texts),
    });
  // A removed element leaves the texts around it as two nodes, until somebody merges them.
  else if (texts.length === 2) places.set(entry, { before: texts[0]!.length, all: lengthOf(texts) });
}

/** Puts a child at the entry's index, and between the words between which it stood. */
export function putChildAt(entry: ChildEntry, parent: Element, child: Element): void {
  const children = authoredChildren(parent);
  const previous = children[entry.childIndex - 1];
  const next = children[entry.childIndex];
  const texts = textsBetween(parent, previous, next);
  const place = places.get(entry);
  if (place && texts.length && lengthOf(texts) === place.all) putBetweenWords(texts, place.before, child);
  else if (next) next.before(child);
  else if (previous) previous.after(child);
  else parent.append(child);
}

/** How many characters stood between the child's neighbours, and how many of them before the child. */
const places = new WeakMap<ChildEntry, { before: number; all: number }>();

function putBetweenWords(texts: readonly Text[], offset: number, child: Element): void {
  let left = offset;
  if (!left) texts[0]!.before(child);
  for (const text of texts) {
    if (left > 0 && left <= text.length) {
      if (left < text.length) text.splitText(left);
      text.after(child);
    }
    left -= text.length;
  }
}

function textsBetween(parent: Element, previous: Element | undefined, next: Element | undefined): Text[] {
  const home = (previous ?? next)?.parentElement ?? parent;
  const texts: Text[] = [];
  let node = previous ? previous.nextSibling : home.firstChild;
  for (; node && node !== next; node = node.nextSibling) if (node instanceof Text) texts.push(node);
  return texts;
}

function precedes(text: Text, child: Element): boolean {
  return Boolean(text.compareDocumentPosition(child) & Node.DOCUMENT_POSITION_FOLLOWING);
}

function lengthOf(texts: readonly Text[]): number {
  return texts.reduce((sum, text) => sum + text.length, 0);
}

function markupIn(entry: ChildEntry): string {
  return entry.type === 'elementDelete' ? entry.deletedOuterHTML : entry.insertedOuterHTML;
}

function isMarkupOf(el: Element, markup: string): boolean {
  const id = elementIdOf(el);
  return id ? markup.slice(0, markup.indexOf('>')).includes(`"${id}"`) : markup === el.outerHTML;
}
