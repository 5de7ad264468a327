import type { ChartRow, ChartSpec } from '../table/chart-types.ts';
import { axisFormatter } from './axes.ts';
import { BLUE, LABEL, oneDecimal, svgHead, svgText, svgTitle, VALUE } from './marks.ts';

/** Lying bars, with the names before them and the values behind. */
export function barH(rows: readonly ChartRow[], spec: ChartSpec, width: number, height: number): string {
  const longest = rows.reduce((most, { label }) => Math.max(most, label.length), 0);
  const left = Math.min(150, Math.max(70, longest * 6.4));
  const plotWidth = width - left - 46;
  const band = (height - 16) / rows.length;
  const full = rows.reduce((most, { value }) => Math.max(most, value), 1);
  const shown = axisFormatter(spec.format);
  let svg = svgHead(width, height, spec.y?.name ?? '');
  for (const [at, { label, value }] of rows.entries()) {
    const top = 8 + band * at + 0.16 * band;
    const length = (value / full) * plotWidth;
    const middle = oneDecimal(top + 0.34 * band + 4);
    svg += `<rect x="${left}" y="${oneDecimal(top)}" width="${oneDecimal(Math.max(1, length))}" height="${oneDecimal(0.68 * band)}" rx="3" fill="${BLUE}">${svgTitle(label, shown(value))}</rect>`;
    svg += svgText(left - 8, middle, label, { fill: LABEL, anchor: 'end' });
    svg += svgText(oneDecimal(left + length + 7), middle, shown(value), { fill: VALUE });
  }
  return `${svg}</svg>`;
}
