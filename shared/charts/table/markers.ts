// What a chart's figure says about its chart, so that it can be drawn again when the table has changed:
//   <figure data-lx-object data-lx-flow="break" data-lx-viz="bar" data-lx-source="#sales!B2:B13" data-lx-labels="#sales!A2:A13">
import { colLetters, parseRange } from '../../sheets/formula/references.ts';
import {
  type ChartAggregate,
  type ChartColumn,
  type ChartMarkers,
  type ChartSpec,
  type ChartTable,
  KINDS,
} from './chart-types.ts';
import { profile } from './profile.ts';

export const CHART_ATTRS = {
  viz: 'data-lx-viz',
  source: 'data-lx-source',
  labels: 'data-lx-labels',
  series: 'data-lx-series',
  aggregate: 'data-lx-aggregate',
  format: 'data-lx-format',
  limit: 'data-lx-limit',
} as const;

/** Those that name columns of the table. */
export const CHART_RANGES = [CHART_ATTRS.source, CHART_ATTRS.labels, CHART_ATTRS.series] as const;

/** On the first child of the figure, which holds the drawing. A caption may follow. */
export const CHART_PLOT_ATTR = 'data-lx-viz-plot';
export const CHART_PLOT_STYLE = 'width:100%;aspect-ratio:16/7;min-height:180px';

/** The attributes of the figure, in the order in which they are written; null when nothing is plotted. */
export function wire(table: ChartTable, spec: ChartSpec): Map<string, string> | null {
  const { kind, x, y, series, measures = [], aggregate, format, limit } = spec;
  if (kind === 'none' || !x || !y) return null;
  const range = ({ index }: ChartColumn) =>
    `#${table.id}!${colLetters(index)}2:${colLetters(index)}${table.rows.length + 1}`;
  const attrs = new Map([
    ['data-lx-object', ''],
    ['data-lx-flow', 'break'],
    [CHART_ATTRS.viz, kind],
    [CHART_ATTRS.source, (measures.length > 1 ? measures : [y]).map(range).join(',')],
    [CHART_ATTRS.labels, range(x)],
  ]);
  if (series) attrs.set(CHART_ATTRS.series, range(series));
  if (aggregate) attrs.set(CHART_ATTRS.aggregate, aggregate.fn);
  if (format) attrs.set(CHART_ATTRS.format, format);
  if (limit) attrs.set(CHART_ATTRS.limit, String(limit));
  return attrs;
}

/** The table that a figure's source names; null when it names none. */
export function chartTableId(source: string | null): string | null {
  return /^\s*#([^!]+)!/.exec(source ?? '')?.[1] ?? null;
}

/** The column that a range names, from 0; null when it can't be read. */
export function chartRangeColumn(range: string | null): number | null {
  return parseRange((range ?? '').split('!').at(-1)!)?.c0 ?? null;
}

/** Null when the markers don't describe a chart of this table. */
export function chartSpecFromMarkers(table: ChartTable, markers: ChartMarkers): ChartSpec | null {
  const kind = KINDS.find((known) => known === markers.viz?.trim());
  if (!kind) return null;
  const { columns } = profile(table);
  const columnOf = (range: string | null) => columns[chartRangeColumn(range) ?? -1];
  const sources = (markers.source ?? '')
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean)
    .map(columnOf);
  const [x, y] = [columnOf(markers.labels), sources[0]];
  const series = markers.series === null ? null : columnOf(markers.series);
  if (!x || !y || series === undefined || sources.includes(undefined)) return null;
  const limit = Number(markers.limit);
  return {
    kind,
    score: 0,
    why: 'as the chart was left',
    x,
    y,
    series,
    ...(sources.length > 1 && { measures: sources as ChartColumn[] }),
    aggregate: AGGREGATES.find(({ fn }) => fn === markers.aggregate) ?? null,
    // Older charts don't say whose money it is.
    format:
      markers.format === 'currency' && y.format?.startsWith('currency') ? y.format : markers.format || null,
    limit: Number.isInteger(limit) && limit > 0 ? limit : null,
  };
}

const AGGREGATES: readonly ChartAggregate[] = [
  { fn: 'sum', why: 'repeated rows are added together' },
  { fn: 'average', why: 'repeated rows are averaged' },
];
