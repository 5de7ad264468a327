/** In a table, Tab goes from cell to cell, and the arrows up and down stay in their column. */

import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushUndo } from '../../core/operations/record-edit.ts';
import { sendReorderContentChanged } from '../../core/operations/report-reorder.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { caretAtBlockEnd, caretAtBlockStart } from '../caret/block-edges.ts';
import { caretRect } from '../caret/caret-clearance.ts';
import { giveCaretLine, isBesideLines } from '../caret/line-at-caret.ts';
import { entersMargin } from '../caret/text-ends.ts';
import { showCaret } from '../clipboard/place-pasted.ts';
import { editingElement, hooksOf } from '../session/editing-state.ts';
import { BESIDE_TEXT, caretContextFor, isCaretTextHost } from '../session/text-hosts.ts';
import { startTextEditing, stopTextEditing, typedByRuntime } from '../session/text-session.ts';
import { ownRows } from '../tables/table-slots.ts';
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

/** The browser would go through all cells of a row. Answers false while the cell has another line to go to. */
export function arrowToTableRow(cell: HTMLTableCellElement, host: HTMLElement, up: boolean): boolean {
  const selection = getSelection()!;
  const table = cell.closest('table')!;
  if (!selection.isCollapsed || !host.contains(table)) return false;
  const { startContainer, startOffset } = selection.getRangeAt(0);
  const x = (caretRect(selection) ?? cell.getBoundingClientRect()).left;
  selection.modify('move', up ? 'backward' : 'forward', 'line');
  const rows = ownRows(table);
  const rowIndex = rows.indexOf(cell.parentElement as HTMLTableRowElement) + (up ? -1 : cell.rowSpan);
  const landed = cellAround(selection.anchorNode);
  if (landed && table.contains(landed) && !cell.contains(landed)) {
    const next = [...(rows[rowIndex]?.cells ?? [])].find((each) => spans(each, x));
    const beside = next ?? (up ? previousAuthored(table) : nextAuthored(table));
    // In the footer, the next words would stand on every page.
    if (beside && !beside.matches(BESIDE_TEXT)) selection.collapse(beside, up ? beside.childNodes.length : 0);
    else selection.collapse(startContainer, startOffset);
    // A list begins with a row, not with a place for words.
    if (beside?.matches('ul, ol')) giveCaretLine(host);
    showCaret();
    return true;
  }
  selection.collapse(startContainer, startOffset);
  return false;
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

function spans(cell: Element, x: number): boolean {
  const { left, right } = cell.getBoundingClientRect();
  return left <= x && x < right;
}

function select(next: HTMLTableCellElement | null, from: HTMLTableCellElement): void {
  const selection = getSelection();
  selection?.selectAllChildren(next ?? from);
  if (!next) selection?.collapseToEnd();
}
