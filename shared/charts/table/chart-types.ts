// A chart is bound to columns of a table. These are the records between reading the table and drawing.

export interface ChartCell {
  text: string;
  /** The value behind what the cell shows, its number format and its formula, where it has them. */
  raw: string | null;
  format: string | null;
  formula: string | null;
}

/** The head counts as row 1, so the first data row is row 2. */
export interface ChartTable {
  /** By this, ranges name the table. */
  id: string;
  headers: string[];
  rows: ChartCell[][];
  /** Totals, which are never plotted. */
  footer: ChartCell[][];
}

/** The numbers of a measure are plotted; a category or a time gives the labels; a label is another name for each row. */
export type ChartRole = 'category' | 'time' | 'measure' | 'label' | 'ignore';
export type PeriodShape = 'months' | 'quarters' | 'weekdays' | 'years' | 'iso';

export interface ChartColumn {
  index: number;
  name: string;
  role: ChartRole;
  /** A short reason in lower case, without a full stop. */
  why: string;
  format: string | null;
  shape: PeriodShape | null;
  /** How many different texts it holds, and whether any of them comes twice. */
  distinct: number;
  hasRepeats: boolean;
  /** No ring shows less than nothing. */
  hasNegatives: boolean;
}

export interface ChartProfile {
  columns: ChartColumn[];
  rowCount: number;
  hasFooter: boolean;
  time: ChartColumn[];
  categories: ChartColumn[];
  measures: ChartColumn[];
  labels: ChartColumn[];
  ignored: ChartColumn[];
}

export interface ChartAggregate {
  fn: 'sum' | 'average';
  why: string;
}

export const KINDS = ['bar', 'bar-h', 'bar-grouped', 'line', 'area', 'pie'] as const;
export type ChartKind = (typeof KINDS)[number] | 'none';

export interface ChartSpec {
  kind: ChartKind;
  score: number;
  why: string;
  detail?: string;
  x?: ChartColumn;
  y?: ChartColumn;
  /** Its values split the rows into series. */
  series: ChartColumn | null;
  /** For a chart of several measures, `y` first. */
  measures?: ChartColumn[];
  /** How rows with one label combine; null plots each by itself. */
  aggregate: ChartAggregate | null;
  format: string | null;
  /** Only so many rows, the largest. */
  limit: number | null;
}

export interface ChartRow {
  label: string;
  value: number;
  series: string | null;
}

export interface ChartSeries {
  keys: string[];
  /** Null where the table has nothing. */
  at(label: string, key: string): number | null;
}

/** What a figure says about its chart, as text. */
export interface ChartMarkers {
  viz: string | null;
  source: string | null;
  labels: string | null;
  series: string | null;
  aggregate: string | null;
  format: string | null;
  limit: string | null;
}
