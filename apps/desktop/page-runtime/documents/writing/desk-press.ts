/** A press on the desk around the paper puts down what was selected, and leaves the caret where it is. */

import { DOC_ATTR, DOC_FOOTER_ATTR, DOC_HEADER_ATTR, DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { __EDITOR_MODE_DETECT__, docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { docWriting, sendDocWriting } from '../../core/frame/shell-settings.ts';
import { takeKeyboardHere } from '../../core/input/write-at.ts';
import { clearMultiSelection } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';

export function isDocPagePress({ target, button }: MouseEvent): boolean {
  const el = elementOf(target);
  if (button !== 0 || !el || isOverlayElement(el) || el.closest(NO_DESK)) return false;
  return el === document.documentElement || el === document.body || el.closest(`[${DOC_ATTR}]`) !== null;
}

/** Answers whether it took the press. */
export function docPagePress(event: MouseEvent): boolean {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || !document.querySelector(`[${DOC_ATTR}]`)) return false;
  if (!isDocPagePress(event)) {
    if (event.button === 0 && !isOverlayElement(event.target)) leaveDesk();
    return false;
  }
  event.preventDefault();
  event.stopImmediatePropagation();
  // The keyboard may have been in the shell; a press that does nothing would leave it there.
  takeKeyboardHere();
  if (multiSelectedElements.length) clearMultiSelection();
  if (selectedElement) deselectElement();
  sendDocWriting('page');
  return true;
}

/** The person means something else than the page again. */
export function leaveDesk(): void {
  if (docWriting === 'page') sendDocWriting(false);
}

const NO_DESK = `[${DOC_TAB_ATTR}], [data-lx-sheet-tab], [data-lx-doc-nav], [${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}], [contenteditable="true"], button, input, select, textarea, a[href]`;
