/** In a table, Tab goes from cell to cell, and the arrows up and down stay in their column. */

import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushUndo } from '../../core/operations/record-edit.ts';
import { sendReorderContentChanged } from '../../core/operations/report-reorder.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { nearestListBlock, TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { caretAtBlockEnd, caretAtBlockStart } from '../caret/block-edges.ts';
import { caretRect } from '../caret/caret-clearance.ts';
import { isBesideLines } from '../caret/line-at-caret.ts';
import { entersMargin } from '../caret/text-ends.ts';
import { showCaret } from '../clipboard/place-pasted.ts';
import { editingElement, hooksOf } from '../session/editing-state.ts';
import {
  BESIDE_TEXT,
  caretContextFor,
  isBlank,
  isCaretTextHost,
  isTextLeafBlock,
} from '../session/text-hosts.ts';
import { startTextEditing, stopTextEditing, typedByRuntime } from '../session/text-session.ts';
import { slotsOf } from '../tables/table-slots.ts';
import { tableTabStep } from '../tables/table-tab-step.ts';
import { bareCaretIn, cellAround, nextAuthored, previousAuthored } from './block-joins.ts';

/**
 * Goes to the next cell, or the one before, and selects what it holds. In a document the caret moves within the tab
 * that is being written in; on a free page each cell is opened for typing by itself.
 */
export function tabToTableCell(cell: HTMLTableCellElement, backwards: boolean): void {
  const table = cell.closest('table');
  if (!table) return;
  const host = caretContextFor(cell)?.container;
  if (host && host === editingElement) {
    // What was written in a cell is a step of its own, however quickly a table is filled in.
    hooksOf(host).__veskaruneCheckpointFlush?.();
    const step = tableTabStep(cell, backwards, ELEMENT_ID_ATTRS);
    if (step?.addedRow) typedByRuntime(host, 'insertParagraph');
    select(step?.next ?? null, cell);
    return;
  }
  stopTextEditing();
  const elementSelector = buildCssSelector(table);
  const before = table.innerHTML;
  const step = tableTabStep(cell, backwards, ELEMENT_ID_ATTRS);
  if (step?.addedRow) {
    getOrAssignElementId(step.addedRow);
    assignIdsToDescendants(step.addedRow);
    const inner = (html: string) => `<PARENT_INNER>${stripTransientEditorChrome(html)}`;
    pushUndo({ elementSelector, previousHTML: inner(before), newHTML: inner(table.innerHTML) });
    sendReorderContentChanged(table, before);
  }
  deselectElement();
  startTextEditing(step?.next ?? cell);
  select(step?.next ?? null, cell);
}

/**
 * The browser would go through all cells of a row, and from the last one to whatever is next. Answers false while the cell has another
 * line to go to, or one below or above the table is the next.
 */
export function arrowToTableRow(cell: HTMLTableCellElement, host: HTMLElement, up: boolean): boolean {
  const selection = getSelection()!;
  const table = cell.closest('table')!;
  if (!selection.isCollapsed || !host.contains(table)) return false;
  const { startContainer, startOffset } = selection.getRangeAt(0);
  const x = (caretRect(selection) ?? cell.getBoundingClientRect()).left;
  selection.modify('move', up ? 'backward' : 'forward', 'line');
  const landed = elementOf(selection.anchorNode);
  const line = landed?.closest(TEXT_BLOCKS);
  // Another table, or what stands on every page.
  const isElsewhere = [cellAround(landed), landed?.closest(BESIDE_TEXT)].some(
    (el) => el && !el.contains(table),
  );
  selection.collapse(startContainer, startOffset);
  if (cell.contains(landed) || (line && isLine(line) && !isElsewhere)) return false;
  const next = lineBeyond(cell, host, up, x);
  if (next) selection.collapse(next, up && !isBlank(next) ? next.childNodes.length : 0);
  showCaret();
  return true;
}

/** The browser stops once more right beside a table, where there is no line. */
export function arrowPastTable(host: HTMLElement, left: boolean): boolean {
  const selection = getSelection();
  const caret = isCaretTextHost(host) ? bareCaretIn(host) : null;
  const block = caret && nearestListBlock(caret.startContainer);
  if (!selection || !caret || !block || !(caretAtBlockStart(caret, block) || caretAtBlockEnd(caret, block)))
    return false;
  const step = () => selection.modify('move', left ? 'left' : 'right', 'character');
  const { startContainer, startOffset } = caret;
  step();
  if (isBesideLines(host)) step();
  if (entersMargin(startContainer, selection.focusNode)) selection.collapse(startContainer, startOffset);
  showCaret();
  return true;
}

/** The cell of the next row that is shown, or where the text goes on beside the table. */
function lineBeyond(cell: HTMLTableCellElement, host: HTMLElement, up: boolean, x: number): Element | null {
  const table = cell.closest('table')!;
  const { rows, at, anchor } = slotsOf(table);
  const step = up ? -1 : 1;
  let r = rows.indexOf(cell.parentElement as HTMLTableRowElement) + (up ? -1 : cell.rowSpan || rows.length);
  while (rows[r]?.hidden) r += step;
  const next = at[r]?.find((each) => each && spans(each, x)) ?? at[r]?.[anchor.get(cell)?.col ?? 0];
  if (next) return next;
  const beside = up ? previousAuthored : nextAuthored;
  for (
    let around: Element = table;
    !around.matches(BESIDE_TEXT) && around !== host;
    around = around.parentElement!
  ) {
    if (around.matches('td, th')) return lineBeyond(around as HTMLTableCellElement, host, up, x);
    for (let part = beside(around); part; part = beside(part)) {
      const line = lineIn(part, up);
      if (line) return sameColumn(line, cell.cellIndex);
    }
  }
  return null;
}

/** The first line in a part of the text, or the last one; null where nobody can write. */
function lineIn(part: Element, last: boolean): Element | null {
  const lines = [part, ...part.querySelectorAll(TEXT_BLOCKS)].filter(isLine);
  return (last ? lines.at(-1) : lines[0]) ?? null;
}

/** Whether somebody can write there, and sees it. */
function isLine(el: Element): boolean {
  const holdsWords = isTextLeafBlock(el) ? el.matches(TEXT_BLOCKS) || !isBlank(el) : el.localName === 'li';
  const isClosed = el.closest('[contenteditable]')?.getAttribute('contenteditable') === 'false';
  return holdsWords && !isClosed && el.checkVisibility();
}

function sameColumn(line: Element, column: number): Element {
  const row = cellAround(line)?.closest('tr');
  return row?.cells[Math.min(column, row.cells.length - 1)] ?? line;
}

function spans(cell: Element, x: number): boolean {
  const { left, right } = cell.getBoundingClientRect();
  return left <= x && x < right;
}

function select(next: HTMLTableCellElement | null, from: HTMLTableCellElement): void {
  const selection = getSelection();
  selection?.selectAllChildren(next ?? from);
  if (!next) selection?.collapseToEnd();
}
