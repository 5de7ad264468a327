/** How wide the columns of a sheet are. The widths stand on the table's column elements. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { bodyCells, isSheetHead } from '../cells/table-views.ts';
import { paintGridSelection } from '../selection/overlay.ts';
import { colFor, keepToWidths } from './column-elements.ts';
import { sheetTables } from './pads.ts';

export const SHEET_FIT_SAVE_MAX_ROWS = 2000;
/** So wide is a column that nobody has made wider or narrower. */
export const FITTED_FROM_PX = 104;
const FITTED_MOST_PX = 360;
const EMPTY_PX = 100;
const EXACT_LETTERS = '[data-lx-sheet-tab] > table { text-rendering: geometricPrecision; }';

/**
 * Measures letters as they are on paper and on other computers. Some screens put each of them on whole pixels: a column that
 * just fits there would cut its texts elsewhere.
 */
export function asOnPaper<T>(measure: () => T): T {
  const style = chromeStyle('lx-sheet-measure', 'sheet-measure', EXACT_LETTERS);
  try {
    return measure();
  } finally {
    style.remove();
  }
}

/** So wide that the longest text of the column fits. */
export function fitWidth(table: HTMLTableElement, index: number, maxRows = Number.POSITIVE_INFINITY): number {
  let [widest, rows] = [0, 0];
  const range = document.createRange();
  for (const row of table.rows) {
    if (isSheetHead(row)) continue;
    if (rows++ >= maxRows) break;
    const cell = bodyCells(row)[index];
    if (!cell?.textContent?.trim() || cell.colSpan > 1) continue;
    range.selectNodeContents(cell);
    const { paddingLeft, paddingRight } = getComputedStyle(cell);
    const space = (Number.parseFloat(paddingLeft) || 6) + (Number.parseFloat(paddingRight) || 6);
    widest = Math.max(widest, Math.ceil(range.getBoundingClientRect().width + space + 4));
  }
  return widest || EMPTY_PX;
}

/**
 * Fits the columns of sheets that bring no widths with them. `isOpening`: the widths are saved with the page. Whoever only turns to
 * another tab changes nothing.
 */
export function autoFitSheetColumns(isOpening = true): void {
  if (__EDITOR_READONLY) return;
  for (const table of sheetTables()) {
    if (hasWidths(table)) continue;
    const first = [...table.rows].find((row) => !isSheetHead(row) && !row.hasAttribute(SHEET_PAD_ATTR));
    if (!first || !table.offsetWidth) continue;
    const count = [...first.cells].filter(
      (cell) => !isSheetHead(cell) && !cell.hasAttribute(SHEET_PADCOL_ATTR),
    ).length;
    const widths = asOnPaper(() =>
      Array.from({ length: count }, (_, at) => Math.min(fitWidth(table, at, 200), FITTED_MOST_PX)),
    );
    if (widths.every((width) => width <= FITTED_FROM_PX)) continue;
    const isSaved = isOpening && table.rows.length <= SHEET_FIT_SAVE_MAX_ROWS;
    const before = isSaved ? table.outerHTML : null;
    setWidths(table, widths);
    if (before === null) {
      const id = getElementId(table);
      if (id) shownWidths.set(id, widths);
    } else if (before !== table.outerHTML) {
      emitOperation(buildElementReplaceOp(table, before, 'Grid'));
      sendContentChanged(buildCssSelector(table));
    }
  }
  paintGridSelection();
}

/** New content knows nothing of widths that were never saved. */
export function keepShownWidths(): void {
  if (!shownWidths.size) return;
  for (const table of sheetTables()) {
    const widths = shownWidths.get(getElementId(table) ?? '');
    if (widths && !hasWidths(table)) setWidths(table, widths);
  }
}

/** By the table's id. */
const shownWidths = new Map<string, readonly number[]>();

function hasWidths(table: HTMLTableElement): boolean {
  const cols = [...table.querySelectorAll<HTMLElement>(':scope > colgroup > col')];
  return cols.some((col) => !col.hasAttribute(OVERLAY_ATTR) && col.style.width);
}

function setWidths(table: HTMLTableElement, widths: readonly number[]): void {
  keepToWidths(table);
  for (const [at, width] of widths.entries())
    if (width > FITTED_FROM_PX) colFor(table, at).style.width = `${width}px`;
}
