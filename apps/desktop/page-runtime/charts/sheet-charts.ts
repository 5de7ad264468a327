/**
 * The charts that float over a sheet's cells. One at a time is selected; it is moved, resized, edited and deleted, each as
 * one undo step, and every chart is drawn again when cells have changed.
 */
import { guessSheetChart } from '#shared/charts/sheet/guess.ts';
import {
  CHART_SIZE,
  readSheetChart,
  type SheetChartEdit,
  type SheetChartSpec,
  sheetChartAttrs,
} from '#shared/charts/sheet/sheet-chart-spec.ts';
import { rangeText } from '#shared/sheets/formula/references.ts';
import type { CellAddress, GridRect } from '#shared/sheets/formula/values.ts';
import { GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { __asInternal, elementOf } from '../core/frame/runtime-chrome.ts';
import { tellSelector } from '../core/identity/told-selectors.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { domIO } from '../sheets/cells/dom-io.ts';
import { rowZonesOf } from '../sheets/cells/row-zones.ts';
import { addressMapOf } from '../sheets/cells/table-views.ts';
import { parseGridFreeze } from '../sheets/view/frozen-panes.ts';
import { CHROME_KIND, createChartChrome, MENU_KIND } from './chart-chrome.ts';
import { type ChartHandle, dragChart } from './chart-drags.ts';
import { blockOf, columnsOf, drawSheetChart, SHEET_CHART, SHEET_TAB, specOf, usedBox } from './sheet-figure.ts';

export interface SheetChartServices {
  overlayAttr: string;
  activeCell(): HTMLTableCellElement | null;
  /** In reading order. */
  selectedCells(): HTMLTableCellElement[];
  positionOf(cell: HTMLTableCellElement): CellAddress | null;
  toast(message: string): void;
  insertOp(container: Element, figure: Element): void;
  deleteOp(figure: Element): void;
  /** The figure was moved or resized. */
  placeOp(figure: Element, before: string): void;
  /** The figure has another description. */
  replaceOp(figure: Element, before: string, label: string): void;
  /** These were drawn anew because cells had changed; that is no edit. */
  redrawn(figures: HTMLElement[]): void;
  toHost(edit: SheetChartEdit): void;
}

export interface SheetCharts {
  /** Answers false where no chart can stand. */
  insert(): boolean;
  update(selector: string, spec: SheetChartSpec): void;
  /** Answers whether the press was for a chart. */
  onPointerDown(event: PointerEvent): boolean;
  onKey(event: KeyboardEvent): boolean;
  selected(): HTMLElement | null;
  deselect(): void;
  refreshSoon(): void;
}

export function createSheetCharts(services: SheetChartServices): SheetCharts {
  /** An undo puts another element in the place of the figure. */
  let selectedId: string | null = null;
  let following: AbortController | null = null;
  let refreshing = 0;
  const chrome = createChartChrome({
    edit: () => tellHost(selected()),
    delete() {
      const figure = selected();
      deselect();
      if (!figure) return;
      services.deleteOp(figure);
    },
  });

  const selected = () => {
    const figure = selectedId ? document.getElementById(selectedId) : null;
    return figure?.matches(SHEET_CHART) ? figure : null;
  };
  const placeChrome = () => chrome.place(selected());
  const reveal = (figure: HTMLElement | null) => {
    __asInternal(() => figure?.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' }));
    placeChrome();
  };
  const select = (figure: HTMLElement) => {
    figure.id ||= freshId();
    selectedId = figure.id;
    if (!following) {
      following = new AbortController();
      const { signal } = following;
      document.addEventListener('scroll', placeChrome, { signal, capture: true, passive: true });
      // Its editor opens beside the sheet and leaves less room.
      addEventListener('resize', () => reveal(selected()), { signal });
    }
    placeChrome();
  };
  const deselect = () => {
    selectedId = null;
    following?.abort();
    following = null;
    chrome.place(null);
  };
  const tellHost = (figure: HTMLElement | null) => {
    const spec = figure && specOf(figure);
    if (!spec) return;
    const lang = figure.closest('[lang]')?.getAttribute('lang') ?? '';
    const told = { selector: tellSelector(figure), spec, columns: columnsOf(figure, spec) };
    services.toHost(lang ? { ...told, lang } : told);
  };
  const drag = (figure: HTMLElement, handle: ChartHandle | null, event: PointerEvent) => {
    const before = figure.outerHTML;
    const moved = () => {
      if (handle) drawSheetChart(figure);
      placeChrome();
    };
    dragChart(figure, handle, event, moved, (hasChanged) => {
      if (hasChanged && figure.outerHTML !== before) services.placeOp(figure, before);
    });
  };

  return {
    insert() {
      const cells = services.selectedCells();
      const anchor = cells[0] ?? services.activeCell();
      const table = anchor?.closest('table');
      const tab = table?.closest<HTMLElement>(SHEET_TAB);
      if (!table || !tab) return false;
      const used = usedBox(table);
      const box = cells.length > 1 ? boundingBox(cells.map(services.positionOf)) : used && listIn(table, used);
      if (!box) {
        services.toast(tr('toolDialogs.sheetChart.empty'));
        return true;
      }
      const figure = document.createElement('figure');
      const spec = guessSheetChart(blockOf(table, box), rangeText(box), domIO.lang(table));
      for (const [name, value] of sheetChartAttrs(spec)) figure.setAttribute(name, value);
      figure.setAttribute('data-lx-object', '');
      figure.setAttribute('contenteditable', 'false');
      figure.id = freshId();
      // What is frozen would cover it.
      const { rows: frozen } = parseGridFreeze(table.getAttribute(GRID_VIEW_ATTRS.freeze));
      const beside = addressMapOf(table).at[Math.max(box.r0, frozen)]?.[Math.max(box.c1, used?.c1 ?? 0)];
      const place = { ...placeBeside(tab, beside ?? null), ...CHART_SIZE };
      for (const [name, length] of Object.entries(place)) figure.style.setProperty(name, `${length}px`);
      tab.append(figure);
      drawSheetChart(figure);
      services.insertOp(tab, figure);
      reveal(figure);
      select(figure);
      tellHost(figure);
      return true;
    },

    update(selector, spec) {
      const figure = chartAt(selector);
      const attrs = new Map(sheetChartAttrs(spec));
      if (!figure || !readSheetChart((name) => attrs.get(name) ?? null)) return;
      // Cells that have just changed are no part of this edit.
      if (drawSheetChart(figure)) services.redrawn([figure]);
      const before = figure.outerHTML;
      for (const [name, value] of attrs) figure.setAttribute(name, value);
      drawSheetChart(figure);
      if (figure.outerHTML !== before) services.replaceOp(figure, before, 'Chart');
      tellHost(figure);
      placeChrome();
    },

    onPointerDown(event) {
      const target = elementOf(event.target);
      if (event.button !== 0 || !target) return false;
      if (target.closest(`[${services.overlayAttr}="${MENU_KIND}"]`)) return true;
      const isChrome = target.closest(`[${services.overlayAttr}="${CHROME_KIND}"]`) !== null;
      if (isChrome && target.closest('[data-chart-more]')) {
        event.preventDefault();
        chrome.toggleMenu();
        return true;
      }
      const handle = isChrome ? target.getAttribute('data-chart-handle') : null;
      const chosen = selected();
      if (handle && chosen) {
        event.preventDefault();
        chrome.closeMenu();
        drag(chosen, handle as ChartHandle, event);
        return true;
      }
      const figure = target.closest<HTMLElement>(SHEET_CHART);
      if (figure) {
        event.preventDefault();
        chrome.closeMenu();
        select(figure);
        drag(figure, null, event);
        return true;
      }
      if (selectedId) deselect();
      return false;
    },

    onKey(event) {
      const figure = selected();
      const removes = event.key === 'Delete' || event.key === 'Backspace';
      if (!figure || (!removes && event.key !== 'Escape')) return false;
      event.preventDefault();
      event.stopImmediatePropagation();
      deselect();
      if (removes) services.deleteOp(figure);
      return true;
    },

    selected,
    deselect,

    refreshSoon() {
      if (refreshing) return;
      refreshing = window.setTimeout(() => {
        refreshing = 0;
        const charts = [...document.querySelectorAll<HTMLElement>(`${SHEET_TAB} ${SHEET_CHART}`)];
        const redrawn = charts.filter(drawSheetChart);
        if (redrawn.length) services.redrawn(redrawn);
        if (selectedId) placeChrome();
      }, REFRESH_MS);
    },
  };
}

const REFRESH_MS = 80;

function chartAt(selector: string): HTMLElement | null {
  try {
    const el = document.querySelector<HTMLElement>(selector);
    return el?.matches(SHEET_CHART) ? el : null;
  } catch {
    return null;
  }
}

function boundingBox(places: readonly (CellAddress | null)[]): GridRect | null {
  const known = places.filter((place) => place !== null);
  if (!known.length) return null;
  return {
    r0: known.reduce((least, { row }) => Math.min(least, row), Number.POSITIVE_INFINITY),
    c0: known.reduce((least, { col }) => Math.min(least, col), Number.POSITIVE_INFINITY),
    r1: known.reduce((most, { row }) => Math.max(most, row), 0),
    c1: known.reduce((most, { col }) => Math.max(most, col), 0),
  };
}

/** From the names of the columns on, without a heading above them. A total would dwarf what it adds up. */
function listIn(table: HTMLTableElement, used: GridRect): GridRect {
  const { headerRows = 1, notData } = rowZonesOf(table);
  let { r1 } = used;
  while (r1 > headerRows && notData?.has(r1)) r1--;
  return { ...used, r0: Math.min(headerRows - 1, r1), r1 };
}

/** To the right of the cell, at its top; in pixels of the tab. */
function placeBeside(tab: HTMLElement, cell: Element | null): { left: number; top: number } {
  if (!cell) return { left: 40, top: 40 };
  const [from, at] = [tab.getBoundingClientRect(), cell.getBoundingClientRect()];
  const scale = from.width / tab.offsetWidth || 1;
  return {
    left: Math.round((at.right - from.left) / scale + tab.scrollLeft + 24),
    top: Math.round((at.top - from.top) / scale + tab.scrollTop),
  };
}

function freshId(): string {
  return `chart-${Math.random().toString(36).slice(2, 9)}`;
}
