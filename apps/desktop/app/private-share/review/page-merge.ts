// What another person has done to a page since it was sent, as changes that can be taken one by one into the page as it is
// here now. Whatever nobody touches stays as it is written.

import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { elementIdOf, idsIn, removeElementIds } from '#shared/page/dom/id-marks.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { construct, type SourceDocument } from '../../page-copy/source-document.ts';
import { beforeChange } from '../../page-copy/source-text.ts';
import { pageText } from '../../page-copy/write-page.ts';
import { type IndexedElement, index } from './element-index.ts';

export interface PageChange {
  id: string;
  kind: 'edited' | 'added' | 'removed' | 'moved' | 'head';
  /** The words, without markup. */
  before: string;
  after: string;
  /** The same place was changed here, too. */
  isConflict: boolean;
}

export interface PageMerge {
  changes: PageChange[];
  /** The page here with the chosen changes. */
  build(chosen: ReadonlySet<string>): string;
}

export function mergePage(base: string, mine: string, theirs: string): PageMerge {
  const [old, own, next] = [base, mine, theirs].map((html) => blocksOf(html)) as [Blocks, Blocks, Blocks];
  const changes = [
    ...headChange(old, own, next),
    ...editedIn(old, own, next),
    ...addedIn(old, own, next),
    ...movedIn(old, own, next),
    ...removedIn(old, own, next),
  ];
  return {
    changes,
    build: (chosen) =>
      built(
        mine,
        own,
        next,
        changes.filter(({ id }) => chosen.has(id)),
      ),
  };
}

interface Blocks {
  doc: Document;
  index: Map<string, IndexedElement>;
}

/** Words in bold or a link belong to their paragraph: only blocks are compared. Where a page names none, places do. */
function blocksOf(html: string): Blocks {
  const doc = parsePage(html);
  if (!idsIn(doc).size) ensureElementIds(doc);
  for (const el of doc.body.querySelectorAll(`${PHRASES},${UNWRITTEN}`)) removeElementIds(el);
  removeElementIds(doc.body);
  doc.body.setAttribute(ELEMENT_ID_ATTR, BODY);
  return { doc, index: index(doc) };
}

/** A page may leave out the tags of the body and of what stands around rows: then their ids aren't in its file. */
const BODY = 'body';
const UNWRITTEN = 'tbody,colgroup';

const PHRASES =
  'a,abbr,b,bdi,bdo,br,cite,code,del,em,font,i,ins,kbd,mark,q,s,small,span,strong,sub,sup,time,u,var,wbr';

function headChange(old: Blocks, own: Blocks, next: Blocks): PageChange[] {
  const [before, here, after] = [old, own, next].map(({ doc }) => oneLine(doc.head.innerHTML));
  if (after === before || after === here) return [];
  return [
    { id: 'head', kind: 'head', before: own.doc.title, after: next.doc.title, isConflict: here !== before },
  ];
}

/** Also what both have added under one id, as it comes from the place: one of the two can stand there. */
function editedIn(old: Blocks, own: Blocks, next: Blocks): PageChange[] {
  return [...next.index.values()].flatMap((block): PageChange[] => {
    const before = old.index.get(block.id);
    const here = own.index.get(block.id);
    if (!here || block.own === before?.own || block.own === here.own) return [];
    return [
      {
        id: `edited:${block.id}`,
        kind: 'edited',
        before: ownWordsOf(here),
        after: ownWordsOf(block),
        isConflict: here.own !== before?.own,
      },
    ];
  });
}

/** Also what was changed there and has gone here. */
function addedIn(old: Blocks, own: Blocks, next: Blocks): PageChange[] {
  const isNew = ({ id, own: markup }: IndexedElement) =>
    !own.index.has(id) && old.index.get(id)?.own !== markup;
  return [...next.index.values()].flatMap((block): PageChange[] => {
    const parent = block.parent === null ? undefined : next.index.get(block.parent);
    if (!isNew(block) || (parent && isNew(parent))) return [];
    const after = wordsOf(block.el);
    return [{ id: `added:${block.id}`, kind: 'added', before: '', after, isConflict: old.index.has(block.id) }];
  });
}

function removedIn(old: Blocks, own: Blocks, next: Blocks): PageChange[] {
  const isGone = (id: string) => old.index.has(id) && own.index.has(id) && !next.index.has(id);
  return [...own.index.values()].flatMap((block): PageChange[] => {
    if (!isGone(block.id) || (block.parent !== null && isGone(block.parent))) return [];
    const before = wordsOf(block.el);
    const isConflict = before !== wordsOf(old.index.get(block.id)!.el);
    return [{ id: `removed:${block.id}`, kind: 'removed', before, after: '', isConflict }];
  });
}

/** Of blocks that changed places, as few as explain it. */
function movedIn(old: Blocks, own: Blocks, next: Blocks): PageChange[] {
  const places = new Map([...old.index.keys()].map((id, place) => [id, place]));
  const common = [...next.index.values()].filter(({ id }) => old.index.has(id) && own.index.has(id));
  const stayed = new Set<string>();
  for (const group of Map.groupBy(common, ({ parent }) => parent).values()) {
    const here = group.filter(({ id, parent }) => old.index.get(id)?.parent === parent);
    for (const { id } of risingRun(here, ({ id }) => places.get(id)!)) stayed.add(id);
  }
  const moving = new Set<string | null>();
  return common.flatMap((block): PageChange[] => {
    const [before, here] = [old.index.get(block.id)!, own.index.get(block.id)!];
    // What follows a block that moves goes with it, also where it followed it before.
    const isThere = here.parent === block.parent && here.prev === block.prev && !moving.has(block.prev);
    if (stayed.has(block.id) || isThere) return [];
    moving.add(block.id);
    const words = wordsOf(block.el);
    const isConflict = here.parent !== before.parent;
    return [{ id: `moved:${block.id}`, kind: 'moved', before: words, after: words, isConflict }];
  });
}

/** The longest run of items whose places only rise. */
function risingRun<T>(items: readonly T[], placeOf: (item: T) => number): T[] {
  const ends: number[] = [];
  const before: number[] = [];
  for (const [at, item] of items.entries()) {
    const length = firstWhere(ends, (end) => placeOf(items[end]!) >= placeOf(item));
    before[at] = length ? ends[length - 1]! : -1;
    ends[length] = at;
  }
  const run: T[] = [];
  for (let at = ends.at(-1) ?? -1; at >= 0; at = before[at]!) run.unshift(items[at]!);
  return run;
}

/** Without those of the blocks inside it. */
function ownWordsOf({ el }: IndexedElement): string {
  const copy = el.cloneNode(true) as Element;
  for (const inner of copy.querySelectorAll(ELEMENT_ID_ATTRS.map((name) => `[${name}]`).join(',')))
    inner.replaceWith(' ');
  return wordsOf(copy);
}

/** On one line, with a blank where a cell, a line or a block ends. */
function wordsOf(el: Element): string {
  const copy = el.cloneNode(true) as Element;
  for (const end of copy.querySelectorAll(`br, :not(${PHRASES}, math, math *)`)) end.after(' ');
  return oneLine(copy.textContent);
}

function built(mine: string, own: Blocks, next: Blocks, chosen: readonly PageChange[]): string {
  const page: SourceDocument = construct(mine || '<!doctype html>');
  const { doc } = page;
  beforeChange(doc);
  const known = new Set([...own.index.keys(), ...next.index.keys()]);
  const there = new Map<string, Element>([[BODY, doc.body]]);
  const note = (elements: Iterable<Element>): void => {
    for (const el of elements) {
      const id = elementIdOf(el);
      if (id !== null && known.has(id) && !there.has(id)) there.set(id, el);
    }
  };
  note(doc.body.querySelectorAll('*'));
  const take = (kind: PageChange['kind'], work: (id: string, theirs: IndexedElement | undefined) => void) => {
    for (const change of chosen) {
      const id = change.id.slice(kind.length + 1);
      if (change.kind === kind) work(id, next.index.get(id));
    }
  };
  take('head', () =>
    doc.head.replaceChildren(...[...next.doc.head.childNodes].map((node) => doc.importNode(node, true))),
  );
  take('edited', (id, theirs) => {
    const here = there.get(id);
    if (here && theirs) becomeEdited(here, doc.importNode(theirs.el, true), known);
  });
  const isChosen = new Set(chosen.map(({ id }) => id));
  // In the order over there: what a block stands behind or inside has its own place by then.
  for (const theirs of next.index.values()) {
    if (isChosen.has(`added:${theirs.id}`) && !there.has(theirs.id)) {
      const copy = doc.importNode(theirs.el, true);
      for (const inner of copy.querySelectorAll('*')) if (there.has(elementIdOf(inner) ?? '')) inner.remove();
      place(copy, theirs, there, doc);
      note([copy, ...copy.querySelectorAll('*')]);
    } else if (isChosen.has(`moved:${theirs.id}`)) {
      const here = there.get(theirs.id);
      if (here && !here.contains(there.get(theirs.parent ?? '') ?? null)) place(here, theirs, there, doc);
    }
  }
  take('removed', (id) => {
    const here = there.get(id);
    if (!here) return;
    // What has moved out of it over there stays.
    const kept = [...here.querySelectorAll('*')].filter((el) => next.index.has(elementIdOf(el) ?? ''));
    const outermost = kept.filter((el) => !kept.some((other) => other !== el && other.contains(el)));
    here.replaceWith(...outermost);
  });
  return pageText(page);
}

/** Behind the block that it follows over there, else first in the one that holds it. */
function place(
  el: Element,
  { prev, parent }: IndexedElement,
  there: Map<string, Element>,
  doc: Document,
): void {
  const holder = there.get(parent ?? '') ?? doc.body;
  const before = there.get(prev ?? '');
  if (before?.parentElement && !el.contains(before) && holder.contains(before)) before.after(el);
  else ((el.localName === 'tr' && holder.querySelector(':scope > tbody')) || holder).prepend(el);
}

/** Takes over what the block itself says; the blocks inside it stay those that are here. */
function becomeEdited(here: Element, theirs: Element, known: ReadonlySet<string>): void {
  const inside = blocksInside(here, known);
  const left = new Set(inside.values());
  for (const [id, slot] of blocksInside(theirs, known)) {
    const own = inside.get(id);
    if (own) slot.replaceWith(own);
    else slot.remove();
    if (own) left.delete(own);
  }
  const isId = (name: string) => (ELEMENT_ID_ATTRS as readonly string[]).includes(name);
  for (const name of here.getAttributeNames())
    if (!isId(name) && !theirs.hasAttribute(name)) here.removeAttribute(name);
  for (const { name, value } of theirs.attributes) if (!isId(name)) here.setAttribute(name, value);
  const order = [...inside.values()];
  here.replaceChildren(...theirs.childNodes);
  for (const el of left) {
    const before = order[order.indexOf(el) - 1];
    if (before?.parentElement && here.contains(before)) before.after(el);
    else here.prepend(el);
  }
}

/** The nearest blocks inside a block, by their ids. */
function blocksInside(el: Element, known: ReadonlySet<string>): Map<string, Element> {
  const found = new Map<string, Element>();
  const visit = (parent: Element): void => {
    for (const child of parent.children) {
      const id = elementIdOf(child);
      if (id === null || !known.has(id)) visit(child);
      else if (!found.has(id)) found.set(id, child);
    }
  };
  visit(el);
  return found;
}
