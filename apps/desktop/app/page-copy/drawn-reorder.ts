// Takes a move of elements out of a live page into which scripts have drawn. The author's elements move, with the line
// breaks before them; whatever was drawn in them, or around them, stays out of the copy.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { inertDocument } from '#shared/page/dom/inert-markup.ts';
import { changedPieces } from '#shared/text/text-pieces.ts';

/** The author's element with that id, wherever it stands or stood last. */
type Known = (id: string) => Element | null | undefined;

/**
 * `el` of the copy as it is after the move that leads from `before` to `now`, the markup inside the live element. Null when
 * more has changed than places.
 */
export function authoredReorder(el: Element, before: string, now: string, known: Known): Element | null {
  const inert = inertDocument();
  const live = (inner: string) => {
    const shell = inert.importNode(el, false);
    shell.innerHTML = inner;
    return shell;
  };
  const copy = inert.importNode(el, true);
  return follow(copy, live(before), live(now), known) ? copy : null;
}

function follow(authored: Element, before: Element, now: Element, known: Known): boolean {
  if (before.isEqualNode(now)) return true;
  if (!before.cloneNode(false).isEqualNode(now.cloneNode(false))) return false;
  if (levelOf(authored) === levelOf(before)) return arrange(authored, before, now, known);
  if (ownWords(before) !== ownWords(now)) return false;
  const stays = unmoved(before, now);
  const taken = new Map<string, Element>();
  for (const child of [...authored.children]) {
    const id = elementIdOf(child);
    if (!id || stays.has(id) || !childWith(before, id)) continue;
    leadOf(child)?.remove();
    child.remove();
    taken.set(id, child);
  }
  for (const child of now.children) {
    const id = elementIdOf(child);
    if (!id) continue;
    if (stays.has(id)) {
      const own = childWith(authored, id);
      const was = childWith(before, id)!;
      if (own && !follow(own, was, child, known)) return false;
      if (own && leadOf(was)?.data !== leadOf(child)?.data) putLead(own, child);
      continue;
    }
    const node = taken.get(id) ?? authored.ownerDocument.importNode(known(id) ?? child, true);
    let previous = child.previousElementSibling;
    while (previous && !childWith(authored, elementIdOf(previous))) previous = previous.previousElementSibling;
    const anchor = previous && childWith(authored, elementIdOf(previous));
    if (anchor) anchor.after(node);
    else authored.prepend(node);
    putLead(node, child);
  }
  return true;
}

/** Where nothing was drawn between the children, they and the words around them stand as in the live page. */
function arrange(authored: Element, before: Element, now: Element, known: Known): boolean {
  const doc = authored.ownerDocument;
  const nodes: Node[] = [];
  for (const node of now.childNodes) {
    const id = node instanceof Element ? elementIdOf(node) : null;
    const own = childWith(authored, id);
    if (own && !follow(own, childWith(before, id)!, node as Element, known)) return false;
    nodes.push(own ?? doc.importNode((id && known(id)) || node, true));
  }
  authored.replaceChildren(...nodes);
  return true;
}

function levelOf(el: Element): string {
  const told = (node: Node) =>
    node instanceof Element ? `<${elementIdOf(node) ?? node.outerHTML}>` : node.nodeValue;
  return [...el.childNodes].map(told).join('');
}

/** The ids of the children that are in both, in the same order. */
function unmoved(before: Element, now: Element): Set<string> {
  const was = idsIn(before);
  const stays = new Set(was);
  for (const { from, to } of changedPieces(was, idsIn(now)))
    for (const id of was.slice(from, to)) stays.delete(id);
  return stays;
}

function idsIn(el: Element): string[] {
  return [...el.children].flatMap((child) => elementIdOf(child) ?? []);
}

function childWith(parent: Element, id: string | null): Element | undefined {
  return id ? [...parent.children].find((child) => elementIdOf(child) === id) : undefined;
}

function ownWords(el: Element): string {
  const words = [...el.childNodes].map((node) => (node instanceof Text ? node.data.trim() : ''));
  return words.filter(Boolean).join('\n');
}

function leadOf(child: Element): Text | null {
  const lead = child.previousSibling;
  return lead instanceof Text && !lead.data.trim() ? lead : null;
}

/** The line break and indentation that the live element has before it. */
function putLead(el: Element, live: Element): void {
  leadOf(el)?.remove();
  const lead = leadOf(live);
  if (lead) el.before(lead.data);
}
