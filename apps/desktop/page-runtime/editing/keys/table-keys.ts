/** Tab in a table goes from cell to cell. */
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { sendReorderContentChanged } from '../../core/operations/changed-elements.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushUndo } from '../../core/operations/record-edit.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor } from '../session/text-hosts.ts';
import { startTextEditing, stopTextEditing, typedByRuntime } from '../session/text-session.ts';
import { tableTabStep } from '../tables/table-tab-step.ts';

/**
 * Goes to the next cell, or the one before, and selects what it holds. In a document the caret moves within the tab
 * that is being written in; on a free page each cell is opened for typing by itself.
 */
export function tabToTableCell(cell: HTMLTableCellElement, backwards: boolean): void {
  const table = cell.closest('table');
  if (!table) return;
  const host = caretContextFor(cell)?.container;
  if (host && host === editingElement) {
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

function select(next: HTMLTableCellElement | null, from: HTMLTableCellElement): void {
  const selection = getSelection();
  selection?.selectAllChildren(next ?? from);
  if (!next) selection?.collapseToEnd();
}
