/** The charts that a document draws from its tables, and what a click on one opens. */
import type { ChartBuild } from '#shared/charts/table/build-chart.ts';
import type { ChartSpec } from '#shared/charts/table/chart-types.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { sendContentChanged } from '../core/frame/content-report.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../core/frame/frame-state.ts';
import { elementOf } from '../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../core/identity/element-ids.ts';
import { buildCssSelector } from '../core/identity/element-selectors.ts';
import { pushElementReplace } from '../core/operations/record-edit.ts';
import { showToast } from '../core/tool-kit/toast.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { besideTyping, changeAsStep } from '../editing/session/text-session.ts';
import { closeChartStrip, openChartStrip, STRIP_ID, stripFigure } from './chart-strip.ts';
import { followColumn } from './follow-grid.ts';
import { headingsOf, noteColumns, untoldColumns } from './kept-columns.ts';
import { chartAsLeft, chartOf, chartTableFor, isUpToDate, paintChart, TABLE_CHART } from './table-figure.ts';
import { chartReasons, showChartWhy } from './why-panel.ts';

/** Draws every chart in the element, itself included, from its table as it is now. Answers those that have changed. */
export function drawChartsFromTables(root: Element | Document): Element[] {
  const figures = [...root.querySelectorAll(TABLE_CHART)];
  if (root instanceof Element && root.matches(TABLE_CHART)) figures.unshift(root);
  return figures.filter((figure) => {
    try {
      const table = chartTableFor(figure);
      const build = table && chartAsLeft(figure, table);
      if (!build || build.spec.kind === 'none') return false;
      const hasChanged = paintChart(figure, build);
      builds.set(getOrAssignElementId(figure), build);
      return hasChanged;
    } catch (error) {
      console.warn('[ai-edit] chart not redrawn', error);
      return false;
    }
  });
}

/** The same for charts whose table may have changed. They follow the edit, and are none themselves. */
export function followTables(figures: readonly Element[]): void {
  const outdated = figures.flatMap((figure) => {
    const table = chartTableFor(figure);
    if (!table) return [];
    const headings = headingsOf(table);
    const columns = untoldColumns(figure, headings);
    if (columns.length || !isUpToDate(figure, table)) return { figure, headings, columns };
    // A heading may have another name now.
    noteColumns(figure, headings);
    return [];
  });
  if (!outdated.length) return;
  const changed = besideTyping(() =>
    outdated.flatMap(({ figure, headings, columns }) => {
      const before = figure.outerHTML;
      for (const edit of columns) followColumn(figure, edit);
      drawChartsFromTables(figure);
      noteColumns(figure, headings);
      return figure.outerHTML === before ? [] : figure;
    }),
  );
  if (!changed.length) return;
  sendContentChanged(buildCssSelector(changed[0]!), { elements: changed, machine: true });
  const open = stripFigure();
  if (open && changed.includes(open)) showChartStrip(open);
}

/** Draws the chart that a person picked, or the table's best one, as one undo step. */
export function rederiveChart(figure: Element, spec?: ChartSpec): void {
  const table = chartTableFor(figure);
  if (!table) {
    showToast(tr('toolDialogs.chart.tableGone'));
    return;
  }
  const build = chartOf(table, spec);
  const before = figure.outerHTML;
  const isRecorded = changeAsStep('Chart', () => {
    paintChart(figure, build);
    const caption = figure.querySelector(':scope > figcaption');
    if (caption && !caption.textContent?.trim() && build.spec.y) caption.textContent = build.spec.y.name;
  });
  noteColumns(figure, headingsOf(table));
  if (!isRecorded && figure.outerHTML !== before) pushElementReplace(figure, before, undefined, 'Chart');
  builds.set(getOrAssignElementId(figure), build);
  sendContentChanged(buildCssSelector(figure));
  showChartStrip(figure);
}

export function showChartStrip(figure: Element): void {
  const build = builds.get(getOrAssignElementId(figure));
  if (!build) return;
  openChartStrip(figure, build, {
    onSpec: (spec) => rederiveChart(figure, spec),
    onWhy: () => showChartWhy(document, figure, build, chartReasons(build)),
    onClose: closeChartStrip,
  });
}

/** After an undo, whoever has the strip open goes on from what the chart shows now. */
export function renewChartStrip(): void {
  if (!document.getElementById(STRIP_ID)) return;
  const figure = stripFigure();
  if (figure && learnChart(figure)) showChartStrip(figure);
  else closeChartStrip();
}

export function onChartClick(event: MouseEvent): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || __EDITOR_READONLY) return;
  const target = elementOf(event.target);
  if (!target || target.closest(`#${STRIP_ID}, [${OVERLAY_ATTR}^="chart-"]`)) return;
  const figure = target.closest(TABLE_CHART);
  if (!figure) {
    closeChartStrip();
    return;
  }
  // Read anew: an undo or a new column may have made it another one.
  if (!learnChart(figure) && !builds.has(getOrAssignElementId(figure))) {
    showToast(tr('toolDialogs.chart.tableGone'));
    return;
  }
  showChartStrip(figure);
}

/** What was last drawn, by the id of its figure. */
const builds = new Map<string, ChartBuild>();

/** A chart from before this opening of the page stays as it was left. False when its table is gone. */
function learnChart(figure: Element): boolean {
  const table = chartTableFor(figure);
  if (table) builds.set(getOrAssignElementId(figure), chartAsLeft(figure, table));
  return table !== null;
}
