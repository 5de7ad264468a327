/**
 * A page's own scripts draw in it: a list that they fill, a clock, a mark behind each heading. None of that is in the
 * versions that the shell sends. So where a newer version says what the one before it said, the live page is left as it
 * is, and elsewhere the elements that only a script can have put there stay.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { isChromeAttrName } from '#shared/page/editor-marks.ts';
import { IDENTIFIED_SELECTOR, UNIDENTIFIED_ELEMENTS } from '#shared/page/element-id.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { standInFor } from '../operations/left-alone.ts';
import { BODY } from './element-keys.ts';
import { cameByHand } from './written-here.ts';

/**
 * A script has put elements of the file somewhere else, or something of its own around them. Where nobody has moved them since, they
 * stand there in both versions, too: else they would be shown twice.
 */
export function arrangeAsShown(was: Element, next: Element): void {
  const [before, after] = [byId(was), byId(next)];
  for (const live of document.body.querySelectorAll(IDENTIFIED_SELECTOR)) {
    const id = elementIdOf(live) ?? '';
    const [then, now] = [before.get(id), after.get(id)];
    const home = then && holderOf(then);
    if (!then || !home || home === holderOf(live) || (now && holderOf(now) !== home)) continue;
    placeAsShown(live, then, before);
    // Where somebody has deleted it, it goes from the place that the script has given it.
    if (!now) continue;
    const parts = after.has(holderOf(live)) ? comingBehind(now, before) : [];
    placeAsShown(live, now, after);
    now.after(...parts);
  }
}

/** `el` is the live element in another version, whose elements are `known`. */
function placeAsShown(live: Element, el: Element, known: Map<string, Element>): void {
  const around = live.parentElement!;
  const id = holderOf(live) || getOrAssignElementId(around);
  let holder = known.get(id);
  if (!holder) {
    // It is the script's own, and stands where the first of what it holds was.
    holder = el.ownerDocument.importNode(around, false);
    el.before(holder);
    known.set(id, holder);
    if (holderOf(holder) !== holderOf(around)) placeAsShown(around, holder, known);
  }
  if (el.contains(holder)) return;
  let previous = live.previousElementSibling;
  while (previous && known.get(elementIdOf(previous) ?? '')?.parentElement !== holder)
    previous = previous.previousElementSibling;
  const anchor = previous && known.get(elementIdOf(previous)!);
  if (anchor) lastComing(anchor, el).after(el);
  else holder.prepend(el);
}

/** What somebody has made of the end of the line goes along with it. */
function comingBehind(line: Element, before: ReadonlyMap<string, Element>): Element[] {
  const found: Element[] = [];
  for (let next = line.nextElementSibling; next; next = next.nextElementSibling) {
    const id = elementIdOf(next);
    if (!id || before.has(id) || liveElementsByIds([id]).length) break;
    found.push(next);
  }
  return found;
}

/** Where somebody has parted the line before it, what came of that stays together. */
function lastComing(anchor: Element, el: Element): Element {
  let last = anchor;
  for (let next = anchor.nextElementSibling; next && next !== el; next = next.nextElementSibling) {
    if (!elementIdOf(next) || liveElementsByIds([elementIdOf(next)!]).length) break;
    last = next;
  }
  return last;
}

/** The id of the element around it; empty where that has none. */
export function holderOf({ parentElement }: Element): string {
  return !parentElement || parentElement.localName === BODY ? BODY : (elementIdOf(parentElement) ?? '');
}

function byId(body: Element): Map<string, Element> {
  const found = [...body.querySelectorAll(IDENTIFIED_SELECTOR)].map(
    (el) => [elementIdOf(el) ?? '', el] as const,
  );
  return new Map([[BODY, body], ...found]);
}

/** Marks in the newer version what is to be left alone. The element that is being typed in is kept by itself. */
export function leaveUnchangedParts(live: Element, was: Element, next: Element, editing: Element | null): void {
  keepAttributes(live, was, next);
  const shown = authoredChildren(live);
  const before = childrenByKey(was);
  const after = childrenByKey(next);
  let place: Element | null = null;
  for (const el of shown) {
    const key = keysOf(el).find((key) => after.has(key));
    if (key) {
      const now = after.get(key)!;
      place = now;
      const then = before.get(key);
      if (!then || el === editing) continue;
      if (el.contains(editing) || !then.isEqualNode(now)) {
        if (el.localName === now.localName) leaveUnchangedParts(el, then, now, editing);
      } else {
        place = standInFor(el, next.ownerDocument);
        now.replaceWith(place);
      }
    } else if (!keysOf(el).some((key) => before.has(key)) && isDrawn(el, next) && !el.contains(editing)) {
      const drawn = standInFor(el, next.ownerDocument);
      if (place) place.after(drawn);
      else next.prepend(drawn);
      place = drawn;
    }
  }
}

/** What a script has made of attributes that did not change now. */
function keepAttributes(live: Element, was: Element, next: Element): void {
  for (const name of new Set([...live.getAttributeNames(), ...next.getAttributeNames()])) {
    if (isChromeAttrName(name) || was.getAttribute(name) !== next.getAttribute(name)) continue;
    const value = live.getAttribute(name);
    if (value === null) next.removeAttribute(name);
    else next.setAttribute(name, value);
  }
}

function childrenByKey(parent: Element): Map<string, Element> {
  return new Map([...parent.children].flatMap((child) => keysOf(child).map((key) => [key, child] as const)));
}

function keysOf(el: Element): string[] {
  const id = elementIdOf(el);
  return [...(id ? [id] : []), ...(el.id ? [`#${el.id}`] : [])];
}

/** Neither the file nor this person has put it there. */
function isDrawn(el: Element, next: Element): boolean {
  if (UNIDENTIFIED_ELEMENTS.has(el.localName)) return false;
  const id = elementIdOf(el);
  if (id) return !cameByHand(id);
  // An empty element of the file may have no id.
  return ![...next.children].some((child) => child.localName === el.localName && !elementIdOf(child));
}
