/** One answer, for every tool, to where an insertion goes and in which block the person is. */
import { EDITING_CLASS } from '#shared/page/editor-marks.ts';
import { placeCaretAtPoint, placeCaretNearest } from '../../core/collaboration/caret-places.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isPointOnText } from '../../core/hover/words-at-point.ts';
import { editingElement, savedCaretRange } from '../session/editing-state.ts';
import { caretAtBlockStart } from './block-edges.ts';
import { nearestInsertBlock } from './insert-blocks.ts';
import { insertCaretRange } from './insert-caret.ts';

/** The insert caret, else the caret, else where it was last. */
export function bestInsertCaretRange(): Range | null {
  return insertCaretRange ?? liveCaret(true) ?? (isInPage(savedCaretRange) ? savedCaretRange : null);
}

/** The block with the caret, and whether the caret stands at its start. */
export function liveCaretInsertBlock(): { block: Element; atStart: boolean } | null {
  const here = blockAt(liveCaret(false));
  if (here) return here;
  const last = isInPage(savedCaretRange) ? blockAt(savedCaretRange) : null;
  const open = editingElement?.isConnected ? editingElement : null;
  if (!open) return last;
  if (last && (last.block.contains(open) || open.contains(last.block))) return last;
  const block = nearestInsertBlock(open);
  return block && { block, atStart: false };
}

/** The block of a document's tab that the person is in, else the tab. */
export function docAskTarget(tab: Element): Element {
  const places = [getSelection()?.anchorNode, savedCaretRange?.startContainer];
  let at = elementOf(places.find((node) => node && tab.contains(node)));
  while (
    at &&
    at !== tab &&
    at.parentElement !== tab &&
    !at.parentElement?.hasAttribute('data-lx-doc-columns')
  ) {
    at = at.parentElement;
  }
  return at && !isOverlayElement(at) ? at : tab;
}

/** For a click in a host that is open for typing. A click beside the words means the nearest of them. */
export function placeCaretAtClick({ clientX: x, clientY: y }: MouseEvent, host: HTMLElement): void {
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

function blockAt(caret: Range | null): { block: Element; atStart: boolean } | null {
  const block = nearestInsertBlock(caret?.startContainer ?? null);
  return caret && block?.isConnected ? { block, atStart: caretAtBlockStart(caret, block) } : null;
}

function isInPage(range: Range | null): range is Range {
  return range !== null && document.body.contains(range.commonAncestorContainer);
}
