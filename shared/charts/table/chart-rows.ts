// The rows that a chart plots.
import { parseNumericText } from '../../sheets/formula/numeric-text.ts';
import type { ChartCell, ChartColumn, ChartRow, ChartSeries, ChartSpec, ChartTable } from './chart-types.ts';
import { periodOrder } from './periods.ts';

/** The number of a cell; null for texts, also for those made of digits, such as "007". */
export function numberOf(cell: ChartCell | undefined): number | null {
  if (!cell || cell.format === 'text' || /^0\d/.test(cell.text)) return null;
  const number = parseNumericText(cell.raw ?? cell.text);
  return number !== null && Number.isFinite(number) ? number : null;
}

export function rowsFor(table: ChartTable, spec: ChartSpec): ChartRow[] {
  const { kind, x, y, series, aggregate, limit } = spec;
  if (kind === 'none' || !x || !y) return [];
  let rows: ChartRow[] = table.rows
    .map((cells) => ({
      label: textAt(cells, x),
      value: numberOf(cells[y.index]) ?? 0,
      series: series && textAt(cells, series),
    }))
    .filter(({ label }) => label !== '');
  if (!series && aggregate) rows = combined(rows, aggregate.fn);
  const order = periodOrder(x.shape);
  if (order) rows.sort((a, b) => order(a.label, b.label));
  return limit ? rows.sort((a, b) => b.value - a.value).slice(0, limit) : rows;
}

/** By the values of the series column, or by the measures when there are several; null for a chart of one series. */
export function chartSeriesFor(table: ChartTable, spec: ChartSpec): ChartSeries | null {
  const { x, y, series, measures = [] } = spec;
  if (!x || !y) return null;
  if (!series) return measures.length > 1 ? seriesOfMeasures(table, spec, measures) : null;
  const values = new Map<string, Map<string, number>>();
  const keys = new Set<string>();
  for (const cells of table.rows) {
    const [label, key] = [textAt(cells, x), textAt(cells, series)];
    if (!label || !key) continue;
    keys.add(key);
    const ofLabel = values.get(label) ?? new Map<string, number>();
    values.set(label, ofLabel.set(key, numberOf(cells[y.index]) ?? 0));
  }
  return { keys: [...keys], at: (label, key) => values.get(label)?.get(key) ?? null };
}

function seriesOfMeasures(table: ChartTable, spec: ChartSpec, measures: ChartColumn[]): ChartSeries {
  // Two years can have the same headings.
  const nameAt = (at: number) => {
    const { name } = measures[at]!;
    const same = measures.slice(0, at).filter((other) => other.name === name).length;
    return same ? `${name} (${same + 1})` : name;
  };
  const byName = new Map(
    measures.map((y, at) => [
      nameAt(at),
      new Map(rowsFor(table, { ...spec, y, limit: null }).map(({ label, value }) => [label, value])),
    ]),
  );
  return { keys: [...byName.keys()], at: (label, key) => byName.get(key)?.get(label) ?? null };
}

function textAt(cells: readonly ChartCell[], { index }: ChartColumn): string {
  return cells[index]?.text ?? '';
}

/** One row for each label, in the order in which they come first. */
function combined(rows: readonly ChartRow[], fn: 'sum' | 'average'): ChartRow[] {
  const groups = Map.groupBy(rows, ({ label }) => label);
  return [...groups].map(([label, group]) => {
    const sum = group.reduce((total, { value }) => total + value, 0);
    return { label, value: fn === 'sum' ? sum : sum / group.length, series: null };
  });
}
