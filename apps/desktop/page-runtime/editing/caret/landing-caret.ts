/** Where the caret goes after something was inserted into a document: behind it, never into text that was there. */

import { __asInternal, besideIt, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { setSavedRange } from '../session/editing-state.ts';
import { DOC_TAB, isTextLeafBlock } from '../session/text-hosts.ts';

const SEEN = 'img, svg, video, iframe, table, hr';

/** An inserted element counts as shown between the window's top and so far above its bottom. */
const BELOW_PX = 96;
/** One that leaves less than this of the window free does not fit. */
const AROUND_PX = 160;
const REVEAL_AGAIN_MS = 350;

/** The element for the caret, or null. `existed` holds the blocks from before the insertion. */
export function docCaretTargetAfterInsert(inserted: Element, existed: ReadonlySet<Element>): Element | null {
  try {
    const spot = firstFillableSpot(inserted);
    if (spot || !inserted.closest(DOC_TAB)) return spot;
    const { block, created } = writableBlockAfter(inserted, (el) => existed.has(el));
    if (created) getOrAssignElementId(block);
    return block;
  } catch {
    return null;
  }
}

/** The block behind an element when it is new or empty, else a new paragraph. `existed` tells what was there before. */
function writableBlockAfter(
  el: Element,
  existed: (el: Element) => boolean,
): { block: Element; created: boolean } {
  const next = besideIt(el, 'nextElementSibling');
  if (next && isTextLeafBlock(next) && (!existed(next) || isEmptyLine(next)))
    return { block: next, created: false };
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  el.after(line);
  return { block: line, created: true };
}

/** The line to go on in behind a block that was put between others: an empty one, never text that was there before. */
export function lineBehind(block: Element): Element {
  return writableBlockAfter(block, () => true).block;
}

/** Puts the caret at the start of the target, now and once the page has laid the new element out. */
export function landCaretAfterInsert(inserted: Element, target: Element | null): void {
  const place = () => {
    if (!target?.isConnected) return;
    const range = document.createRange();
    range.setStart(target, 0);
    range.collapse(true);
    const selection = getSelection();
    selection?.removeAllRanges();
    selection?.addRange(range);
    setSavedRange(range.cloneRange());
  };
  attempt(place);
  const tab = inserted.closest<HTMLElement>(DOC_TAB);
  if (!tab || !target) return;
  requestAnimationFrame(() =>
    attempt(() => {
      if (!inserted.isConnected) return;
      const typedMeanwhile =
        document.hasFocus() &&
        target.contains(getSelection()?.anchorNode ?? null) &&
        (target.textContent ?? '').replaceAll('\u200B', '') !== '';
      deselectElement();
      documents.armDocumentWritingSurface();
      writeAt(target.closest<HTMLElement>('[contenteditable="true"]') ?? tab);
      if (!typedMeanwhile) place();
      revealInserted(inserted);
    }),
  );
}

/** Scrolls an element into view when it is not shown. What loads in it may still push it away, so it looks twice. */
export function revealInserted(el: Element): void {
  const reveal = () => {
    if (!el.isConnected) return;
    const { top, bottom, height } = el.getBoundingClientRect();
    const fits = height <= innerHeight - AROUND_PX;
    const shown = fits ? top >= 0 && bottom <= innerHeight - BELOW_PX : top >= 0 && top <= innerHeight * 0.4;
    if (!shown) __asInternal(() => el.scrollIntoView({ block: fits ? 'center' : 'start', behavior: 'auto' }));
  };
  reveal();
  const again = setTimeout(reveal, REVEAL_AGAIN_MS);
  // What is pressed stays under the pointer.
  addEventListener('pointerdown', () => clearTimeout(again), { capture: true, once: true });
}

/** A place in the element that waits for words. */
function firstFillableSpot(el: Element): Element | null {
  const waiting = [...el.querySelectorAll('[data-lx-placeholder], td, th')];
  return waiting.find((each) => !isOverlayElement(each) && isEmptyLine(each)) ?? null;
}

export function isEmptyLine(el: Element): boolean {
  return !/[^\s\u200B]/.test(el.textContent ?? '') && !el.querySelector(SEEN);
}

function attempt(step: () => void): void {
  try {
    step();
  } catch {
    // The caret stays where it is.
  }
}
