/**
 * Deleting a selection that runs over several blocks of a text host. What is left of the first and the last joins, without
 * the styles that the browser would put on it; tables keep their cells, and blocks that can't be broken go whole or stay.
 */
import { FOOTNOTE_NOTE_ATTR } from '#shared/documents/document-markup.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { blocksInRange, nearestListBlock, TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { type TextPart, textsIn } from '../blocks/range-nodes.ts';
import { caretAtBlockEnd, caretAtBlockStart } from '../caret/block-edges.ts';
import {
  deleteRangeInHost,
  rangeAcrossKeptBlocks,
  rangeBesideLines,
  rangeOfLinkedLine,
} from '../caret/kept-blocks.ts';
import { lineThatEnds, wholeText } from '../caret/whole-text.ts';
import { isList, isRow } from '../lists/list-rows.ts';
import { BESIDE_TEXT, INNER_BLOCKS, isBlank } from '../session/text-hosts.ts';
import { cellAround, joinRows, SEEN } from './block-joins.ts';
import { removeEmptied, watchWrappers } from './emptied-blocks.ts';

/** Answers whether there was such a selection; any other is the browser's. */
export function deleteAcrossBlocks(host: HTMLElement): boolean {
  if (leaveMargins(host)) return true;
  leaveNextBlock(host);
  reachIntoTables(host);
  if (deleteAcrossNotes(host)) return true;
  if (selectionTouchesTableCell() && deleteAroundCells(host)) return true;
  const kept =
    rangeAcrossKeptBlocks(host, getSelection()) ??
    rangeBesideLines(host, getSelection()) ??
    rangeOfLinkedLine(host, getSelection());
  if (kept) deleteRangeInHost(host, kept);
  return kept !== null || collapseCrossBlockSelection(host);
}

/** Each note stays the one of its mark, and the footer what stands on every page. */
function deleteAcrossNotes(host: HTMLElement): boolean {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  if (!range || !host.contains(range.commonAncestorContainer)) return false;
  const { startContainer, startOffset, endContainer } = range;
  const [first, last] = [startContainer, endContainer].map((node) =>
    elementOf(node)?.closest(`${NOTE}, ${BESIDE_TEXT}`),
  );
  if (!first || !last || first === last) return false;
  deleteWords(range, host);
  if (first.contains(startContainer)) selection!.collapse(startContainer, startOffset);
  else selection!.collapse(first, 0);
  return true;
}

/**
 * A menu's "Select all" takes headers, footers and notes along. They are no part of the text; notes go with their marks. Answers
 * whether nothing of the text was selected from its end on: then the caret is there.
 */
export function leaveMargins(host: HTMLElement): boolean {
  const selection = getSelection();
  const range = selection?.rangeCount && !selection.isCollapsed ? selection.getRangeAt(0).cloneRange() : null;
  if (!range || !host.contains(range.commonAncestorContainer)) return false;
  const margins = [...host.querySelectorAll(`:scope > :is(${BESIDE_TEXT})`)].filter((el) =>
    range.intersectsNode(el),
  );
  const text = margins.length ? wholeText(host) : null;
  if (!text || margins.some((el) => el.contains(range.commonAncestorContainer))) return false;
  // Nothing of the text is selected: three clicks in the header reach to its first letter.
  const isBefore = range.compareBoundaryPoints(Range.START_TO_END, text) <= 0;
  if (isBefore || range.compareBoundaryPoints(Range.END_TO_START, text) > 0) return false;
  if (range.compareBoundaryPoints(Range.START_TO_START, text) < 0)
    range.setStart(text.startContainer, text.startOffset);
  if (range.compareBoundaryPoints(Range.END_TO_END, text) > 0) range.setEnd(text.endContainer, text.endOffset);
  selection!.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
  return range.collapsed;
}

/** Three clicks on a line select up to the table, the rule, the picture or the code below it, which isn't meant. */
function leaveNextBlock(host: HTMLElement): void {
  const selection = getSelection();
  const range = selection?.rangeCount && !selection.isCollapsed ? selection.getRangeAt(0).cloneRange() : null;
  if (!range || !host.contains(range.commonAncestorContainer)) return;
  const next = elementOf(range.endContainer)?.closest(TEXT_BLOCKS);
  const isCode = [next, elementOf(range.startContainer)?.closest(TEXT_BLOCKS)].some(
    (block) => block?.localName === 'pre',
  );
  if (next && !isCode && next !== host && host.contains(next)) return;
  while (range.endOffset === 0 && !range.endContainer.contains(range.startContainer))
    range.setEndBefore(range.endContainer);
  let above: Node | null = range.endContainer.childNodes[range.endOffset - 1] ?? null;
  while (above && (above instanceof Text ? !/\S/.test(above.data) : isOverlayElement(above)))
    above = above.previousSibling;
  if (!(above instanceof Element)) return;
  const line = lineThatEnds(above);
  if (!line || line.closest('[contenteditable="false"]')) return;
  range.setEnd(line, line.childNodes.length);
  if (range.collapsed) return;
  selection!.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
}

/** Ctrl+A selects from before a table that the text begins with. */
function reachIntoTables(host: HTMLElement): void {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  if (!range || !host.contains(range.commonAncestorContainer)) return;
  const above = range.startContainer.childNodes[range.startOffset];
  const below = range.endContainer.childNodes[range.endOffset - 1];
  if (above === below) return;
  const first = above instanceof HTMLTableElement ? cellsOf(above)[0] : null;
  const last = below instanceof HTMLTableElement ? cellsOf(below).at(-1) : null;
  if (first) range.setStart(first, 0);
  if (last) range.setEnd(last, last.childNodes.length);
  if (first || last)
    selection!.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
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
    const isOnlyBreak = () => !isBlank(first) && !textsIn(range).some(isSeen);
    const takesFromLast = !last.contains(first) && (selectedLengthIn(last, range) > 0 || isOnlyBreak());
    const between = siblingsBetween(first, last);
    const start = { node: range.startContainer, offset: range.startOffset };
    const dropEmptied = watchWrappers(first, last);
    range.deleteContents();
    for (const block of between) block.remove();
    dropEmptied(first);
    dropEmptied(last);
    let meet = first.contains(last) && start.node.isConnected ? start : endOf(first);
    if (takesFromLast && last.isConnected && givesWay(first, last)) {
      const holder = first.parentElement;
      first.remove();
      removeEmptied(holder, host);
      selection.collapse(last, 0);
      return true;
    }
    if (takesFromLast && last.isConnected) {
      const holder = last.parentElement;
      meet = joinRows(first, last);
      removeEmptied(holder, host);
    }
    if (isBlank(first) && !first.querySelector(`br, ${SEEN}`)) {
      first.replaceChildren(document.createElement('br'));
      meet = { node: first, offset: 0 };
    } else if (beginsWithRows(first)) {
      // What is typed next would go into the row below.
      first.prepend(document.createElement('br'));
      meet = { node: first, offset: 0 };
    }
    selection.collapse(meet.node, meet.offset);
    return true;
  } catch {
    // What was deleted so far must reach the shell and the history, so the press counts as taken.
    return true;
  }
}

/** A row that has lost all words above the rows below it. */
function beginsWithRows(row: Element): boolean {
  let node = row.firstChild;
  while (node instanceof Text && !/\S/.test(node.data)) node = node.nextSibling;
  return isRow(row) && node instanceof Element && isList(node);
}

/** All of its words are gone: what is left of the next line stays what it is, as behind an empty line. */
function givesWay(first: Element, last: Element): boolean {
  const isEmpty = isBlank(first) && !first.querySelector(SEEN);
  return isEmpty && !isBlank(last) && !isRow(first) && !first.contains(last) && !isRow(last);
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
 * Deletes a selection that begins or ends in a table cell and goes beyond it. A table that is selected from its first word to
 * its last, and more with it, goes whole; any other keeps its cells, and nothing is joined.
 */
export function deleteAroundCells(host: HTMLElement): boolean {
  const selection = getSelection();
  const [first, last] = endCells();
  if (!selection?.rangeCount || first === last) return false;
  const range = selection.getRangeAt(0).cloneRange();
  if (!host.contains(range.commonAncestorContainer)) return false;
  const { startContainer: start, startOffset } = range;
  let line: Element | null = null;
  if (outerTable(range.commonAncestorContainer, host)) {
    if (!deleteWords(range, host)) return false;
  } else {
    const end = range.cloneRange();
    end.collapse(false);
    let [above, below] = [first, last].map((cell) => outerTable(cell ?? null, host));
    if (above && first === cellsOf(above)[0] && caretAtBlockStart(range, above)) {
      range.setStartBefore(above);
      above = null;
    }
    // Three clicks on the line above reach into the first cell, which may be empty.
    if (
      below &&
      last === cellsOf(below).at(-1) &&
      caretAtBlockEnd(end, below) &&
      !isAtStartOfOnlyCell(end, below)
    ) {
      range.setEndAfter(below);
      below = null;
    }
    if (above) {
      const words = range.cloneRange();
      words.setEnd(above, above.childNodes.length);
      deleteWords(words, host);
      range.setStartAfter(above);
    }
    if (below) {
      const words = range.cloneRange();
      words.setStart(below, 0);
      deleteWords(words, host);
      range.setEndBefore(below);
    }
    line = deleteBetweenTables(range, host) ?? below?.querySelector('td, th') ?? null;
  }
  if (start !== host && host.contains(start)) {
    const length = start instanceof Text ? start.length : start.childNodes.length;
    selection.collapse(start, Math.min(startOffset, length));
  } else {
    selection.collapse(first?.isConnected ? first : (line ?? newLineAt(range)), 0);
  }
  return true;
}

/** All between two places, of which at most one is in a line. Answers the line. */
function deleteBetweenTables(range: Range, host: HTMLElement): HTMLElement | null {
  const line = [range.startContainer, range.endContainer]
    .map((node) => elementOf(node)?.closest<HTMLElement>(TEXT_BLOCKS))
    .find((block) => block && block !== host && host.contains(block));
  const dropEmptied = watchWrappers(line ?? null);
  range.deleteContents();
  if (!line?.isConnected) return null;
  dropEmptied(line);
  keepOpen(line);
  return line;
}

/** Deletes the selected words of each block. Cells stay. Answers whether there were any blocks. */
function deleteWords(range: Range, host: HTMLElement): boolean {
  const blocks = blocksInRange(range, host);
  const aboveOthers = wordsBesideBlocks(range, blocks);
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
    if (whole && !cellAround(block) && !block.closest(BESIDE_TEXT)) {
      block.remove();
      removeEmptied(holder, host);
    } else {
      keepOpen(block);
      // Without it, the result of a formula would come back by itself.
      if (isBlank(block)) for (const name of RESULT_ATTRS) block.removeAttribute(name);
    }
  }
  for (const { text, from, to } of aboveOthers) {
    const holder = text.parentElement!.closest(TEXT_BLOCKS);
    const dropEmptied = watchWrappers(holder);
    text.deleteData(from, to - from);
    if (holder) dropEmptied(holder);
  }
  return blocks.length > 0;
}

/** What is selected of a cell or row that holds other blocks as well, which is none of the blocks itself. */
function wordsBesideBlocks(range: Range, blocks: readonly Element[]): TextPart[] {
  const known = new Set<Element | null>(blocks);
  return textsIn(range).filter((part) => {
    const holder = part.text.parentElement!.closest(TEXT_BLOCKS);
    return isSeen(part) && holder?.querySelector(INNER_BLOCKS) && !known.has(holder);
  });
}

/** A line without a letter needs a break: it would have no height, and what is typed in it would go elsewhere. */
export function keepOpen(block: Element): void {
  if (isBlank(block) && !block.querySelector(`br, ${SEEN}`))
    block.replaceChildren(document.createElement('br'));
}

const RESULT_ATTRS = [GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error];
const NOTE = `[${FOOTNOTE_NOTE_ATTR}]`;

function outerTable(node: Node | null, host: Element): HTMLTableElement | null {
  let table: HTMLTableElement | null = null;
  for (let at = elementOf(node); at && at !== host; at = at.parentElement)
    if (at instanceof HTMLTableElement) table = at;
  return table;
}

function cellsOf(table: Element): Element[] {
  return [...table.querySelectorAll('td, th')];
}

function isAtStartOfOnlyCell(place: Range, table: Element): boolean {
  return cellsOf(table).length === 1 && caretAtBlockStart(place, table);
}

function newLineAt(place: Range): HTMLElement {
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  place.insertNode(line);
  return line;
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

function isSeen({ text, from, to }: TextPart): boolean {
  return /\S/.test(text.data.slice(from, to));
}

function endOf(block: Element): { node: Node; offset: number } {
  const last = block.lastChild;
  return last instanceof Text
    ? { node: last, offset: last.length }
    : { node: block, offset: block.childNodes.length };
}
