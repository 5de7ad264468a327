/** Installs the charts of sheets and those that documents draw from their tables. */

import type { SheetChartSpec } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { sendContentChanged } from '../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../core/frame/frame-state.ts';
import { postToHost } from '../core/frame/host-link.ts';
import { elementOf } from '../core/frame/runtime-chrome.ts';
import { layers, provideToHistory } from '../core/history/layers.ts';
import { afterHistoryStep, undoManager } from '../core/history/undo-history.ts';
import { onElementsAdded, whenParsed } from '../core/hygiene/page-watch.ts';
import { buildElementReplaceOp } from '../core/identity/element-operations.ts';
import { buildCssSelector } from '../core/identity/element-selectors.ts';
import { takeKeyboardHere } from '../core/input/write-at.ts';
import { blockedByReadOnly } from '../core/locks/read-only.ts';
import { emitOperation } from '../core/operations/emit-operation.ts';
import { pushElementDelete, pushElementInsert, pushElementReplace } from '../core/operations/record-edit.ts';
import { showToast } from '../core/tool-kit/toast.ts';
import { elementAt } from '../editing/blocks/chosen-blocks.ts';
import { grids } from '../editing/tables/grid-neighbour.ts';
import { registerToolbarCommands } from '../editing/toolbar/dispatcher.ts';
import { addressMapOf } from '../sheets/cells/table-views.ts';
import { provideGridFollowers } from '../sheets/edits/grid-followers.ts';
import { sheetEntry } from '../sheets/entry/sheet-entry.ts';
import { CHROME_KIND, MENU_KIND } from './chart-chrome.ts';
import { chartsFollowGrid } from './follow-grid.ts';
import { createSheetCharts } from './sheet-charts.ts';
import { drawSheetChart, pictureOfChart, SHEET_CHART, SHEET_TAB, specOf } from './sheet-figure.ts';
import { installTableCharts } from './watch-tables.ts';

export const sheetCharts = createSheetCharts({
  overlayAttr: OVERLAY_ATTR,
  activeCell: () => grids.activeGridCell() ?? grids.sheetIdleCell(),
  selectedCells: () => grids.gridSelectionCells(),
  positionOf(cell) {
    const table = cell.closest('table');
    return (table && addressMapOf(table).anchor.get(cell)) ?? null;
  },
  toast: showToast,
  insertOp(container, figure) {
    pushElementInsert(container, authoredChildren(container).indexOf(figure), figure.outerHTML);
  },
  deleteOp(figure) {
    const parent = figure.parentElement!;
    const [index, markup] = [authoredChildren(parent).indexOf(figure), figure.outerHTML];
    figure.remove();
    pushElementDelete(parent, index, markup);
  },
  placeOp: (figure, before) => pushElementReplace(figure, before, undefined, 'Move chart'),
  replaceOp: recordDescription,
  redrawn(figures) {
    if (!__EDITOR_READONLY)
      sendContentChanged(buildCssSelector(figures[0]!), { elements: figures, machine: true });
  },
  toHost: (edit) => postToHost('sheet-chart:edit', edit),
});

export function startCharts(): void {
  provideToHistory({ refreshSheetChartsSoon: sheetCharts.refreshSoon });
  provideGridFollowers(chartsFollowGrid);
  registerToolbarCommands({
    insertSheetChart() {
      if (blockedByReadOnly()) return;
      layers.flushSheetEntry();
      sheetCharts.insert();
    },
    /** Without a value the host only asks what the chart shows now. */
    updateSheetChart({ target = '', value }) {
      if (blockedByReadOnly()) return;
      const figure = value ? null : elementAt(target);
      const spec = value ? (JSON.parse(value) as SheetChartSpec) : figure && specOf(figure);
      if (spec) sheetCharts.update(target, spec);
    },
  });
  afterHistoryStep(() => {
    if (!sheetCharts.selected()) sheetCharts.deselect();
    if (document.querySelector(SHEET_TAB)) sheetCharts.refreshSoon();
  });
  // On the window: a press or a key that is for a chart reaches neither the cells below it nor the page.
  addEventListener('pointerdown', onPress, true);
  for (const type of ['mousedown', 'mousemove', 'click', 'dblclick'] as const)
    addEventListener(type, keepFromCells, true);
  addEventListener('keydown', onKey, true);
  for (const type of ['copy', 'cut'] as const) addEventListener(type, copyChart, true);
  whenParsed(() => {
    for (const figure of document.querySelectorAll<HTMLElement>(`${SHEET_TAB} ${SHEET_CHART}`))
      drawSheetChart(figure);
  });
  // New content brings tables and charts that don't know of each other.
  onElementsAdded((el) => {
    if (el.matches(`table, ${SHEET_CHART}, ${SHEET_TAB}`) && el.closest(SHEET_TAB)) sheetCharts.refreshSoon();
  });
  installTableCharts();
}

function onPress(event: PointerEvent): void {
  if (__EDITOR_READONLY) return;
  const isForChart = elementOf(event.target)?.closest(`${SHEET_TAB} ${SHEET_CHART}`);
  if (isForChart) layers.flushSheetEntry();
  if (!sheetCharts.onPointerDown(event)) return;
  event.stopPropagation();
  // The browser doesn't bring the keyboard here with a press that it does nothing with.
  takeKeyboardHere();
}

function keepFromCells(event: MouseEvent): void {
  const target = elementOf(event.target);
  const isInMenu = target?.closest(`[${OVERLAY_ATTR}="${MENU_KIND}"]`);
  if (event.button !== 0 || __EDITOR_READONLY) return;
  if (isInMenu && event.type === 'mousedown') event.preventDefault();
  if (isInMenu || !target?.closest(`${SHEET_TAB} ${SHEET_CHART}, [${OVERLAY_ATTR}="${CHROME_KIND}"]`)) return;
  event.preventDefault();
  event.stopPropagation();
}

function onKey(event: KeyboardEvent): void {
  if (
    !sheetCharts.selected() ||
    event.isComposing ||
    elementOf(event.target)?.closest('input, textarea, select')
  )
    return;
  if (sheetEntry.mode === 'nav' && sheetCharts.onKey(event)) return;
  // Any other key goes on in the cells, and so does the person.
  if (!event.ctrlKey && !event.metaKey && !MODIFIERS.has(event.key)) sheetCharts.deselect();
}

/**
 * With a chart selected, nobody means the cell that is in hand behind it. The chart stays with its cells; slides, documents and
 * other programs get a picture of it.
 */
function copyChart(event: ClipboardEvent): void {
  const chart = sheetCharts.selected();
  if (!chart || elementOf(event.target)?.closest('input, textarea')) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  event.clipboardData!.setData('text/html', pictureOfChart(chart).outerHTML);
}

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

let described: { entry: UndoEntry; figure: Element; before: string } | null = null;

/** What is changed in the chart's editor is one undo step for as long as nothing else is done in between. */
function recordDescription(figure: Element, before: string, label: string): void {
  const isGoingOn = described?.figure === figure && undoManager.undoStack.at(-1) === described.entry;
  const first = isGoingOn ? described!.before : before;
  if (isGoingOn) undoManager.undoStack.pop();
  const entry = buildElementReplaceOp(figure, first, label);
  undoManager.push(entry);
  emitOperation(entry, before);
  described = { entry, figure, before: first };
}
