// Draws a chart as one piece of SVG. The same rows give the same text, in a page as on the server.

import { escapeHtml } from '../../text/escape-html.ts';
import type { ChartRow, ChartSeries, ChartSpec } from '../table/chart-types.ts';
import { barH } from './bars.ts';
import { QUIET, svgText } from './marks.ts';
import { pie } from './ring.ts';
import { plain, withSeries } from './vertical.ts';

export interface ChartSize {
  width?: number;
  height?: number;
  series?: ChartSeries | null;
}

export function renderChartSvg(
  rows: readonly ChartRow[],
  spec: ChartSpec,
  { width = 560, height = 260, series = null }: ChartSize = {},
): string {
  if (spec.kind === 'none' || !rows.length) return emptyChart(spec.y?.name ?? '', width, height);
  if (spec.kind === 'pie') return pie(rows, spec, width, height);
  if (spec.kind === 'bar-h') return barH(rows, spec, width, height);
  if (series && series.keys.length > 1) return withSeries(rows, spec, width, height, series);
  return plain(rows, spec, width, height);
}

function emptyChart(name: string, width: number, height: number): string {
  const words = svgText(width / 2, height / 2, 'Nothing to plot', { size: 12, fill: QUIET, anchor: 'middle' });
  return `<svg viewBox="0 0 ${width} ${height}" width="100%" height="100%" role="img" aria-label="${escapeHtml(name)}">${words}</svg>`;
}
