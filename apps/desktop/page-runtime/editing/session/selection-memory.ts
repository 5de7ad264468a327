/**
 * Remembers where the person was in the text while the keyboard is in the shell, so that a toolbar command acts on
 * what they had selected.
 */
import { EDITING_CLASS } from '#shared/page/editor-marks.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import {
  editingElement,
  savedCaretRange,
  savedRange,
  setSavedCaretRange,
  setSavedRange,
} from './editing-state.ts';

export function installSelectionMemory(): void {
  document.addEventListener('selectionchange', rememberSelection);
}

/** To be called before the text closes, too: the browser tells of a caret that was just set only later. */
export function rememberSelection(): void {
  const selection = getSelection();
  if (!selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  // The words of a drawing are none of the text around it.
  if (elementOf(range.startContainer)?.closest('[data-lx-draw]')) return;
  if (!range.collapsed) {
    setSavedRange(range.cloneRange());
    return;
  }
  const place = elementOf(range.startContainer);
  // A press on a closed object can leave the caret among its words.
  if (
    !place ||
    isOverlayElement(place) ||
    place.closest('[contenteditable]')?.matches('[contenteditable="false"]')
  )
    return;
  if (!editingElement && !place.closest(`[contenteditable="true"], .${EDITING_CLASS}`)) return;
  setSavedCaretRange(copyInto(savedCaretRange, range));
  if (savedRange && document.hasFocus()) setSavedRange(null);
}

/** Puts the remembered selection back; answers whether there was one that still stands in the page. */
export function restoreSelection(): boolean {
  const range = savedRange;
  if (!range) return false;
  const selection = getSelection();
  if (!document.body.contains(range.commonAncestorContainer) || !selection) {
    setSavedRange(null);
    return false;
  }
  try {
    selection.removeAllRanges();
    selection.addRange(range.cloneRange());
    return true;
  } catch {
    setSavedRange(null);
    return false;
  }
}

/** The same for words alone: where they have gone meanwhile, the place that is left of them is no choice. */
export function restoreSelectedWords(): boolean {
  return savedRange?.collapsed === false && restoreSelection();
}

/** The browser keeps every range in step with the page: one is used again, instead of making one per letter. */
function copyInto(kept: Range | null, range: Range): Range {
  if (!kept) return range.cloneRange();
  kept.setStart(range.startContainer, range.startOffset);
  kept.setEnd(range.endContainer, range.endOffset);
  return kept;
}
