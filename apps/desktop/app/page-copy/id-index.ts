// Finds the elements of a page copy by their ids without searching the page: a keystroke must not cost more on a long
// page than on a short one.
import { elementsHolding, heldIds } from '#shared/page/dom/id-marks.ts';
import { isElementIdAttr } from '#shared/page/editor-marks.ts';
import { IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { type CopyWatch, watchOf } from './copy-watch.ts';

/** The elements that hold each id, in document order, as they were when the index was made. */
export type IdIndex = ReadonlyMap<string, readonly Element[]>;

export function idIndex(doc: Document): IdIndex {
  const index = new Map<string, Element[]>();
  for (const el of doc.querySelectorAll(IDENTIFIED_SELECTOR)) list(index, el);
  return index;
}

/** The elements that hold the id now, in document order. */
export function holdersOf(doc: Document, id: string): readonly Element[] {
  if (!id) return [];
  const watch = watchOf(doc);
  if (!watch) return elementsHolding(doc, id);
  let ids = liveIds.get(doc);
  if (!ids) liveIds.set(doc, (ids = new LiveIds(doc, watch)));
  return ids.holders(id);
}

/** The one element that holds the id; null when there is none, or several. */
export function soleHolder(doc: Document, id: string): Element | null {
  const holders = holdersOf(doc, id);
  return holders.length === 1 ? holders[0]! : null;
}

const liveIds = new WeakMap<Document, LiveIds>();

/** An index that follows the copy. An element may be listed under an id that it has lost: that shows when it is asked for. */
class LiveIds {
  private readonly index: Map<string, Element[]>;
  private readonly doc: Document;
  private readonly watch: CopyWatch;

  constructor(doc: Document, watch: CopyWatch) {
    this.doc = doc;
    this.watch = watch;
    watch.follow((changes) => this.note(changes));
    this.index = idIndex(doc) as Map<string, Element[]>;
  }

  holders(id: string): readonly Element[] {
    this.watch.settle();
    const listed = this.index.get(id);
    if (!listed) return [];
    const holders = listed.filter(
      (el) => el.isConnected && el.ownerDocument === this.doc && heldIds(el).includes(id),
    );
    if (holders.length !== listed.length) this.index.set(id, holders);
    return holders.length > 1 ? holders.sort(inDocumentOrder) : holders;
  }

  private note(changes: MutationRecord[]): void {
    for (const { type, target, attributeName, removedNodes, addedNodes } of changes) {
      if (type === 'attributes') {
        if (isElementIdAttr(attributeName!)) list(this.index, target as Element);
        continue;
      }
      for (const node of removedNodes) for (const el of identifiedIn(node)) unlist(this.index, el);
      for (const node of addedNodes) for (const el of identifiedIn(node)) list(this.index, el);
    }
  }
}

function identifiedIn(node: Node): Element[] {
  if (!(node instanceof Element)) return [];
  const inside = node.firstElementChild ? node.querySelectorAll(IDENTIFIED_SELECTOR) : [];
  return node.matches(IDENTIFIED_SELECTOR) ? [node, ...inside] : [...inside];
}

function list(index: Map<string, Element[]>, el: Element): void {
  for (const id of heldIds(el)) {
    const holders = index.get(id);
    if (!holders) index.set(id, [el]);
    else if (!holders.includes(el)) holders.push(el);
  }
}

function unlist(index: Map<string, Element[]>, el: Element): void {
  for (const id of heldIds(el)) {
    const others = index.get(id)?.filter((holder) => holder !== el) ?? [];
    if (others.length) index.set(id, others);
    else index.delete(id);
  }
}

function inDocumentOrder(a: Element, b: Element): number {
  return a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
}
