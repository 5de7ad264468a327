/** What commands put into the text goes where the person writes, or wrote last, and is one undo step. */
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { lineBehind, revealInserted } from '../../editing/caret/landing-caret.ts';
import { giveCaretLine } from '../../editing/caret/line-at-caret.ts';
import { caretInTab } from '../../editing/session/document-places.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { isCaretTextHost } from '../../editing/session/text-hosts.ts';
import { changeAsStep } from '../../editing/session/text-session.ts';
import { easeSpaceBefore } from '../../editing/session/typed-spaces.ts';
import { placePageBlock, takeEmptyLine } from '../../editing/tables/page-block.ts';

/** Runs the change with a caret in a line of the document. Answers whether it could. */
export function changeAtCaret(label: string, change: (caret: Range, host: HTMLElement) => void): boolean {
  if (blockedByReadOnly()) return false;
  const last = caretInTab()?.cloneRange() ?? null;
  documents.armDocumentWritingSurface();
  const host = editingElement;
  const selection = getSelection();
  if (!host || !selection || !isCaretTextHost(host)) return false;
  const object = selectedIn(host);
  if (object && !(selection.rangeCount && selection.getRangeAt(0).intersectsNode(object))) {
    selection.removeAllRanges();
    selection.addRange(rangeOver(object, host));
  } else if (!selection.rangeCount || !host.contains(selection.getRangeAt(0).commonAncestorContainer)) {
    selection.removeAllRanges();
    if (last && host.contains(last.commonAncestorContainer)) selection.addRange(last);
    else selection.collapse(host, host.childNodes.length);
  }
  changeAsStep(label, () => {
    giveCaretLine(host);
    change(selection.getRangeAt(0), host);
  });
  return true;
}

/** Whoever writes has nothing of the document selected. What is selected is then what the command is about. */
function selectedIn(host: HTMLElement): Element | null {
  return selectedElement && selectedElement !== host && host.contains(selectedElement) ? selectedElement : null;
}

/** As the browser selects a photo; around a drawing it leaves the caret where it was. */
function rangeOver(object: Element, host: HTMLElement): Range {
  const range = document.createRange();
  if (object.parentElement === host) range.selectNodeContents(object);
  else range.selectNode(object);
  return range;
}

/** Puts an inline element at the end of what is selected, with the caret behind it. */
export function insertInLine(el: HTMLElement, label: string): boolean {
  return changeAtCaret(label, (range) => {
    range.collapse(false);
    putInLine(range, el);
    caretBehind(el);
    aiPartner.leaveInline(el);
  });
}

export function putInLine(place: Range, el: HTMLElement): void {
  place.insertNode(el);
  easeSpaceBefore(el);
}

/** Puts a block behind the one with the caret, and the caret into the line after it. `placed` is part of the step. */
export function insertBelow(block: HTMLElement, label: string, placed: () => void = () => {}): boolean {
  const isPlaced = changeAtCaret(label, ({ startContainer }) => {
    placePageBlock(block, startContainer);
    placed();
    takeEmptyLine(block, startContainer);
    getSelection()!.collapse(lineBehind(block), 0);
  });
  if (isPlaced) revealInserted(block);
  return isPlaced;
}

export function caretBehind(node: Node): void {
  const place = document.createRange();
  place.setStartAfter(node);
  getSelection()?.collapse(place.startContainer, place.startOffset);
}
