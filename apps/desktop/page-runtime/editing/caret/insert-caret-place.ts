/** One answer, for every tool, to where an insertion goes and in which block the person is. */
import { EDITING_CLASS } from '#shared/page/editor-marks.ts';
import { placeCaretAtPoint, placeCaretNearest } from '../../core/collaboration/caret-places.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isPointOnText } from '../../core/hover/words-at-point.ts';
import { editingElement, savedCaretRange } from '../session/editing-state.ts';
import { insertCaretRange } from './insert-caret.ts';

/** The insert caret, else the caret, else where it was last. */
export function bestInsertCaretRange(): Range | null {
  return insertCaretRange ?? liveCaret(true) ?? (isInPage(savedCaretRange) ? savedCaretRange : null);
}

/** For a click in a host that is open for typing. A click beside the words means the nearest of them. */
export function placeCaretAtClick(
  { clientX: x, clientY: y }: Pick<MouseEvent, 'clientX' | 'clientY'>,
  host: HTMLElement,
): void {
  const selection = getSelection();
  if (selection?.isCollapsed === false && host.contains(selection.anchorNode)) return;
  if (!isPointOnText(x, y)) placeCaretNearest(host, x, y);
  else if (host.contains(document.caretPositionFromPoint(x, y)?.offsetNode ?? null)) placeCaretAtPoint(x, y);
}

/** The caret in text that can be written in. While something is open, `anywhere` takes one outside it, too. */
function liveCaret(anywhere: boolean): Range | null {
  const selection = getSelection();
  if (!selection?.rangeCount || !selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  const place = elementOf(range.startContainer);
  if (!place || isOverlayElement(place)) return null;
  const isOpen = place.closest(`[contenteditable="true"], .${EDITING_CLASS}`) !== null;
  return isOpen || (anywhere && editingElement) ? range : null;
}

function isInPage(range: Range | null): range is Range {
  return range !== null && document.body.contains(range.commonAncestorContainer);
}
