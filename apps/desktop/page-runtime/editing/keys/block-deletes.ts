/**
 * Deleting a selection that runs over several blocks of a text host. What is left of the first and the last joins, without
 * the styles that the browser would put on it; tables keep their cells, and blocks that can't be broken go whole or stay.
 */
import { blocksInRange, nearestListBlock } from '../blocks/chosen-blocks.ts';
import { deleteRangeInHost, rangeAcrossKeptBlocks } from '../caret/kept-blocks.ts';
import { isBlank } from '../session/text-hosts.ts';
import { cellAround, joinRows } from './block-joins.ts';
import { removeEmptied, watchWrappers } from './emptied-blocks.ts';

/** Answers whether there was such a selection; any other is the browser's. */
export function deleteAcrossBlocks(host: HTMLElement): boolean {
  const kept = rangeAcrossKeptBlocks(host, getSelection());
  if (kept) {
    deleteRangeInHost(host, kept);
    return true;
  }
  return (selectionTouchesTableCell() && deleteAroundCells(host)) || collapseCrossBlockSelection(host);
}

/** Deletes a selection that begins in one block and ends in another, and joins what is left of the two. */
export function collapseCrossBlockSelection(host: HTMLElement): boolean {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return false;
  const range = selection.getRangeAt(0);
  if (!host.contains(range.startContainer) || !host.contains(range.endContainer)) return false;
  const first = nearestListBlock(range.startContainer);
  const last = nearestListBlock(range.endContainer);
  if (!first || !last || first === last || first === host || last === host) return false;
  if (!host.contains(first) || !host.contains(last)) return false;
  try {
    // Words that stand behind a list in its cell or row stay there.
    const takesFromLast = !last.contains(first) && selectedLengthIn(last, range) > 0;
    const between = siblingsBetween(first, last);
    const start = { node: range.startContainer, offset: range.startOffset };
    const dropEmptied = watchWrappers(first, last);
    range.deleteContents();
    for (const block of between) block.remove();
    dropEmptied(first);
    dropEmptied(last);
    let meet = first.contains(last) && start.node.isConnected ? start : endOf(first);
    if (takesFromLast && last.isConnected) {
      const holder = last.parentElement;
      meet = joinRows(first, last);
      removeEmptied(holder, host);
    }
    if (isBlank(first) && !first.querySelector('br, img')) {
      first.replaceChildren(document.createElement('br'));
      meet = { node: first, offset: 0 };
    }
    selection.collapse(meet.node, meet.offset);
    return true;
  } catch {
    // What was deleted so far must reach the shell and the history, so the press counts as taken.
    return true;
  }
}

/** The selection starts or ends inside a table cell. */
export function selectionTouchesTableCell(): boolean {
  return endCells().some((cell) => cell !== null);
}

function endCells(): (HTMLTableCellElement | null)[] {
  const selection = getSelection();
  if (!selection?.rangeCount) return [];
  const { startContainer, endContainer } = selection.getRangeAt(0);
  return [startContainer, endContainer].map(cellAround);
}

/**
 * Deletes the words of a selection that begins or ends in a table cell and goes beyond it. The table keeps its cells, and
 * nothing is joined.
 */
export function deleteAroundCells(host: HTMLElement): boolean {
  const selection = getSelection();
  const [first, last] = endCells();
  if (!selection?.rangeCount || first === last) return false;
  const range = selection.getRangeAt(0);
  const blocks = blocksInRange(range, host);
  if (!blocks.length) return false;
  const caret = { node: range.startContainer, offset: range.startOffset };
  const parts = blocks.map((block) => {
    const part = document.createRange();
    part.selectNodeContents(block);
    const whole =
      range.comparePoint(block, 0) === 0 && range.comparePoint(block, block.childNodes.length) === 0;
    if (block.contains(range.startContainer)) part.setStart(range.startContainer, range.startOffset);
    if (block.contains(range.endContainer)) part.setEnd(range.endContainer, range.endOffset);
    return { block, part, whole };
  });
  for (const { block, part, whole } of parts) {
    const dropEmptied = watchWrappers(block);
    part.deleteContents();
    dropEmptied(block);
    const holder = block.parentElement;
    if (whole && !cellAround(block)) {
      block.remove();
      removeEmptied(holder, host);
    } else if (isBlank(block) && !block.querySelector('br, img')) {
      block.replaceChildren(document.createElement('br'));
    }
  }
  const left = blocks.find((block) => block.isConnected) ?? host;
  if (left.contains(caret.node)) selection.collapse(caret.node, caret.offset);
  else selection.collapse(left, 0);
  return true;
}

function selectedLengthIn(last: Element, range: Range): number {
  try {
    const part = range.cloneRange();
    part.setStart(last, 0);
    return part.toString().length;
  } catch {
    return 1;
  }
}

function siblingsBetween(first: Element, last: Element): Element[] {
  const between: Element[] = [];
  for (let next = first.nextElementSibling; next; next = next.nextElementSibling) {
    if (next === last) return between;
    between.push(next);
  }
  return [];
}

function endOf(block: Element): { node: Node; offset: number } {
  const last = block.lastChild;
  return last instanceof Text
    ? { node: last, offset: last.length }
    : { node: block, offset: block.childNodes.length };
}
