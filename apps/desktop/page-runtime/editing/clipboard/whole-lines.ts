/**
 * A selection that reaches down to the start of the next line, as three clicks make it, means the lines above and their
 * ends: the next line is no part of it. Whole lines that go elsewhere leave no empty one behind.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { noteTypingRun } from '../../core/history/replay/typing-runs.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { getElementId, renewElementId } from '../../core/identity/element-ids.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { caretAtBlockEnd, caretAtBlockStart } from '../caret/block-edges.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { deleteAcrossBlocks } from '../keys/block-deletes.ts';
import { removeEmptied } from '../keys/emptied-blocks.ts';
import { INNER_BLOCKS, isBlank } from '../session/text-hosts.ts';
import { changeAsStep, writesAsOneStep } from '../session/text-session.ts';
import { noteCut, noteCutStep } from './cut-lines.ts';
import { linkGoals } from './document-paste.ts';

/** The selected lines without the next one; null for any other selection. */
export function linesAbove(range: Range): Range | null {
  const next = nextLineOf(range);
  if (!next) return null;
  let end: Element = next;
  while (beginsItsParent(end) && !end.parentElement!.contains(range.startContainer)) end = end.parentElement!;
  const lines = range.cloneRange();
  lines.setEndBefore(end);
  return lines;
}

/** The words of a row stand before the rows below it. Where a list begins a page, the end of the one above is drawn in it. */
function beginsItsParent({ previousSibling }: Element): boolean {
  let before = previousSibling;
  while (before instanceof Element ? isOverlayElement(before) : before && !/\S/.test(before.nodeValue ?? ''))
    before = before!.previousSibling;
  return before === null;
}

/** Several lines, from the start of the first to the end of the last: their ends go along, too. */
export function areWholeLines(range: Range): boolean {
  const first = emptiedBy(range);
  return first !== null && !first.contains(range.endContainer);
}

/** Of its last line, some words aren't selected. */
export function endsWithinLine(range: Range): boolean {
  const line = lineOf(range.endContainer);
  const end = range.cloneRange();
  end.collapse(false);
  return line !== null && !caretAtBlockStart(end, line) && !caretAtBlockEnd(end, line);
}

/** The line of which all words are selected, with the rows below it. */
export function wholeLine(range: Range): HTMLElement | null {
  const line = lineOf(range.commonAncestorContainer);
  if (!line) return null;
  // What only holds other lines has no words that could go elsewhere.
  if (line.querySelector(INNER_BLOCKS) && !wordsAboveRows(line).some(({ textContent }) => textContent?.trim()))
    return null;
  return range.toString().trim() === line.textContent.trim() ? line : null;
}

/** The words of a row itself; those of the rows below it are none of them. */
export function wordsAboveRows(line: ParentNode & Node): ChildNode[] {
  const nodes = [...line.childNodes];
  const isBlock = (node: Node) =>
    node instanceof Element && (node.matches(INNER_BLOCKS) || node.querySelector(INNER_BLOCKS) !== null);
  const first = nodes.findIndex(isBlock);
  return first < 0 ? nodes : nodes.slice(0, first);
}

/** Deletes what is selected, as a step, because it goes elsewhere. */
export function cutSelected(host: HTMLElement): void {
  const last = undoManager.undoStack.at(-1);
  writesAsOneStep('Cut', () => takeSelected(host));
  const step = undoManager.undoStack.at(-1);
  // It is taken back as what a key has deleted.
  if (step && step !== last) noteTypingRun(step);
  noteCutStep();
  const { anchorNode, anchorOffset } = getSelection()!;
  cutPlace = { step, node: anchorNode, offset: anchorOffset };
}

/** Whether the caret still stands where the last cut has left it, and nothing has changed since. */
export function isWhereCutWas(): boolean {
  const { anchorNode, anchorOffset, isCollapsed } = getSelection()!;
  const isThere = isCollapsed && cutPlace?.node === anchorNode && cutPlace?.offset === anchorOffset;
  return isThere && cutPlace?.step === undoManager.undoStack.at(-1);
}

let cutPlace: { step: UndoEntry | undefined; node: Node | null; offset: number } | null = null;

/** The same within another step. */
export function takeSelected(host: HTMLElement): void {
  const left = leaveAnother(host);
  changeAsStep('Cut', () => takeWords(host, left));
  noteCut();
}

/**
 * Where the words of a line are selected, an empty one stays. That is another line: the old one goes with its words, and with whoever is
 * writing in it. Told together with that, the new one would be taken for the old.
 */
function leaveAnother(host: HTMLElement): Element | null {
  const line = emptiedBy(getSelection()!.getRangeAt(0));
  // A box that is one line itself is being written in: it stays, and what is written in it reaches the file by its id.
  if (!line || line.contains(host)) return null;
  const left = line.cloneNode(false) as Element;
  const id = getElementId(line);
  // The old words may come back nowhere. Once this line is gone, links find them by their element id.
  if (id && !left.id && linkGoals().has(id)) left.id = id;
  renewElementId(left);
  left.append(document.createElement('br'));
  changeAsStep('Cut', () => line.before(left));
  postToHost('change:begins');
  return left;
}

/** The line of which all is selected, and no other line in part. What was no more than a picture has no words to go with. */
function emptiedBy(range: Range): HTMLElement | null {
  const [first, last] = [lineOf(range.startContainer), lineOf(range.endContainer)];
  if (!first || !last || nextLineOf(range) || isBlank(first) || !caretAtBlockStart(range, first)) return null;
  const end = range.cloneRange();
  end.collapse(false);
  return caretAtBlockEnd(end, first.contains(last) ? first : last) ? first : null;
}

function takeWords(host: HTMLElement, left: Element | null): void {
  const selection = getSelection()!;
  const range = selection.getRangeAt(0);
  const next = nextLineOf(range);
  const first = lineOf(range.startContainer);
  const above = range.cloneRange();
  if (first) above.selectNodeContents(first);
  above.setEnd(range.startContainer, range.startOffset);
  const isWhole = next !== null && !above.toString();
  if (!deleteAcrossBlocks(host)) document.execCommand('delete');
  // A picture may stand beside the words.
  if (first?.isConnected && !isEmptyLine(first)) left?.remove();
  else if (left || (isWhole && first?.isConnected && next.isConnected)) {
    const holder = first!.parentElement;
    first!.remove();
    removeEmptied(holder, host);
    selection.collapse(left ?? next, 0);
  }
}

function nextLineOf(range: Range): HTMLElement | null {
  const [first, last] = [lineOf(range.startContainer), lineOf(range.endContainer)];
  if (!first || !last || first.contains(last) || last.contains(first)) return null;
  const into = range.cloneRange();
  into.setStart(last, 0);
  const holder = document.createElement('div');
  holder.append(into.cloneContents());
  return isEmptyLine(holder) ? last : null;
}

/** Cells stay where they are. */
function lineOf(node: Node): HTMLElement | null {
  const line = elementOf(node)?.closest<HTMLElement>(TEXT_BLOCKS) ?? null;
  return line?.closest('td, th, caption') ? null : line;
}
