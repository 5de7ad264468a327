/**
 * Where exactly a removed child stood. Its index counts elements only; words can stand on either side of it, and the
 * index alone would put a picture that began its paragraph at the end. Where others have put something in meanwhile, or
 * taken something out, the child goes back beside its old neighbours, whatever their number is now.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { ElementDeleteEntry, ElementInsertEntry } from '#shared/page/edit-operation.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';

type ChildEntry = ElementDeleteEntry | ElementInsertEntry;

/** Editing code records a deletion when the child has gone already; the browser remembers between what it stood. */
export function watchRemovals(): void {
  removals?.disconnect();
  removals = new MutationObserver(remember);
  removals.observe(document, { childList: true, subtree: true });
}

/** Remembers the place of the child that an entry removes. The child may still be there or have gone already. */
export function noteRemovedPlace(entry: ChildEntry, parent: Element): void {
  const children = authoredChildren(parent);
  const markup = entry.type === 'elementDelete' ? entry.deletedOuterHTML : entry.insertedOuterHTML;
  const at = children[entry.childIndex];
  const child = at && isMarkupOf(at, markup) ? at : null;
  const before = child ? child.previousSibling : siblingBefore(parent, markup);
  neighbours.set(entry, neighboursOf(children, entry.childIndex, child, before));
  if (before === undefined) return;
  const texts = textsBetween(
    parent,
    children[entry.childIndex - 1],
    children[entry.childIndex + (child ? 1 : 0)],
  );
  places.set(entry, {
    before: lengthOf(texts.filter((text) => before && (text === before || precedes(text, before)))),
    all: lengthOf(texts),
  });
}

/** The same for all that a step has taken out of the parent, in this order. What has `arrived` there since wasn't beside them. */
export function noteRemovedTogether(
  entries: readonly ElementDeleteEntry[],
  parent: Element,
  arrived: ReadonlySet<Element>,
): void {
  const all = authoredChildren(parent).flatMap((el) => (arrived.has(el) ? [] : { id: elementIdOf(el) ?? '' }));
  const removed = entries.toReversed().map((entry) => {
    const child = { id: idOfMarkup(entry.deletedOuterHTML) ?? '' };
    all.splice(entry.childIndex, 0, child);
    return { entry, child };
  });
  const ids = all.map(({ id }) => id);
  for (const { entry, child } of removed) {
    const at = all.indexOf(child);
    const before = ids.slice(Math.max(0, at - KNOWN_BESIDE), at).reverse();
    neighbours.set(entry, { before, after: ids.slice(at + 1, at + 1 + KNOWN_BESIDE) });
  }
}

/**
 * Puts a child at the entry's index, and between the words between which it stood. Where others have written since, the
 * entry gets the index that its place has now.
 */
export function putChildAt(entry: ChildEntry, parent: Element, child: Element, othersWrote: boolean): void {
  const children = authoredChildren(parent);
  if (othersWrote) entry.childIndex = indexNow(entry, children);
  const previous = children[entry.childIndex - 1];
  const next = children[entry.childIndex];
  const texts = textsBetween(parent, previous, next);
  const place = places.get(entry);
  if (place && texts.length && lengthOf(texts) === place.all) putBetweenWords(texts, place.before, child);
  else if (next) next.before(child);
  else if (previous) previous.after(child);
  else parent.append(child);
}

interface Neighbours {
  /** The ids of those before the child, nearest first. */
  before: string[];
  /** Those behind it. Some can have gone with it, and be back before it. */
  after: string[];
}

const neighbours = new WeakMap<ChildEntry, Neighbours>();
/** Somebody may have taken away the nearest ones. */
const KNOWN_BESIDE = 8;

/** `child` is null when it has gone already; `sibling` is what stood right before it. */
function neighboursOf(
  children: readonly Element[],
  index: number,
  child: Element | null,
  sibling: Node | null | undefined,
): Neighbours {
  const previous = child ? null : sibling instanceof Text ? sibling.previousElementSibling : sibling;
  const at = previous instanceof Element ? children.indexOf(previous) : -1;
  const end = at < 0 ? index : at + 1;
  const before = children.slice(Math.max(0, end - KNOWN_BESIDE), end).reverse();
  // Several have gone together: this one stood behind the one before it.
  if (previous instanceof Element && at < 0) before.unshift(previous);
  const next = children[child ? index + 1 : end];
  return { before: before.map((el) => elementIdOf(el) ?? ''), after: [(next && elementIdOf(next)) ?? ''] };
}

function indexNow(entry: ChildEntry, children: readonly Element[]): number {
  const known = neighbours.get(entry);
  if (!known) return entry.childIndex;
  // Thousands may come back beside thousands: each looks through these once.
  const beside = new Set([...known.before, ...known.after]);
  const places = new Map<string, number>();
  for (const [at, el] of children.entries()) {
    const id = elementIdOf(el);
    if (id && beside.has(id) && !places.has(id)) places.set(id, at);
  }
  const [nearest, ...further] = known.before.map((id) => places.get(id));
  if (nearest !== undefined) return nearest + 1;
  const next = known.after.find((id) => places.has(id));
  if (next !== undefined) return places.get(next)!;
  const left = further.find((at) => at !== undefined);
  return left === undefined ? entry.childIndex : left + 1;
}

/** How many characters stood between the child's neighbours, and how many of them before the child. */
const places = new WeakMap<ChildEntry, { before: number; all: number }>();

/** A deletion is recorded right after it; by then what was removed need not be kept in memory any longer. */
const REMEMBERED_MS = 1000;
let removals: MutationObserver | null = null;
let recent: MutationRecord[] = [];

function remember(records: readonly MutationRecord[]): void {
  const removed = records.filter(({ removedNodes }) => removedNodes.length);
  if (!removed.length) return;
  if (!recent.length) {
    setTimeout(() => {
      recent = [];
    }, REMEMBERED_MS);
  }
  recent.push(...removed);
}

/** What stood right before a child when it was removed; null when nothing did, undefined when nobody saw it go. */
function siblingBefore(parent: Element, markup: string): Node | null | undefined {
  remember(removals?.takeRecords() ?? []);
  const removal = recent.findLast(
    ({ target, removedNodes }) =>
      parent.contains(target) &&
      [...removedNodes].some((node) => node instanceof Element && isMarkupOf(node, markup)),
  );
  return removal?.previousSibling;
}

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

function precedes(text: Text, other: Node): boolean {
  return Boolean(text.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);
}

function lengthOf(texts: readonly Text[]): number {
  return texts.reduce((sum, text) => sum + text.length, 0);
}

function isMarkupOf(el: Element, markup: string): boolean {
  const id = elementIdOf(el);
  return id ? markup.slice(0, markup.indexOf('>')).includes(`"${id}"`) : markup === el.outerHTML;
}
