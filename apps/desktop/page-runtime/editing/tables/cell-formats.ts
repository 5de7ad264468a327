/** The look of cells: fill, alignment, borders and wrapping, as styles of their own. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { dropEmptyStyle, stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushFormatChange } from '../../core/operations/record-edit.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor } from '../session/text-hosts.ts';
import { besideTyping, changeAsStep } from '../session/text-session.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { queryFormattingState } from '../toolbar/formatting-report.ts';
import { grids } from './grid-neighbour.ts';
import { cellsInScope, commandCell } from './table-cells.ts';

/**
 * Every command listed here ends in one handler, which finds the cells in scope and writes inline
 * styles onto them. The change is then recorded in one of two ways: as a step of the open text if
 * that text holds the cell, otherwise by comparing the markup of the table's parent before and
 * after. The toolbar's state is queried last, once the new styles are in place.
 */
export const CELL_FORMAT_OPS = [
  'cellFill',
  'cellAlign',
  'cellValign',
  'cellBorderTop',
  'cellBorderRight',
  'cellBorderBottom',
  'cellBorderLeft',
  'cellBorderAll',
  'cellBorderNone',
  'cellWrap',
] as const;

/**
 * One function serves all the names and tells them apart by `action.command`, so a new name also
 * needs its case in `formatCell`.
 */
export const CELL_FORMAT_COMMANDS: ToolbarCommands = Object.fromEntries(
  CELL_FORMAT_OPS.map((name) => [name, formatCellsInScope]),
);

const DEFAULT_BORDER = '1px solid #5f6368';

function formatCellsInScope(action: ToolbarAction): void {
  const cell = commandCell(action.target);
  if (!cell || blockedByReadOnly()) return;
  const cells = cellsInScope(cell, action.scope);
  const format = () => {
    // Runs inside `format`, so that keeping spare cells falls into the same step as their new
    // look. Taking a look away keeps none.
    if (action.value !== 'none' && action.command !== 'cellBorderNone') grids.keepSpareCells(cells);
    for (const each of cells) {
      formatCell(each, action);
      // Clearing the last property leaves an empty style attribute, which would count as a change
      // of markup.
      dropEmptyStyle(each);
    }
  };
  const host = caretContextFor(cell)?.container;
  // In a document the cells alone are recorded, not all the text around their table.
  if (host && host === editingElement) changeAsStep(action.command, format);
  else formatContainer(cell.closest('table')?.parentElement ?? document.body, action.command, format);
  queryFormattingState();
}

function formatContainer(container: HTMLElement, command: string, format: () => void): void {
  besideTyping(() => {
    const before = container.innerHTML;
    format();
    // Cells that already look as asked leave the markup equal, so nothing is recorded or reported.
    if (container.innerHTML === before) return;
    pushFormatChange(container, stripTransientEditorChrome(before), undefined, command);
    sendContentChanged(buildCssSelector(container));
  });
}

function formatCell({ style }: HTMLTableCellElement, { command, value }: ToolbarAction): void {
  // A missing or empty value and 'default' give the default line; 'none' passes through, so
  // 'cellBorderTop' then writes `border-top: none`.
  const line = value && value !== 'default' ? value : DEFAULT_BORDER;
  switch (command) {
    case 'cellFill':
      // An empty string removes the inline property, so stylesheets decide again.
      style.backgroundColor = value && value !== 'none' ? value : '';
      break;
    case 'cellAlign':
      style.textAlign = value ?? '';
      break;
    case 'cellValign':
      style.verticalAlign = value ?? '';
      break;
    case 'cellWrap':
      style.whiteSpace = value === 'wrap' ? 'pre-wrap' : '';
      break;
    case 'cellBorderTop':
      style.borderTop = line;
      break;
    case 'cellBorderRight':
      style.borderRight = line;
      break;
    case 'cellBorderBottom':
      style.borderBottom = line;
      break;
    case 'cellBorderLeft':
      style.borderLeft = line;
      break;
    case 'cellBorderAll':
      style.border = line;
      break;
    case 'cellBorderNone':
      // The empty entry yields `border`, '-top' yields `border-top`.
      for (const side of ['', '-top', '-right', '-bottom', '-left']) style.removeProperty(`border${side}`);
  }
}
