/**
 * The columns of a table in a document are made wider and narrower by the border between them; the table keeps its own
 * width. Each has a share of that, on its column element.
 */

import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { chromeStyle, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { besideTyping } from '../../editing/session/text-session.ts';
import { oneColPerColumn } from '../../editing/tables/table-structure.ts';
import { documentCellAt } from '../selection/document-blocks.ts';
import { formulaEditCell } from '../selection/selection-state.ts';
import { passOverClick, whenGivenUp } from './passed-click.ts';
import { columnsNow } from './past-widths.ts';
import { RESIZE_ATTR } from './resize-mark.ts';

export interface ColumnBorder {
  table: HTMLTableElement;
  /** The column before it. */
  index: number;
  widths: number[];
}

export function installDocumentColumns(): void {
  document.addEventListener('pointerdown', maybeBeginDocColumnResize, true);
}

export function docColumnBorderAt(target: EventTarget | null, x: number): ColumnBorder | null {
  const table = documentCellAt(target)?.closest('table');
  if (!table || __EDITOR_READONLY || !docShellOn || isOverlayElement(table)) return null;
  const edges = columnEdges(table);
  const index = (edges ?? []).findIndex((edge, at) => at > 0 && Math.abs(edge - x) <= NEAR_PX) - 1;
  // The table's own edge ends no column for another one.
  if (!edges || index < 0 || index >= edges.length - 2) return null;
  chromeStyle('lx-doc-columns', 'column-resize', LOOK);
  return { table, index, widths: edges.slice(1).map((edge, at) => Math.abs(edge - edges[at]!)) };
}

/** Where its columns begin, and where the last one ends; null when no row shows that. */
export function columnEdges(table: HTMLTableElement): number[] | null {
  let row: HTMLTableRowElement | null = null;
  for (const each of table.rows) {
    if (each.cells.length > (row?.cells.length ?? 1) && [...each.cells].every(({ colSpan }) => colSpan === 1))
      row = each;
  }
  if (!row) return null;
  const boxes = Array.from(row.cells, (cell) => cell.getBoundingClientRect());
  return getComputedStyle(table).direction === 'rtl'
    ? [boxes[0]!.right, ...boxes.map(({ left }) => left)]
    : [boxes[0]!.left, ...boxes.map(({ right }) => right)];
}

/** What the column before a border wins, the one behind it loses. */
export function shareBorder(widths: readonly number[], index: number, by: number): number[] {
  const [before, behind] = [widths[index]!, widths[index + 1]!];
  const moved = Math.min(Math.max(by, Math.min(0, LEAST_PX - before)), Math.max(0, behind - LEAST_PX));
  return widths.with(index, before + moved).with(index + 1, behind - moved);
}

export function writeColumnShares(table: HTMLTableElement, widths: readonly number[]): void {
  let group = table.querySelector(':scope > colgroup');
  if (!group) {
    group = document.createElement('colgroup');
    table.prepend(group);
  }
  while (oneColPerColumn(group).length < widths.length) group.append(document.createElement('col'));
  const total = widths.reduce((sum, width) => sum + width, 0) || 1;
  for (const [at, width] of widths.entries())
    oneColPerColumn(group)[at]!.style.width = `${((width / total) * 100).toFixed(2)}%`;
}

const NEAR_PX = 4;
const LEAST_PX = 32;
const LOOK = `[${RESIZE_ATTR}="col"] [data-lx-doc-tab] table * { cursor: col-resize !important; }`;

function maybeBeginDocColumnResize(event: PointerEvent): void {
  // While a formula is typed, a press writes the cell under it.
  if (event.button !== 0 || event.pointerType === 'touch' || formulaEditCell) return;
  const border = docColumnBorderAt(event.target, event.clientX);
  if (!border || isElementLockedByAI(border.table)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  const { table, index, widths } = border;
  const before = table.outerHTML;
  const putBack = columnsNow(table);
  const ownWidth = table.offsetWidth;
  const forward = getComputedStyle(table).direction === 'rtl' ? -1 : 1;
  const end = new AbortController();
  const { signal } = end;
  addEventListener(
    'pointermove',
    ({ clientX }) => {
      writeColumnShares(table, shareBorder(widths, index, (clientX - event.clientX) * forward));
      // Shares of a table that is as wide as its words would make it as wide as the page.
      if (Math.abs(table.offsetWidth - ownWidth) > 1 && !table.style.width) table.style.width = `${ownWidth}px`;
    },
    { signal, capture: true },
  );
  const stop = () => {
    end.abort();
    document.documentElement.removeAttribute(RESIZE_ATTR);
    passOverClick();
    if (!table.isConnected || table.outerHTML === before) return;
    besideTyping(() => pushElementReplace(table, before, undefined, 'Resize column'));
    sendContentChanged(buildCssSelector(table));
  };
  addEventListener('pointerup', stop, { signal });
  whenGivenUp(signal, () => {
    putBack();
    stop();
  });
}
