/** A chart's figure in a document: the table that it is drawn from, and its drawing. */
import { buildChart, type ChartBuild, pickChartSpec } from '#shared/charts/table/build-chart.ts';
import type { ChartMarkers, ChartSpec, ChartTable } from '#shared/charts/table/chart-types.ts';
import {
  CHART_ATTRS,
  CHART_PLOT_ATTR,
  CHART_PLOT_STYLE,
  chartSpecFromMarkers,
  chartTableId,
  wire,
} from '#shared/charts/table/markers.ts';
import { type ChartIO, readChartTableIO } from '#shared/charts/table/read-table.ts';
import { stripElementIdAttrs } from '#shared/page/editor-marks.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { getOrAssignElementId } from '../core/identity/element-ids.ts';
import { isChromeCell, isChromeRow } from '../sheets/cells/addresses.ts';
import { countedText, domIO } from '../sheets/cells/dom-io.ts';

export const TABLE_CHART = `figure[${CHART_ATTRS.viz}]`;

/** The table that the figure names, by its `id` or by its element id. */
export function chartTableFor(figure: Element): HTMLTableElement | null {
  const id = chartTableId(figure.getAttribute(CHART_ATTRS.source));
  if (!id) return null;
  const named = document.getElementById(id) ?? document.querySelector(selectorForElementId(id));
  return named instanceof HTMLTableElement ? named : null;
}

/** Without a choice, the chart that suits the table best. */
export function chartOf(table: HTMLTableElement, pick?: ChartSpec | null): ChartBuild {
  const build = buildChart(readTable(table, true), pick);
  // Rows that a filter hides are not plotted, and still belong to the range.
  if (!build.attrs.size || !table.querySelector('tr[hidden]')) return build;
  return { ...build, attrs: wire(readTable(table, false), build.spec) ?? build.attrs };
}

/** The chart that the figure's kind and source ask for, from the table as it is now. */
export function chartFromTable(figure: Element, table: HTMLTableElement): ChartBuild {
  const first = chartOf(table);
  const { viz, source } = markersOf(figure);
  const pick = pickChartSpec(first, viz ?? '', source);
  return pick && pick !== first.spec ? chartOf(table, pick) : first;
}

/** The chart as the figure was left, with the money that its column is in by now. */
export function chartAsLeft(figure: Element, table: HTMLTableElement): ChartBuild {
  const marked = chartSpecFromMarkers(readTable(table, true), markersOf(figure));
  const left = marked && { ...marked, format: marked.format ?? marked.y!.format };
  const build = chartFromTable(figure, table);
  if (!left || isSameChart(left, build.spec)) return build;
  return chartOf(table, left);
}

/** Whether the drawing shows the table as it is now. */
export function isUpToDate(figure: Element, table: HTMLTableElement): boolean {
  const plot = figure.querySelector(`:scope > [${CHART_PLOT_ATTR}]`);
  return (
    plot !== null && stripElementIdAttrs(plot.innerHTML) === drawingOf(chartAsLeft(figure, table)).innerHTML
  );
}

/** Writes the chart onto its figure. Answers whether the figure was another one before. */
export function paintChart(figure: Element, build: ChartBuild): boolean {
  const { attrs } = build;
  const before = stripElementIdAttrs(figure.outerHTML);
  for (const [name, value] of attrs) figure.setAttribute(name, value);
  // What is left of an earlier choice would be read as a part of this one.
  if (attrs.size)
    for (const name of Object.values(CHART_ATTRS)) if (!attrs.has(name)) figure.removeAttribute(name);
  const drawing = drawingOf(build);
  const plot = plotOf(figure);
  if (stripElementIdAttrs(plot.innerHTML) !== drawing.innerHTML) plot.replaceChildren(drawing.content);
  return stripElementIdAttrs(figure.outerHTML) !== before;
}

function drawingOf({ svg }: ChartBuild): HTMLTemplateElement {
  const drawing = document.createElement('template');
  drawing.innerHTML = svg;
  return drawing;
}

function plotOf(figure: Element): Element {
  const known = figure.querySelector(`:scope > [${CHART_PLOT_ATTR}]`);
  if (known) return known;
  const plot = document.createElement('div');
  plot.setAttribute(CHART_PLOT_ATTR, '');
  plot.setAttribute('style', CHART_PLOT_STYLE);
  figure.prepend(plot);
  return plot;
}

function readTable(table: HTMLTableElement, visibleOnly: boolean): ChartTable {
  return readChartTableIO(pageIO, table, table.id || getOrAssignElementId(table), { visibleOnly });
}

const pageIO: ChartIO<HTMLTableElement, HTMLTableRowElement, HTMLTableCellElement> = {
  sections(table) {
    const parts = { head: [], body: [], foot: [], loose: [] } as Record<Section, HTMLTableRowElement[]>;
    for (const row of table.rows)
      if (!isChromeRow(row)) parts[SECTIONS[row.parentElement!.localName] ?? 'loose'].push(row);
    return parts;
  },
  cells: (row) => [...row.cells].filter((cell) => !isChromeCell(cell)),
  text: countedText,
  attr: (el, name) => el.getAttribute(name),
  lang: domIO.lang,
};

type Section = 'head' | 'body' | 'foot' | 'loose';
const SECTIONS: Readonly<Record<string, Section>> = { thead: 'head', tbody: 'body', tfoot: 'foot' };

function markersOf(figure: Element): ChartMarkers {
  const markers = Object.entries(CHART_ATTRS).map(([marker, name]) => [marker, figure.getAttribute(name)]);
  return Object.fromEntries(markers) as ChartMarkers;
}

/** Whether both show the same. The one that was worked out has the better reasons then. */
function isSameChart(one: ChartSpec, other: ChartSpec): boolean {
  const shown = ({ kind, x, y, series, measures = [], aggregate, format, limit }: ChartSpec) =>
    JSON.stringify([
      ...[kind, x?.index, y?.index, series?.index, measures.map(({ index }) => index)],
      ...[aggregate?.fn, format, limit],
    ]);
  return shown(one) === shown(other);
}
