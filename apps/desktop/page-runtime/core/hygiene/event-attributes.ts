/**
 * Takes event attributes off the page while it is edited, so that hovering, loading or a key does not set scripts off
 * under the person's hands. What makes controls work stays. `clean-markup` puts the others back before markup leaves.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { takeHandler } from '../operations/taken-attributes.ts';
import { onAttributesChanged, onElementsAdded, whenParsed } from './page-watch.ts';

/** Elements that had event attributes. */
export const STRIPPED_ON_ATTRS = new WeakSet<Element>();

/** Strips everything below a root. Answers how many attributes it took. */
export function stripOnAttrsFrom(root: Document | Element): number {
  const top = root instanceof Document ? root.documentElement : root;
  if (!top || isOverlayElement(top)) return 0;
  const children = top.childElementCount <= FEW ? [...top.children] : [];
  // Asking it takes its time, too: a format for a whole book brings ten thousand short elements.
  if (top.childElementCount === children.length && !children.some((el) => el.firstElementChild))
    return [top, ...children].filter(hasEventAttribute).reduce((sum, el) => sum + stripOne(el), 0);
  // The browser finds the few many times faster than a walk over all elements.
  const found = document.evaluate(WITH_EVENT_ATTRIBUTES, top, null, XPathResult.ORDERED_NODE_SNAPSHOT_TYPE);
  let taken = 0;
  for (let i = 0; i < found.snapshotLength; i++) taken += stripOne(found.snapshotItem(i) as Element);
  return taken;
}

/** `beforeWatching` runs on the stripped page. On a large one it writes attributes in half the time that it takes later. */
export function installEventAttributeStrip(beforeWatching: () => void = () => {}): void {
  onElementsAdded(stripOnAttrsFrom);
  whenParsed(() => {
    stripOnAttrsFrom(document);
    beforeWatching();
    watchAttributes();
  });
}

function watchAttributes(): void {
  onAttributesChanged(strippedNames(), (records) => {
    for (const { target, attributeName } of records) {
      const el = target as Element;
      const name = attributeName!;
      if (el.hasAttribute(name) && __lxShouldStripOnAttr(name, el) && !isOverlayElement(el)) takeOne(el, name);
    }
  });
}

const FEW = 4;

function hasEventAttribute(el: Element): boolean {
  return el.getAttributeNames().some((name) => name.startsWith('on'));
}

const WITH_EVENT_ATTRIBUTES = 'descendant-or-self::*[@*[starts-with(name(), "on")]]';

/** The page's buttons, fields and forms go on working by these, and many pages draw themselves on `onload`. */
const KEPT = new Set(['onclick', 'onchange', 'oninput', 'onsubmit']);

function __lxShouldStripOnAttr(name: string, el?: Element): boolean {
  return !KEPT.has(name) && !(name === 'onload' && el?.localName === 'body');
}

function isCandidate(name: string): boolean {
  return name.length > 2 && name.startsWith('on') && !name.startsWith('on:');
}

function stripOne(el: Element): number {
  let taken = 0;
  for (const name of el.getAttributeNames()) {
    if (!isCandidate(name) || !__lxShouldStripOnAttr(name, el)) continue;
    if (el.closest(`[${OVERLAY_ATTR}]`)) return 0;
    if (takeOne(el, name)) taken++;
  }
  STRIPPED_ON_ATTRS.add(el);
  return taken;
}

function takeOne(el: Element, name: string): boolean {
  try {
    (el as unknown as Record<string, unknown>)[name] = null;
    takeHandler(el, name);
    return true;
  } catch {
    return false;
  }
}

/** An observer cannot be asked for a prefix, so it is asked for every event attribute that the browser knows. */
function strippedNames(): string[] {
  const known = [HTMLElement.prototype, HTMLBodyElement.prototype].flatMap(Object.getOwnPropertyNames);
  return [...new Set(known)].filter((name) => isCandidate(name) && __lxShouldStripOnAttr(name));
}
