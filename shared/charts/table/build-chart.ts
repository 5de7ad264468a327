// From a table to a chart: the best one, the one that a person picked, or the one that a figure was left with.
import { renderChartSvg } from '../svg/render-chart.ts';
import { candidates } from './candidates.ts';
import { chartSeriesFor, rowsFor } from './chart-rows.ts';
import type { ChartMarkers, ChartProfile, ChartSpec, ChartTable } from './chart-types.ts';
import { chartRangeColumn, chartSpecFromMarkers, wire } from './markers.ts';
import { profile } from './profile.ts';

export interface ChartBuild {
  /** Of the figure; none when nothing is plotted. */
  attrs: Map<string, string>;
  svg: string;
  /** All that the table offers, best first. */
  specs: ChartSpec[];
  profile: ChartProfile;
  /** The one that is drawn. */
  spec: ChartSpec;
}

export function buildChart(table: ChartTable, pick?: ChartSpec | null): ChartBuild {
  const read = profile(table);
  const specs = candidates(read);
  const spec = pick ?? specs[0] ?? NOTHING;
  const attrs = wire(table, spec);
  const svg = attrs
    ? renderChartSvg(rowsFor(table, spec), spec, { series: chartSeriesFor(table, spec) })
    : renderChartSvg([], spec);
  return { attrs: attrs ?? new Map(), svg, specs, profile: read, spec };
}

/** Of what the table offers, what comes closest to a wanted kind and the column of a range. */
export function pickChartSpec(
  { specs, profile: { measures } }: ChartBuild,
  kind: string,
  source: string | null,
): ChartSpec | undefined {
  const index = chartRangeColumn((source ?? '').split(',')[0]!);
  const asked = index === null ? [] : specs.filter(({ y }) => y?.index === index);
  const found = asked.find((spec) => spec.kind === kind) ?? asked.find((spec) => spec.kind !== 'none');
  if (found) return found;
  const measure = measures.find((column) => column.index === index);
  if (measure) {
    const single = specs.filter((spec) => spec.kind !== 'none' && spec.kind !== 'bar-grouped');
    const { measures: _, ...model } = single.find((spec) => spec.kind === kind) ?? single[0] ?? NOTHING;
    if (model.kind !== 'none') return { ...model, y: measure };
  }
  return specs.find((spec) => spec.kind === kind);
}

/** The drawing for a figure whose table has changed; null when nothing can be plotted. */
export function redrawChart(
  table: ChartTable,
  markers: ChartMarkers,
): { svg: string; spec: ChartSpec; via: 'markers' | 'derived' } | null {
  const left = chartSpecFromMarkers(table, markers);
  if (left) {
    const { svg, spec } = buildChart(table, left);
    return { svg, spec, via: 'markers' };
  }
  const first = buildChart(table);
  const pick = pickChartSpec(first, markers.viz ?? '', markers.source);
  const { svg, spec } = pick && pick !== first.spec ? buildChart(table, pick) : first;
  return spec.kind === 'none' ? null : { svg, spec, via: 'derived' };
}

const NOTHING: ChartSpec = {
  kind: 'none',
  score: 0,
  why: 'there is nothing to plot',
  series: null,
  aggregate: null,
  format: null,
  limit: null,
};
