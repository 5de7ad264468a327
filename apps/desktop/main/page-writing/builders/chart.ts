// Charts. In a document a chart is bound to the table before it and follows it; on a slide or a web page it is a picture.

import { renderChartSvg } from '#shared/charts/svg/render-chart.ts';
import { candidates } from '#shared/charts/table/candidates.ts';
import { chartSeriesFor, rowsFor } from '#shared/charts/table/chart-rows.ts';
import {
  type ChartCell,
  type ChartSpec as ChartPick,
  type ChartProfile,
  type ChartTable,
  KINDS,
} from '#shared/charts/table/chart-types.ts';
import { CHART_PLOT_STYLE, wire } from '#shared/charts/table/markers.ts';
import { profile } from '#shared/charts/table/profile.ts';
import { withAmounts } from '#shared/charts/table/written-amounts.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { objectIn } from '#shared/values/given.ts';
import type { ElementBuildOptions } from './build-options.ts';
import { line, lines, oneOf } from './spec-values.ts';
import { buildTable, readRows, tableMarkup } from './table.ts';

export const CHART_KINDS = KINDS;

export interface ChartSpec {
  title: string;
  kind: (typeof CHART_KINDS)[number];
  /** The first one names the rows. */
  columns: string[];
  /**
   * Each row follows the order of `columns`, with its label in the first cell.
   */
  rows: string[][];
}

export function readChartSpec(value: unknown): ChartSpec | undefined {
  const answer = objectIn(value);
  const columns = lines(answer.columns, 4, 40);
  // One column would only name the rows and leave nothing to plot. `buildChart` relies on a second
  // one for its fallback title and its source range.
  if (columns.length < 2) return undefined;
  // Rows without a label are dropped, which can leave none; the spec is returned all the same.
  const rows = readRows(answer.rows, columns.length, 24, 40).filter(([label]) => label);
  return { title: line(answer.title, 100), kind: oneOf(answer.kind, CHART_KINDS, 'bar'), columns, rows };
}

export function buildChart(spec: ChartSpec, options: ElementBuildOptions): string {
  const { title, kind, columns, rows } = spec;
  const isDocument = options.surface === 'doc';
  const id = `t-${options.id}`;
  const cells = rows.map((texts) => texts.map(cellOf));
  const table: ChartTable = { id, headers: columns, rows: withAmounts(cells, options.lang), footer: [] };
  // The first column is made the label before candidates are sought. With 'none' filtered out, the
  // list can be empty.
  const offered = candidates(namedByFirst(profile(table, true))).filter(({ kind: known }) => known !== 'none');
  // If the wanted kind isn't offered, the first candidate is drawn, so the chart's kind can differ
  // from `spec.kind`.
  const pick = withAll(offered, kind) ?? offered[0];
  const words = escapeHtml(title || columns[1]);
  // The caption stays empty because the figure after the table carries the words. Both share `id`,
  // by which the figure's ranges find the table.
  const data = isDocument ? tableMarkup({ columns, rows, caption: '' }, { id, numeric: true }) : '';
  const caption = `<figcaption data-lx-caption="figure">${words}</figcaption>`;

  if (!pick) {
    if (!isDocument) return buildTable({ columns, rows, caption: title }, options);
    // Data starts at row 2, below the headers: three rows give B2:B4. With no rows the end is held
    // at 2, so the range never runs backwards.
    const range = (column: string) => `#${id}!${column}2:${column}${Math.max(2, rows.length + 1)}`;
    return (
      `${data}<figure data-lx-object data-lx-flow="break" data-lx-viz="${kind}" data-lx-source="${range('B')}"` +
      ` data-lx-labels="${range('A')}">${caption}</figure>`
    );
  }
  const onSlide = options.surface === 'deck';
  // On a slide the plot takes the height that the caption leaves, and `min-height:0` lets it
  // shrink below its content. This needs the flex column set on the figure below.
  const plotStyle = `${CHART_PLOT_STYLE}${onSlide ? ';flex:1;min-height:0' : ''}`;
  const plot = `<div data-lx-viz-plot style="${plotStyle}">${drawn(table, pick)}</div>`;
  if (isDocument) {
    const attributes = [...wire(table, pick)!].map(([name, value]) =>
      value ? ` ${name}="${escapeHtml(value)}"` : ` ${name}`,
    );
    return `${data}<figure${attributes.join('')}>${plot}${caption}</figure>`;
  }
  return (
    `<figure class="lx-el-c-${options.id}" lang="${escapeHtml(options.lang)}" data-lx-viz="${pick.kind}"` +
    ` style="margin:0;width:100%${onSlide ? ';display:flex;flex-direction:column;height:100%;background:none' : ''}">${plot}<figcaption style="font-weight:600;margin-top:8px">${words}</figcaption></figure>`
  );
}

/** The wanted kind with all figures that can stand on one scale. Bars of several stand side by side. */
function withAll(offered: readonly ChartPick[], kind: ChartSpec['kind']): ChartPick | undefined {
  const first = offered.find((candidate) => candidate.kind === kind);
  // A candidate with `series` is taken at once. Otherwise one with `measures` is preferred, for
  // 'bar' under the kind 'bar-grouped', before falling back to the plain match.
  if (first?.series) return first;
  const together = kind === 'bar' ? 'bar-grouped' : kind;
  return offered.find((candidate) => candidate.kind === together && candidate.measures) ?? first;
}

/** The first column names the rows also when it holds numbers, such as hours or sizes. */
function namedByFirst(found: ChartProfile): ChartProfile {
  const names = found.columns[0]!;
  // Compared by identity: a time column counts as the present label before any category.
  if (names === (found.time[0] ?? found.categories[0])) return found;
  // Time is emptied so that it can't come before the new label, and the label leaves the measures
  // so that it isn't plotted as a figure too.
  return {
    ...found,
    time: [],
    categories: [{ ...names, role: 'category' }],
    measures: found.measures.filter((column) => column !== names),
  };
}

function drawn(table: ChartTable, pick: ChartPick): string {
  return renderChartSvg(rowsFor(table, pick), pick, { series: chartSeriesFor(table, pick) });
}

function cellOf(text: string): ChartCell {
  // Only the text is known here; `buildChart` passes the cells through `withAmounts` before they
  // are profiled.
  return { text, raw: null, format: null, formula: null };
}
