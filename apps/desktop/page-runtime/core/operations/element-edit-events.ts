/**
 * Tells the shell that a person changed an element by hand, once it has been quiet for a moment. What travels are
 * fingerprints and lengths, never words or markup. The first sight of an element only sets what later changes are
 * compared with.
 */

import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { isBigSheetTable } from '#shared/sheets/dom/big-sheet-table.ts';
import { flyHash } from '#shared/text/content-hash.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { postToHost } from '../frame/host-link.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';

/** Schedules a look at the identified element around a change. */
export function flyMaybeBeacon(selector: string): void {
  if (!selector || selector === 'body') return;
  try {
    let el = document.querySelector(selector);
    while (el && !elementIdOf(el)) el = el.parentElement;
    if (!el || flySkips(el)) return;
    const id = elementIdOf(el)!;
    clearTimeout(flyTimers.get(id));
    flyTimers.set(
      id,
      setTimeout(() => {
        flyTimers.delete(id);
        flyEmit(id);
      }, QUIET_MS),
    );
  } catch {
    // A selector that finds nothing has no element to tell about.
  }
}

/** Compares the element with what was last seen of it and reports the difference. */
export function flyEmit(id: string): void {
  try {
    const before = flyBaselines.get(id);
    const el = liveElementsByIds([id])[0];
    if (!el) {
      if (!before) return;
      flyBaselines.delete(id);
      report({
        eleId: id,
        source: 'MANUAL',
        editKind: 'DELETE',
        beforeSig: before.sig,
        beforeLen: before.textLen,
      });
      return;
    }
    const now = snapshotOf(el);
    flyBaselines.set(id, now);
    if (!before || before.sig === now.sig) return;
    report({
      eleId: id,
      source: 'MANUAL',
      editKind: flyEditKind(before, now),
      beforeSig: before.sig,
      afterSig: now.sig,
      beforeLen: before.textLen,
      afterLen: now.textLen,
    });
  } catch {
    // The next change of the element is compared with what was seen last.
  }
}

/** Sets what the next change of the element is compared with, when nothing is known of it yet. */
export function flyCaptureBaseline(el: Element): void {
  const id = elementIdOf(el);
  if (id && !flyBaselines.has(id) && !flySkips(el)) flyBaselines.set(id, snapshotOf(el));
}

/** The element's own content: every identified element in it counts by its id alone. */
export function flySignature(el: Element): string {
  let copy: Element;
  try {
    copy = ownContentOf(el, document.createElement('template').content.ownerDocument);
  } catch {
    return '';
  }
  return `${copy.localName}|${oneLine(copy.innerHTML)}`;
}

/** The element's own attributes, without those that the editor writes. */
export function flyAttrSig(el: Element): string {
  const attributes = [...el.attributes]
    .filter(({ name }) => !UNCOUNTED_ATTRS.has(name))
    .map(({ name, value }) => `${name}=${value}`);
  return flyHash(attributes.sort().join('&'));
}

export const FLY_ID_ATTRS: readonly string[] = ELEMENT_ID_ATTRS;

interface Snapshot {
  sig: string;
  content: string;
  textLen: number;
}

const flyBaselines = new Map<string, Snapshot>();
const flyTimers = new Map<string, ReturnType<typeof setTimeout>>();

const QUIET_MS = 800;
const UNCOUNTED_ATTRS = new Set([...FLY_ID_ATTRS, OVERLAY_ATTR, 'data-lx-affordance']);

function snapshotOf(el: Element): Snapshot {
  // It is looked at when it has changed, and to read a long sheet for that would hold up the typing.
  if (isBigSheetTable(el)) {
    const content = flyHash(String(performance.now()));
    return { sig: content, content, textLen: 0 };
  }
  const content = flyHash(flySignature(el));
  return { sig: content + flyAttrSig(el), content, textLen: el.textContent.length };
}

function flyEditKind(before: Snapshot, now: Snapshot): string {
  if (before.textLen !== now.textLen) return 'TEXT';
  return before.content === now.content ? 'ATTRIBUTE' : 'CONTENT';
}

/** The page as a whole and the runtime's own elements are nobody's edit. */
function flySkips(el: Element): boolean {
  return el === document.body || el === document.documentElement || isOverlayElement(el);
}

/** A copy without ids, in a document where nothing of it loads or runs. Identified elements in it are their ids. */
function ownContentOf(el: Element, inert: Document): Element {
  const copy = inert.importNode(el, false);
  for (const name of FLY_ID_ATTRS) copy.removeAttribute(name);
  for (const child of el.childNodes) {
    if (!(child instanceof Element)) copy.append(inert.importNode(child));
    else copy.append(elementIdOf(child) ? `\u0001${elementIdOf(child)}` : ownContentOf(child, inert));
  }
  return copy;
}

function report(event: Parameters<typeof postToHost<'element-edit-event'>>[1]): void {
  postToHost('element-edit-event', event);
}
