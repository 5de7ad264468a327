/**
 * Behind a table or a picture that ends a document there is no line for the caret. A press below it, or the arrow down in
 * its last line, makes one. It is saved once something is written there.
 */

import {
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  FOOTNOTES_ATTR,
  PAGE_FILL_ATTR,
} from '#shared/documents/document-markup.ts';
import { __EDITOR_MODE_DETECT__, docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { isBesideLines } from '../../editing/caret/line-at-caret.ts';
import { showCaret } from '../../editing/clipboard/place-pasted.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';

/** Answers whether the press made a line. */
export function docTrailingLinePress(event: MouseEvent): boolean {
  const target = elementOf(event.target);
  const tab = target?.closest<HTMLElement>(DOC_TAB);
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || event.button !== 0 || hasModifier(event) || !tab) return false;
  const last = lastContentBlock(tab);
  // The empty rest of the last page is a part of the paper.
  const isPaper = !isOverlayElement(target) || target!.closest(`[${PAGE_FILL_ATTR}]`) !== null;
  if (!last || !isPaper || target!.closest(NO_TEXT)) return false;
  if (!needsTrailingLine(last) || !isPressBelow(event, last)) return false;
  if (blockedByReadOnly()) return false;
  event.preventDefault();
  event.stopImmediatePropagation();
  addDocTrailingLine(last);
  return true;
}

export function trailingLineKey(event: KeyboardEvent): void {
  if (
    event.key !== 'ArrowDown' ||
    hasModifier(event) ||
    !__EDITOR_MODE_DETECT__ ||
    !docShellOn ||
    playOwns(event)
  )
    return;
  const { anchorNode: node = null, anchorOffset: offset, isCollapsed } = getSelection() ?? {};
  const tab = isCollapsed ? elementOf(node)?.closest<HTMLElement>(DOC_TAB) : null;
  const last = tab && lastContentBlock(tab);
  if (!tab || !last?.contains(node) || !needsTrailingLine(last) || blockedByReadOnly()) return;
  setTimeout(() => {
    try {
      const now = getSelection();
      const hasMoved = now?.anchorNode !== node || now?.anchorOffset !== offset;
      // A table takes the key in its last row, too, where it has nowhere to go.
      const isTaken = event.defaultPrevented && !elementOf(node)?.closest('td, th');
      // What is written in the footer stands on every page.
      const isInMargin = hasMoved && elementOf(now?.anchorNode)?.closest(NO_TEXT) != null;
      const isStuck = (!hasMoved && !isTaken) || isInMargin || isBesideLines(tab);
      if (isStuck && last.isConnected && lastContentBlock(tab) === last) addDocTrailingLine(last);
    } catch (error) {
      console.warn('[doc-trailing-line] key failed', String(error).slice(0, 120));
    }
  });
}

/** The block that ends the text of a tab; notes and running heads are no part of it. */
export function lastContentBlock(tab: Element): HTMLElement | null {
  let block = tab.lastElementChild;
  while (block && (isOverlayElement(block) || block.matches(NO_TEXT))) block = block.previousElementSibling;
  return block as HTMLElement | null;
}

export function needsTrailingLine(block: Element): boolean {
  return block.matches(WITHOUT_LINE_AFTER);
}

const NO_TEXT = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}], [${FOOTNOTES_ATTR}], script, style, template`;
const WITHOUT_LINE_AFTER =
  'table, figure, hr, pre, form, nav, video, audio, iframe, img, svg, canvas, [contenteditable="false"], ' +
  '[data-lx-object], [data-lx-doc-columns], [data-lx-equation], [data-veskarune-embed]';

function isPressBelow({ clientY }: MouseEvent, block: Element): boolean {
  return clientY > block.getBoundingClientRect().bottom;
}

function addDocTrailingLine(block: HTMLElement): void {
  documents.armDocumentWritingSurface();
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  block.after(line);
  typing?.prepare();
  writeAt(line.closest<HTMLElement>('[contenteditable="true"]'));
  getSelection()?.collapse(line, 0);
  showCaret();
}

function hasModifier(event: MouseEvent | KeyboardEvent): boolean {
  return event.shiftKey || event.metaKey || event.ctrlKey || event.altKey;
}
