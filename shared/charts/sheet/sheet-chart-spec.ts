// A chart that floats over a sheet. Its figure's attributes describe it wholly; the drawing inside follows the cells.
import { parseRange } from '../../sheets/formula/references.ts';

export const SHEET_CHART_TYPES = ['column', 'bar', 'line', 'area', 'pie', 'scatter'] as const;
export const SHEET_CHART_LEGENDS = ['bottom', 'right', 'top', 'none'] as const;
export type SheetChartType = (typeof SHEET_CHART_TYPES)[number];
export type SheetChartLegend = (typeof SHEET_CHART_LEGENDS)[number];

export interface SheetChartSpec {
  type: SheetChartType;
  /** Such as "A1:C13". */
  range: string;
  /** Which column of the range holds the labels; -1 for none. */
  x: number;
  /** The plotted columns of the range. */
  series: number[];
  /** The first row names the columns. */
  headers: boolean;
  title: string;
  legend: SheetChartLegend;
}

/** A column of the range, as the editor of the chart lists it. */
export interface SheetChartColumn {
  offset: number;
  letter: string;
  name: string;
}

/** "sheet-chart:edit": the frame tells what a chart shows; the host answers with another description of it. */
export interface SheetChartEdit {
  selector: string;
  spec: SheetChartSpec;
  columns: SheetChartColumn[];
  /** The language of the sheet: a title that nobody has written is in it. */
  lang?: string;
}

export const SHEET_CHART_ATTR = 'data-lx-sheet-chart';

export function sheetChartAttrs(spec: SheetChartSpec): [name: string, value: string][] {
  return [
    [SHEET_CHART_ATTR, ''],
    ['data-lx-chart-type', spec.type],
    ['data-lx-chart-range', spec.range],
    ['data-lx-chart-x', String(spec.x)],
    ['data-lx-chart-series', spec.series.join(',')],
    ['data-lx-chart-headers', spec.headers ? '1' : '0'],
    ['data-lx-chart-title', spec.title],
    ['data-lx-chart-legend', spec.legend],
  ];
}

/** Null when the attributes describe no chart. */
export function readSheetChart(attr: (name: string) => string | null): SheetChartSpec | null {
  const type = SHEET_CHART_TYPES.find((known) => known === attr('data-lx-chart-type'));
  const range = attr('data-lx-chart-range') ?? '';
  if (!type || !parseRange(range)) return null;
  const x = Number(attr('data-lx-chart-x') || 0);
  return {
    type,
    range,
    x: Number.isNaN(x) ? -1 : x,
    series: (attr('data-lx-chart-series') ?? '')
      .split(',')
      .map((part) => part.trim())
      .filter((part) => /^\d+$/.test(part))
      .map(Number),
    headers: attr('data-lx-chart-headers') !== '0',
    title: attr('data-lx-chart-title') ?? '',
    legend: SHEET_CHART_LEGENDS.find((known) => known === attr('data-lx-chart-legend')) ?? 'bottom',
  };
}

/** In pixels, as its figure's style says. */
export function sheetChartSize(width?: string, height?: string): { width: number; height: number } {
  return {
    width: Number.parseFloat(width ?? '') || CHART_SIZE.width,
    height: Number.parseFloat(height ?? '') || CHART_SIZE.height,
  };
}

export const CHART_SIZE = { width: 600, height: 371 };
