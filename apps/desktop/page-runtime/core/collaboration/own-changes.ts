/**
 * Where the person has changed the page since its last version came. The shell drops what it is told of a version that
 * it has replaced meanwhile; so whatever a newer version lacks is put into it before it is shown, and told again.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { drawsItself } from '../frame/drawing-scripts.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { BODY, type FindByKey, type KeyOf } from './element-keys.ts';

/** An element that both versions have, with all in it that the person has changed. */
export interface ChangedPlace {
  el: HTMLElement;
  key: string;
  counterpart: Element;
}

export function noteOwnChange(op: UndoEntry): void {
  const el = 'elementId' in op && op.elementId ? liveElementsByIds([op.elementId])[0] : undefined;
  if (el) noteChangedElement(HOLDS_CHANGE.has(op.type) ? el : (el.parentElement ?? el));
  if (!drawsItself()) return;
  if (!justTold.size) queueMicrotask(() => justTold.clear());
  if (el) justTold.add(el);
}

/** Whether an operation has told of a change of it, or in it, right before. */
export function isJustTold(el: Element): boolean {
  return [...justTold].some((told) => told.contains(el) || el.contains(told));
}

const justTold = new Set<Element>();

export function noteChangedElement(el: Element): void {
  changed.add(el);
}

export function forgetOwnChanges(): void {
  changed.clear();
}

/** The element that is being typed in always counts as changed. None of the places stands in another. */
export function changedPlaces(
  editing: Element | null,
  incoming: Document,
  keyOf: KeyOf,
  find: FindByKey,
): ChangedPlace[] {
  const elements = editing ? [editing, ...lineAtCaret(editing), ...changed] : changed;
  return placesOf(elements, incoming, keyOf, find);
}

/** Where these elements have their places in the newer version. */
export function placesOf(
  elements: Iterable<Element>,
  incoming: Document,
  keyOf: KeyOf,
  find: FindByKey,
): ChangedPlace[] {
  const places = new Map<Element, ChangedPlace>();
  for (const el of elements) {
    if (!el.isConnected) continue;
    const key = keyOf(el);
    const there = key ? find(incoming, key) : null;
    const around = [...places.values()].find((place) => place.el.contains(el));
    if (around && (!there || around.counterpart.contains(there))) continue;
    let place = placeOf(around?.el ?? el, there, incoming, keyOf, find);
    for (const other of places.values()) {
      if (!place?.el.contains(other.el)) continue;
      if (!place.counterpart.contains(other.counterpart))
        place = placeOf(place.el, other.counterpart, incoming, keyOf, find);
      places.delete(other.el);
    }
    if (!place) continue;
    places.set(place.el, place);
  }
  return [...places.values()];
}

/** Operations that name the element in which something changed; the others change the element itself. */
const HOLDS_CHANGE = new Set(['textEdit', 'formatChange', 'elementReorder', 'elementInsert', 'elementDelete']);

const changed = new Set<Element>();

/** Others may take it elsewhere, and whoever writes in it goes along. */
function lineAtCaret(editing: Element): Element[] {
  const focus = getSelection()?.focusNode;
  const line = focus && textEditing.nearestListBlock(focus);
  return line && line !== editing && editing.contains(line) ? [line] : [];
}

/**
 * What only one side has is looked for in what holds it. What others have taken elsewhere is `there` now: its place is what holds both
 * places.
 */
function placeOf(
  from: Element,
  there: Element | null,
  incoming: Document,
  keyOf: KeyOf,
  find: FindByKey,
): ChangedPlace | null {
  const { body } = from.ownerDocument;
  for (let el: Element | null = from; el && el !== body; el = el.parentElement) {
    const key = keyOf(el);
    const counterpart = key ? find(incoming, key) : null;
    if (there && !counterpart?.contains(there)) continue;
    const isSame = counterpart?.localName === el.localName;
    // Others may have split it, or joined it to the one before: its words are in another paragraph then, or in none.
    const isAlone =
      !PARAGRAPH.test(el.localName) ||
      (isSame && idsBeside(el) === idsBeside(counterpart) && !isOnlyEnd(counterpart));
    if (key && isSame && isAlone) return { el: el as HTMLElement, key, counterpart };
  }
  return body.contains(from) ? { el: body, key: BODY, counterpart: incoming.body } : null;
}

const PARAGRAPH = /^(?:p|h[1-6]|li|blockquote|pre)$/;

/** Of a paragraph whose start tag is gone, the end tag makes an empty one behind the words. In its place, it can have the same id. */
function isOnlyEnd({ textContent, previousSibling }: Element): boolean {
  return !textContent && previousSibling instanceof Text && previousSibling.data.trim() !== '';
}

function idsBeside({ parentElement }: Element): string {
  return (parentElement ? authoredChildren(parentElement) : []).map(elementIdOf).join(' ');
}
