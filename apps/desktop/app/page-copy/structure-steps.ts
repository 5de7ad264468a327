// Takes elements out of the page copy by their id and puts the same nodes back where they stood.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { holdersOf, soleHolder } from './id-index.ts';
import { beforeChange } from './source-text.ts';

/** Takes the one element with this id out and remembers its place. */
export function removeOne(copy: Document, elementId: string): 'changed' | false {
  const node = soleHolder(copy, elementId);
  const parent = node?.parentElement;
  if (!parent) return false;
  beforeChange(copy);
  stashOf(copy).set(elementId, {
    node,
    parent,
    prev: node.previousSibling,
    next: node.nextSibling,
    parentId: elementIdOf(parent),
    prevIds: siblingIds(node, 'previousElementSibling'),
    nextIds: siblingIds(node, 'nextElementSibling'),
    tracks: tracksIn(node),
  });
  node.remove();
  return 'changed';
}

/** "noop" when an element with this id is there already. */
export function restoreOne(copy: Document, elementId: string): 'changed' | 'noop' | false {
  if (holdersOf(copy, elementId).length) return 'noop';
  const stashed = stashOf(copy).get(elementId);
  const place = stashed && placeOf(copy, stashed);
  if (!place) return false;
  beforeChange(copy);
  place(stashed.node);
  for (const { media, before, original, copy: track } of stashed.tracks) {
    if (!original.isConnected) media.insertBefore(track, before?.parentNode === media ? before : null);
  }
  stashOf(copy).delete(elementId);
  return 'changed';
}

interface StashedElement {
  node: Element;
  parent: Element;
  prev: ChildNode | null;
  next: ChildNode | null;
  parentId: string | null;
  /** Nearest first. */
  prevIds: string[];
  nextIds: string[];
  /** An element that leaves the page for good loses its subtitles. */
  tracks: { media: Element; before: ChildNode | null; original: Element; copy: Node }[];
}

const stashes = new WeakMap<Document, Map<string, StashedElement>>();

function stashOf(copy: Document): Map<string, StashedElement> {
  let stash = stashes.get(copy);
  if (!stash) stashes.set(copy, (stash = new Map()));
  return stash;
}

function placeOf(copy: Document, stashed: StashedElement): ((el: Element) => void) | null {
  const { parent, prev, next, parentId } = stashed;
  const home = parent.isConnected && parent.ownerDocument === copy ? parent : null;
  if (home && next?.parentNode === home) return (el) => next.before(el);
  if (home && prev?.parentNode === home) return (el) => prev.after(el);
  const place = home ?? (parentId ? (holdersOf(copy, parentId)[0] ?? null) : copy.body);
  if (!place) return null;
  const childWith = (ids: string[]) =>
    ids.flatMap((id) => holdersOf(copy, id)).find((el) => el.parentElement === place);
  const before = childWith(stashed.prevIds);
  if (before) return (el) => before.after(el);
  const after = childWith(stashed.nextIds);
  return after ? (el) => after.before(el) : (el) => place.append(el);
}

/** Enough to find the place again after a good deal of editing around it. */
const MOST_SIBLINGS = 40;

function siblingIds(node: Element, side: 'previousElementSibling' | 'nextElementSibling'): string[] {
  const ids: string[] = [];
  for (let at = node[side]; at && ids.length < MOST_SIBLINGS; at = at[side]) {
    const id = elementIdOf(at);
    if (id) ids.push(id);
  }
  return ids;
}

function tracksIn(node: Element): StashedElement['tracks'] {
  return [...node.querySelectorAll('track')].map((track) => ({
    media: track.parentElement!,
    before: track.nextSibling,
    original: track,
    copy: track.cloneNode(true),
  }));
}
