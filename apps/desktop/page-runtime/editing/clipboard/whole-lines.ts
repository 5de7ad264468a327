/**
 * A selection that reaches down to the start of the next line, as three clicks make it, means the lines above and their
 * ends: the next line is no part of it. Whole lines that go elsewhere leave no empty one behind.
 */
import { isCommented } from '../../core/comments/comment-marks.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { deleteAcrossBlocks } from '../keys/block-deletes.ts';
import { removeEmptied } from '../keys/emptied-blocks.ts';
import { INNER_BLOCKS } from '../session/text-hosts.ts';
import { leaveAnother, noteCut } from './cut-lines.ts';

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

/** Deletes what is selected, because it goes elsewhere. */
export function takeSelected(host: HTMLElement): void {
  takeWords(host);
  noteCut();
}

function takeWords(host: HTMLElement): void {
  const selection = getSelection()!;
  const range = selection.getRangeAt(0);
  const whole = wholeLine(range);
  const commented = whole && isCommented(whole) ? whole : null;
  const next = nextLineOf(range);
  const first = lineOf(range.startContainer);
  const above = range.cloneRange();
  if (first) above.selectNodeContents(first);
  above.setEnd(range.startContainer, range.startOffset);
  const isWhole = next !== null && !above.toString();
  if (!deleteAcrossBlocks(host)) document.execCommand('delete');
  // A box that is one line itself is being written in: it stays, and what is written in it reaches the file by its id.
  if (commented?.isConnected && !commented.contains(host)) leaveAnother(commented);
  if (!isWhole || !first?.isConnected || !next.isConnected || !isEmptyLine(first)) return;
  const holder = first.parentElement;
  first.remove();
  removeEmptied(holder, host);
  selection.collapse(next, 0);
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
