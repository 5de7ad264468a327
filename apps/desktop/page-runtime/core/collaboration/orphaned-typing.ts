/**
 * Somebody else deleted the element in which the person is typing. Words that the shell has never received would be
 * gone for both of them, so the element comes back to where it stood.
 */

import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { writeAt } from '../input/write-at.ts';
import { emitOperation } from '../operations/emit-operation.ts';
import { elementInsertOp } from '../operations/record-edit.ts';
import { caretTextOffset, placeCaretAtTextOffset } from './caret-places.ts';
import type { FindByKey, KeyOf } from './element-keys.ts';
import { cleanInner } from './kept-typing.ts';
import { hostKnownInner } from './report-stamp.ts';

export interface OrphanedTyping {
  el: HTMLElement;
  /** The keys of what stood before and after it, nearest first, and of what it stood in. */
  before: string[];
  after: string[];
  parent: string | null;
  hadFocus: boolean;
  caretText: number | null;
}

/** Null when the shell has everything that was typed: then the deletion stands. */
export function captureOrphan(el: HTMLElement | null, keyOf: KeyOf, meta: FrameDocMeta): OrphanedTyping | null {
  if (!el?.isConnected) return null;
  const known = hostKnownInner(el, meta?.ack);
  if (known === null || known === cleanInner(el)) return null;
  return {
    el,
    before: keysFrom(el.previousElementSibling, (at) => at.previousElementSibling, keyOf),
    after: keysFrom(el.nextElementSibling, (at) => at.nextElementSibling, keyOf),
    parent: el.parentElement && keyOf(el.parentElement),
    hadFocus: el.contains(document.activeElement) || el.contains(getSelection()?.anchorNode ?? null),
    caretText: caretTextOffset(el),
  };
}

/** False when nothing is left of what stood around the element. */
export function returnOrphan(orphan: OrphanedTyping, find: FindByKey): boolean {
  const { el } = orphan;
  const nearest = (keys: string[]) => keys.map((key) => find(document, key)).find((found) => found !== null);
  const before = nearest(orphan.before);
  const after = nearest(orphan.after);
  const parent = orphan.parent === null ? document.body : find(document, orphan.parent);
  if (before) before.after(el);
  else if (after) after.before(el);
  else if (parent) parent.append(el);
  else return false;
  if (orphan.hadFocus) writeAt(el);
  if (orphan.hadFocus && orphan.caretText !== null) placeCaretAtTextOffset(el, orphan.caretText);
  return true;
}

/** The shell learns of what has come back. */
export function reportReturned(el: Element): void {
  const parent = authoredParent(el);
  if (parent) emitOperation(elementInsertOp(parent, authoredChildren(parent).indexOf(el), el.outerHTML));
}

const NEIGHBOURS = 8;

function keysFrom(start: Element | null, step: (at: Element) => Element | null, keyOf: KeyOf): string[] {
  const keys: string[] = [];
  for (let at = start; at && keys.length < NEIGHBOURS; at = step(at)) {
    const key = keyOf(at);
    if (key) keys.push(key);
  }
  return keys;
}
