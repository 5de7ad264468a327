/** A chart's figure in a sheet: which cells it is drawn from, and its drawing. */
import { columnName, type SheetBlock, sheetChartData } from '#shared/charts/sheet/chart-data.ts';
import { readSheetBlock } from '#shared/charts/sheet/read-block.ts';
import { renderSheetChart } from '#shared/charts/sheet/render.ts';
import {
  readSheetChart,
  SHEET_CHART_ATTR,
  type SheetChartColumn,
  type SheetChartSpec,
  sheetChartSize,
} from '#shared/charts/sheet/sheet-chart-spec.ts';
import { stripElementIdAttrs } from '#shared/page/editor-marks.ts';
import { colLetters, parseRange } from '#shared/sheets/formula/references.ts';
import type { GridRect } from '#shared/sheets/formula/values.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { domIO } from '../sheets/cells/dom-io.ts';
import { addressMapOf } from '../sheets/cells/table-views.ts';

export const SHEET_CHART = `figure[${SHEET_CHART_ATTR}]`;
export const SHEET_TAB = '[data-lx-sheet-tab]';

export function specOf(figure: Element): SheetChartSpec | null {
  return readSheetChart((name) => figure.getAttribute(name));
}

/**
 * The selector takes only a grid lying directly in the tab, so a table nested deeper is passed
 * over. Null when the figure is in no sheet tab or the tab has no such grid.
 */
export function gridOfChart(figure: Element): HTMLTableElement | null {
  const tab = figure.closest(SHEET_TAB);
  return tab?.querySelector<HTMLTableElement>(`:scope > table[${GRID_ATTRS.grid}]`) ?? null;
}

export function blockOf(table: HTMLTableElement, rect: GridRect): SheetBlock {
  return readSheetBlock(domIO, table, addressMapOf(table), rect);
}

/** From the first cell to the last row and column that hold text; null for an empty table. */
export function usedBox(table: HTMLTableElement): GridRect | null {
  // The end starts at -1, so that a table without text can be told from one with text in its first
  // cell alone. Text only in row 2, column 3 gives r1 2 and c1 3, while the start stays at 0, 0.
  const box = { r0: 0, c0: 0, r1: -1, c1: -1 };
  for (const [cell, { row, col }] of addressMapOf(table).anchor) {
    if (!cell.textContent?.trim() || cell.closest('tfoot')) continue;
    box.r1 = Math.max(box.r1, row);
    box.c1 = Math.max(box.c1, col);
  }
  return box.r1 < 0 ? null : box;
}

/** What the chart's editor lists. A range may be written wider than its table. */
export function columnsOf(figure: Element, { range, headers }: SheetChartSpec): SheetChartColumn[] {
  const [table, rect] = [gridOfChart(figure), parseRange(range)];
  if (!table || !rect) return [];
  // Only the range's first row is read, as its end row is set to its start. The default covers a
  // block without rows.
  const [head = []] = blockOf(table, { ...rect, r1: rect.r0 });
  return head.map((_, offset) => {
    const letter = colLetters(rect.c0 + offset);
    const name = headers ? columnName(range, head, offset) : letter;
    // In B2:D9 without headers, offset 1 has the bare letter C for a name and is listed as Column
    // C.
    return { offset, letter, name: name === letter ? `Column ${letter}` : name };
  });
}

/** Answers whether the drawing was another one. What can't be read keeps its last drawing. */
export function drawSheetChart(figure: HTMLElement): boolean {
  const [spec, table] = [specOf(figure), gridOfChart(figure)];
  const rect = spec && parseRange(spec.range);
  if (!spec || !table || !rect) return false;
  const { width, height } = sizeOf(figure);
  const svg = renderSheetChart(sheetChartData(blockOf(table, rect), spec), spec, width - 2, height - 2);
  const drawing = document.createElement('template');
  drawing.innerHTML = svg;
  // The new markup went through a template, so both sides are text that the browser wrote, and ids
  // given to elements in the page make no difference. An equal drawing leaves the nodes in place.
  if (stripElementIdAttrs(figure.innerHTML) === drawing.innerHTML) return false;
  figure.replaceChildren(drawing.content);
  return true;
}

/** With all that it needs where the page's styles are not. */
export function pictureOfChart(figure: HTMLElement): HTMLImageElement {
  const { width, height } = sizeOf(figure);
  // A copy, as the attributes set below must not land on the chart in the page. The figure has to
  // be drawn already: without an svg this throws.
  const drawing = figure.querySelector('svg')!.cloneNode(true) as SVGElement;
  const look = { width, height, style: 'background: #fff; font-family: Inter, system-ui, sans-serif' };
  for (const [name, value] of Object.entries(look)) drawing.setAttribute(name, String(value));
  const markup = stripElementIdAttrs(new XMLSerializer().serializeToString(drawing));
  const picture = document.createElement('img');
  // Encoded, as a bare # like the one in the background colour would end the image's data and
  // begin a fragment.
  picture.src = `data:image/svg+xml,${encodeURIComponent(markup)}`;
  picture.alt = drawing.getAttribute('aria-label') ?? '';
  return picture;
}

export function sizeOf({ style }: HTMLElement): { width: number; height: number } {
  return sheetChartSize(style.width, style.height);
}
