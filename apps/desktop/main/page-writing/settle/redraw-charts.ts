// Charts follow their tables. One whose drawing stays the same is not touched.
import { sheetChartData } from '#shared/charts/sheet/chart-data.ts';
import { readSheetBlock } from '#shared/charts/sheet/read-block.ts';
import { renderSheetChart } from '#shared/charts/sheet/render.ts';
import { readSheetChart, SHEET_CHART_ATTR, sheetChartSize } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { redrawChart } from '#shared/charts/table/build-chart.ts';
import type { ChartMarkers } from '#shared/charts/table/chart-types.ts';
import { CHART_ATTRS, CHART_PLOT_ATTR, CHART_PLOT_STYLE, chartTableId } from '#shared/charts/table/markers.ts';
import { readChartTableIO } from '#shared/charts/table/read-table.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { parseRange } from '#shared/sheets/formula/references.ts';
import { gridAddressMapOf } from '#shared/sheets/grid/address-map.ts';
import { type AnyNode, type Element, isEl, written } from '../source/page-tree.ts';
import { markup, type PatchableHtml } from '../source/patchable-html.ts';
import { elementChildren, treeChartIO, treeGridIO } from './tree-grid.ts';

export interface RedrawnCharts {
  charts: number;
  chartsSkipped: number;
}

/**
 * The tables must have been worked out before, since the drawings read their cells as they stand
 * in the page. A chart whose table isn't in the set is left alone and counts in neither number.
 */
export function redrawChartsOf(page: PatchableHtml, tables: ReadonlySet<Element>): RedrawnCharts {
  const result = { charts: 0, chartsSkipped: 0 };
  if (tables.size === 0) return result;
  const byId = new Map<string, Element>();
  for (const table of tables)
    if (table.attribs[ELEMENT_ID_ATTR]) byId.set(table.attribs[ELEMENT_ID_ATTR], table);
  // Comes second so that a plain id wins where the same string is also the editor's id of another
  // table.
  for (const table of tables) if (table.attribs.id) byId.set(table.attribs.id, table);

  for (const figure of page.all(`figure[${CHART_ATTRS.viz}]`)) {
    const markers = chartMarkersOf(page, figure);
    const id = chartTableId(markers.source);
    const table = id === null ? undefined : byId.get(id);
    if (!table) continue;
    const drawn = redrawChart(readChartTableIO(treeChartIO(page), table, id!), markers);
    // No drawing at all, or a figure where paint can't tell what to replace, counts as skipped;
    // 'same' counts nowhere.
    const outcome = drawn ? paint(page, figure, drawn.svg) : 'skipped';
    if (outcome === 'skipped') result.chartsSkipped++;
    if (outcome === 'drawn') result.charts++;
  }
  for (const table of tables) result.charts += redrawSheetCharts(page, table);
  return result;
}

/** Those that float over a sheet's cells. Answers how many show something else now. */
function redrawSheetCharts(page: PatchableHtml, table: Element): number {
  // Floating charts are looked for beside the table, so a table outside a sheet tab has none.
  const tab = table.parent;
  if (!tab || !isEl(tab) || page.attr(tab, 'data-lx-sheet-tab') === null) return 0;
  const io = treeGridIO(page);
  // The filter does the work as it goes: it answers true for a figure that it has just redrawn, so
  // the length is the count.
  const outdated = elementChildren(tab).filter((figure) => {
    const spec = figure.name === 'figure' && readSheetChart((name) => page.attr(figure, name));
    const rect = spec && parseRange(spec.range);
    if (!spec || !rect || page.attr(figure, SHEET_CHART_ATTR) === null) return false;
    // The name has to stand at the start or after a semicolon or space, so max-width isn't taken
    // for width. A size that isn't given in px comes out undefined.
    const [width, height] = ['width', 'height'].map(
      (name) => new RegExp(`(?:^|[;\\s])${name}:\\s*([\\d.]+)px`).exec(page.attr(figure, 'style') ?? '')?.[1],
    );
    const size = sheetChartSize(width, height);
    const data = sheetChartData(readSheetBlock(io, table, gridAddressMapOf(io, table), rect), spec);
    // A figure of 500 by 300 px gets a drawing of 498 by 298.
    const drawing = markup(renderSheetChart(data, spec, size.width - 2, size.height - 2));
    if (bare(figure.children) === bare([drawing])) return false;
    page.setChildren(figure, [drawing]);
    return true;
  });
  return outdated.length;
}

export function chartMarkersOf(page: PatchableHtml, figure: Element): ChartMarkers {
  const markers = Object.entries(CHART_ATTRS).map(([marker, name]) => [marker, page.attr(figure, name)]);
  return Object.fromEntries(markers) as ChartMarkers;
}

/**
 * Tries the plot holder first, then a lone svg, which a holder replaces, and else puts a new
 * holder before the rest. Comparing before writing keeps an unchanged page byte for byte.
 */
function paint(page: PatchableHtml, figure: Element, svg: string): 'same' | 'drawn' | 'skipped' {
  const drawing = markup(svg);
  const children = elementChildren(figure);
  const holder = children.find((child) => page.attr(child, CHART_PLOT_ATTR) !== null);
  if (holder) {
    if (bare(holder.children) === bare([drawing])) return 'same';
    page.setChildren(holder, [drawing]);
    return 'drawn';
  }
  const drawings = children.filter(({ name }) => name === 'svg');
  // With two or more, nothing tells which one is the chart.
  if (drawings.length > 1) return 'skipped';
  const [old] = drawings;
  if (old && bare([old]) === bare([drawing])) return 'same';
  const plot = markup(`<div ${CHART_PLOT_ATTR}="" style="${CHART_PLOT_STYLE}">${svg}</div>`);
  // Elements and texts stay in their order; comments are dropped.
  const kept = figure.children.flatMap((child): (string | AnyNode)[] => {
    if (child === old) return [plot];
    if (isEl(child)) return [child];
    return child.type === 'text' ? [child.data] : [];
  });
  page.setChildren(figure, old ? kept : [plot, ...kept]);
  return 'drawn';
}

/** Without the ids that an editor gives to elements. */
function bare(nodes: readonly AnyNode[]): string {
  // A stored drawing whose elements have been given ids since still equals a fresh one, and isn't
  // written again.
  const ids = new RegExp(`\\s(?:${ELEMENT_ID_ATTRS.join('|')})="[^"]*"`, 'g');
  return nodes
    .filter((node) => node.type !== 'text' || node.data.trim())
    .map((node) => written(node).replace(ids, ''))
    .join('');
}
