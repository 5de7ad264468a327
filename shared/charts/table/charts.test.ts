import { describe, expect, test } from 'vitest';
import { axisFormatter } from '../svg/axes.ts';
import { buildChart, pickChartSpec, redrawChart } from './build-chart.ts';
import { chartSeriesFor, rowsFor } from './chart-rows.ts';
import { type ChartMarkers, type ChartTable, KINDS } from './chart-types.ts';
import { CHART_ATTRS } from './markers.ts';
import { aggregateFor, profile } from './profile.ts';

/** Rows of cells, "|" between them; the first row is the head. */
function table(text: string): ChartTable {
  const [headers, ...rows] = text.split('\n').map((row) => row.split('|').map((cell) => cell.trim()));
  const cell = (shown: string) => ({ text: shown, raw: null, format: null, formula: null });
  return { id: 'sales', headers: headers!, rows: rows.map((row) => row.map(cell)), footer: [] };
}

const markersOf = (attrs: Map<string, string>) =>
  Object.fromEntries(
    Object.entries(CHART_ATTRS).map(([name, attribute]) => [name, attrs.get(attribute) ?? null]),
  ) as unknown as ChartMarkers;

const SALES = table('Town|Month|Sold|Growth %\nRome|Mar|10|1\nOslo|Jan|20|2\nRome|Jan|30|3\nOslo|Mar|12,5|4');

test.each([
  ['Name|Sold\nPen|10\nInk|20', 'bar', 'Pen 10, Ink 20'],
  ['Month|Sold\nMar|1\nJan|2\nSept|3', 'line', 'Jan 2, Mar 1, Sept 3'],
  ['Kind|Sold\nA|10\nB|5\nA|20', 'bar', 'A 30, B 5'],
  ['Kind|Rate\nA|10\nB|5\nA|20', 'bar', 'A 15, B 5'],
  ['Kind|Share\nA|20%\nB|12,5 %\nA|60%', 'bar', 'A 0.4, B 0.125'],
  // Numbers are years and names where others are left to plot.
  ['Answer|Number\nYes|20\nNo|30', 'bar', 'Yes 20, No 30'],
  ['Day|Calories\nMon|2000\nTue|1950', 'line', 'Mon 2000, Tue 1950'],
  ['Team|Phone|Won\nA|5551234|3\nB|5551235|4', 'bar', 'A 3, B 4'],
  ['Zip|Name\n00123|Pen\n00456|Ink', 'none', ''],
])('%j is plotted as %s', (text, kind, rows) => {
  const data = table(text);
  const { spec } = buildChart(data);
  expect(spec.kind).toBe(kind);
  expect(
    rowsFor(data, spec)
      .map(({ label, value }) => `${label} ${value}`)
      .join(', '),
  ).toBe(rows);
});

describe('a figure', () => {
  test('gives back the chart that it was written with', () => {
    const { specs } = buildChart(SALES);
    for (const spec of specs) {
      const { attrs, svg } = buildChart(SALES, spec);
      const again = redrawChart(SALES, markersOf(attrs));
      expect(again, spec.why).toMatchObject({ svg, via: 'markers' });
    }
  });

  test('whose markers name a missing column is derived from its table', () => {
    const markers = { ...markersOf(buildChart(SALES).attrs), series: '#sales!Z2:Z5' };
    expect(redrawChart(SALES, markers)?.via).toBe('derived');
  });
});

test.each([
  'Monat|Umsatz|Kosten\nJanuar|3|2\nFebruar|4|1',
  'Year|Sold\n2024|3\n2025|4',
  'Town|Share (%)\nRome|30\nOslo|50\nBonn|20',
])('every kind of chart can be had of %j', (text) => {
  const kinds = new Set(buildChart(table(text)).specs.map(({ kind }) => kind));
  expect([...kinds]).toEqual(expect.arrayContaining(KINDS.filter((kind) => kind !== 'bar-grouped')));
});

test('all 24 bars stand there, and a ring shows nothing below zero', () => {
  const towns = table(`Town|Won\n${Array.from({ length: 24 }, (_, at) => `Town ${at}|${at - 1}`).join('\n')}`);
  const { spec, specs } = buildChart(towns);
  expect(rowsFor(towns, spec).length).toBe(24);
  expect(specs.map(({ kind }) => kind)).not.toContain('pie');
});

test('a wanted measure that no chart plots is given the best one', () => {
  const first = buildChart(SALES);
  expect(pickChartSpec(first, 'pie', '#sales!D2:D5')?.y?.name).toBe('Growth %');
});

test('columns of one heading stand side by side all the same', () => {
  const data = table('Town|Plan|Sold|Plan\nRome|1|2|3\nOslo|4|5|6');
  const grouped = buildChart(data).specs.find(({ kind }) => kind === 'bar-grouped')!;
  const series = chartSeriesFor(data, grouped)!;
  expect(series.keys.map((key) => [key, series.at('Rome', key)])).toEqual([
    ['Plan', 1],
    ['Sold', 2],
    ['Plan (2)', 3],
  ]);
});

test('rates are averaged, amounts are added', () => {
  const columns = profile(table('A|Conversion rate|Revenue|Accurate\nx|1|2|3\ny|2|3|4')).columns;
  expect(columns.slice(1).map((column) => aggregateFor(column).fn)).toEqual(['average', 'sum', 'sum']);
});

test('each grid line has a number of its own, also where large ones lie close together', () => {
  const { svg } = buildChart(table('Month|Sold\nJan|10,200\nFeb|10,900\nMar|10,500'));
  const texts = Array.from(svg.matchAll(/text-anchor="end"[^>]*>([^<]*)/g), ([, text]) => text);
  expect(texts).toEqual(['10200', '10400', '10600', '10800', '11000']);
});

test.each([
  ['percent', 0.125, '13%'],
  ['currency', 1250, '$1.3k'],
  ['currency', 12_500, '$13k'],
  ['currency', 999, '$999'],
  ['currency:EUR', 1250, '€1.3k'],
  ['currency:CHF', 999, '999 CHF'],
  [null, 1234, '1.2k'],
  [null, 0.3333, '0.33'],
])('as %s, %d is written as %s', (format, value, text) => {
  expect(axisFormatter(format)(value)).toBe(text);
});
