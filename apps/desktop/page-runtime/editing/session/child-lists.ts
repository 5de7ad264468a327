/**
 * How a list of child nodes changed, told from the browser's records of it. Only the stretch that they touch is looked
 * at: the list may be a book of ten thousand paragraphs.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

export interface ListChange {
  /** From the last to the first, so that an index is still right when the ones behind it are gone. */
  went: PlacedElement[];
  came: PlacedElement[];
  /** Elements in whose place another one with the same id stands: a paragraph that became a heading. */
  exchanged: [old: Element, now: Element][];
  /** How many elements are still there. */
  stayed: number;
}

export interface PlacedElement {
  /** Among the authored children. */
  index: number;
  element: Element;
}

/** A stretch of a child list as it is and as it was, and the nodes right beside it. */
export interface Stretch {
  before: ChildNode[];
  now: ChildNode[];
  beside: (ChildNode | null)[];
}

/** The stretch that holds every change. Whatever the records name is in it, so it can be taken back by itself. */
export function changedStretch(parent: Node, records: readonly MutationRecord[]): Stretch {
  const named = new Set<Node>();
  for (const { addedNodes, previousSibling, nextSibling } of records) {
    for (const node of [...addedNodes, previousSibling, nextSibling]) {
      if (node?.parentNode === parent) named.add(node);
    }
  }
  const now = named.size > MANY ? [...parent.childNodes] : spanOf(named);
  const beside = [now[0]?.previousSibling ?? null, now.at(-1)?.nextSibling ?? null] as (ChildNode | null)[];
  return { before: takenBack(now, records), now, beside };
}

/**
 * The list before the records, of which the last is taken back first. What the runtime draws can come and go without a record: no
 * other node is taken for it.
 */
export function takenBack(now: readonly ChildNode[], records: readonly MutationRecord[]): ChildNode[] {
  let children = [...now];
  for (let i = records.length - 1; i >= 0; i--) {
    const { addedNodes, removedNodes, previousSibling, nextSibling } = records[i]!;
    const removed = [...removedNodes] as ChildNode[];
    const behind = previousSibling ? children.indexOf(previousSibling as ChildNode) + 1 : 0;
    const isThere = (node: Node, at: number) => children[behind + at] === node;
    if ((behind || !previousSibling) && [...addedNodes].every(isThere)) {
      children.splice(behind, addedNodes.length, ...removed);
      continue;
    }
    const added = new Set<Node>(addedNodes);
    children = children.filter((node) => !added.has(node));
    const after = previousSibling ? children.indexOf(previousSibling as ChildNode) + 1 : 0;
    const before = after ? -1 : children.indexOf(nextSibling as ChildNode);
    children.splice(Math.max(after, before), 0, ...removed);
  }
  return children;
}

/** Between the same head and the same tail, elements that are still in order need not move. */
export function compareStretch(parent: Element, stretch: Stretch): ListChange {
  const before = authored(stretch.before);
  const now = authored(stretch.now);
  let head = 0;
  while (head < before.length && before[head] === now[head]) head++;
  let tail = 0;
  const most = Math.min(before.length, now.length) - head;
  while (tail < most && before[before.length - 1 - tail] === now[now.length - 1 - tail]) tail++;

  const change: ListChange = { went: [], came: [], exchanged: [], stayed: 0 };
  const places = new Map<Element | string, number>();
  for (let place = head; place < now.length - tail; place++) {
    places.set(now[place]!, place);
    const id = elementIdOf(now[place]!);
    if (id) places.set(id, place);
  }
  const first = before.length === head + tail && now.length === head + tail ? 0 : authoredBefore(stretch);
  const kept = new Set<Element>();
  let last = -1;
  for (let place = head; place < before.length - tail; place++) {
    const element = before[place]!;
    const at = places.get(element) ?? places.get(elementIdOf(element) ?? '') ?? -1;
    if (at <= last) {
      change.went.unshift({ index: first + place, element });
      continue;
    }
    last = at;
    kept.add(now[at]!);
    if (now[at] !== element) change.exchanged.push([element, now[at]!]);
  }
  for (let place = head; place < now.length - tail; place++) {
    if (!kept.has(now[place]!)) change.came.push({ index: first + place, element: now[place]! });
  }
  change.stayed = parent.childElementCount - change.came.length;
  return change;
}

/** With more nodes than this, the whole list is as good. */
const MANY = 40;

/** The siblings from the first to the last of these. They stand close together, so the search spreads from one. */
function spanOf(named: ReadonlySet<Node>): ChildNode[] {
  const [start] = named as ReadonlySet<ChildNode>;
  if (!start) return [];
  const left: ChildNode[] = [];
  const right = [start];
  let missing = named.size - 1;
  while (missing) {
    const before = (left.at(-1) ?? start).previousSibling;
    const after = right.at(-1)!.nextSibling;
    if (before) left.push(before);
    if (after) right.push(after);
    for (const node of [before, after]) if (node && named.has(node)) missing--;
  }
  return [...left.reverse(), ...right];
}

function authored(nodes: readonly ChildNode[]): Element[] {
  return nodes.filter(
    (node): node is Element & ChildNode => node instanceof Element && !node.hasAttribute(OVERLAY_ATTR),
  );
}

function authoredBefore({ beside: [node] }: Stretch): number {
  let count = 0;
  let el = node instanceof Element ? node : (node as CharacterData | null)?.previousElementSibling;
  for (; el; el = el.previousElementSibling) if (!el.hasAttribute(OVERLAY_ATTR)) count++;
  return count;
}
