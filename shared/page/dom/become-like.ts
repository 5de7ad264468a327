// Makes a part of a page copy say what new markup says, and changes nothing else: what is the same on both sides stays
// the same nodes, with the author's own spelling. A report of a whole tab in which one word was typed changes one word.
import { elementIdOf } from './id-marks.ts';

/** Changes `old` until it equals `next`, or puts `next` in its place. Answers the element that stands there now. */
export function becomeLike(old: Element, next: Element): Element {
  if (old.isEqualNode(next)) return old;
  // What stands in a template is a page of its own, which nobody watches.
  if (old.nodeName !== next.nodeName || old instanceof HTMLTemplateElement) {
    old.replaceWith(next);
    return next;
  }
  for (const name of old.getAttributeNames()) if (!next.hasAttribute(name)) old.removeAttribute(name);
  for (const attribute of [...next.attributes]) {
    if (old.getAttribute(attribute.name) === attribute.value) continue;
    next.removeAttributeNode(attribute);
    old.setAttributeNode(attribute);
  }
  holdLike(old, next);
  return old;
}

/** Makes `old` hold what `next` holds. The nodes of `next` are used up. */
export function holdLike(old: Element, next: Element): void {
  const was = [...old.childNodes];
  const will = [...next.childNodes];
  let from = 0;
  while (from < was.length && from < will.length && was[from]!.isEqualNode(will[from]!)) from++;
  let [wasEnd, willEnd] = [was.length, will.length];
  while (wasEnd > from && willEnd > from && was[wasEnd - 1]!.isEqualNode(will[willEnd - 1]!)) {
    wasEnd--;
    willEnd--;
  }
  if (from === wasEnd && from === willEnd) return;
  const after = was[wasEnd] ?? null;
  const now = taken(was.slice(from, wasEnd), will.slice(from, willEnd), takenOutOf(old.ownerDocument));
  let place = from ? was[from - 1]!.nextSibling : old.firstChild;
  for (const node of now) {
    if (node === place) place = place.nextSibling;
    else old.insertBefore(node, place ?? after);
  }
}

/**
 * The nodes that are to stand there: old ones that became like a new one where they can be paired, by their id or,
 * without one, by their order among their kind. Old ones without a partner are taken out.
 */
function taken(was: ChildNode[], will: ChildNode[], out: TakenOut): ChildNode[] {
  // There may be thousands of line breaks between the rows of a table: none is taken off the front of a list.
  const partners = Map.groupBy(was, keyOf);
  const found = new Map<string, number>();
  const pairs = will.map((node) => {
    const key = keyOf(node);
    const at = found.get(key) ?? 0;
    found.set(key, at + 1);
    return { node, old: partners.get(key)?.[at] };
  });
  for (const [key, alike] of partners) for (const node of alike.slice(found.get(key))) takeOut(node, out);
  const now = pairs.map(({ node, old }) => old && paired(old, node));
  // What has moved up from inside one of the others has been taken out there by now.
  return now.map((node, i) => node ?? comeBack(pairs[i]!.node, out) ?? pairs[i]!.node);
}

function paired(old: ChildNode, next: ChildNode): ChildNode {
  if (old instanceof Element) return becomeLike(old, next as Element);
  if (old.nodeValue !== next.nodeValue) old.nodeValue = next.nodeValue;
  return old;
}

/** By their ids. One that is put back just as it was is the same element again, with its author's spelling. */
type TakenOut = Map<string, WeakRef<Element>[]>;

const takenOut = new WeakMap<Document, TakenOut>();

function takenOutOf(doc: Document): TakenOut {
  let out = takenOut.get(doc);
  if (!out) takenOut.set(doc, (out = new Map()));
  return out;
}

function takeOut(node: ChildNode, out: TakenOut): void {
  const id = node instanceof Element && elementIdOf(node);
  node.remove();
  if (!id) return;
  const known = out.get(id)?.filter((ref) => ref.deref() && ref.deref() !== node) ?? [];
  out.set(id, [...known, new WeakRef(node as Element)]);
}

function comeBack(node: ChildNode, out: TakenOut): Element | undefined {
  const id = node instanceof Element && elementIdOf(node);
  const known = (id && out.get(id)) || [];
  return known.map((ref) => ref.deref()).find((old) => old && !old.parentNode && old.isEqualNode(node));
}

function keyOf(node: ChildNode): string {
  return node instanceof Element ? `${node.nodeName} ${elementIdOf(node) ?? ''}` : node.nodeName;
}
