import type { ChartRow, ChartSpec } from '../table/chart-types.ts';
import { axisFormatter } from './axes.ts';
import { colorAt, LABEL, oneDecimal, svgHead, svgText, svgTitle, VALUE } from './marks.ts';

/** Shares of a whole, from the top clockwise, with a legend. What is below zero has no slice. */
export function pie(rows: readonly ChartRow[], spec: ChartSpec, width: number, height: number): string {
  const radius = Math.min(0.3 * width, 0.42 * height);
  const [cx, cy] = [radius + 20, height / 2];
  const shown = axisFormatter(spec.format);
  const share = ({ value }: ChartRow) => Math.max(0, value);
  const total = rows.reduce((sum, row) => sum + share(row), 0) || 1;
  let svg = svgHead(width, height, spec.y?.name ?? '');
  let angle = -Math.PI / 2;
  for (const [at, row] of rows.entries()) {
    const end = angle + (share(row) / total) * 2 * Math.PI;
    svg += `<path d="${slice(cx, cy, radius, angle, end)}" fill="${colorAt(at)}" fill-rule="evenodd">${svgTitle(row.label, shown(row.value))}</path>`;
    angle = end;
  }
  for (const [at, { label, value }] of rows.entries()) {
    const y = 22 + 19 * at;
    svg += `<rect x="${cx + radius + 26}" y="${y - 8}" width="10" height="10" rx="2.5" fill="${colorAt(at)}"/>`;
    svg += svgText(cx + radius + 42, y + 1, label, { size: 11.5, fill: LABEL });
    svg += svgText(width - 10, y + 1, shown(value), { size: 11.5, fill: VALUE, anchor: 'end', weight: 600 });
  }
  return `${svg}</svg>`;
}

function slice(cx: number, cy: number, outer: number, from: number, to: number): string {
  const inner = 0.56 * outer;
  const point = (radius: number, angle: number) =>
    `${oneDecimal(cx + radius * Math.cos(angle))} ${oneDecimal(cy + radius * Math.sin(angle))}`;
  if (to - from > 2 * Math.PI - 0.001) {
    // An arc that ends where it began is none: the whole ring is two circles of two halves each.
    const circle = (radius: number) =>
      `M${point(radius, from)} A${radius} ${radius} 0 1 1 ${point(radius, from + Math.PI)} A${radius} ${radius} 0 1 1 ${point(radius, from)} Z`;
    return `${circle(outer)} ${circle(inner)}`;
  }
  const isLarge = to - from > Math.PI ? 1 : 0;
  return (
    `M${point(outer, from)} A${outer} ${outer} 0 ${isLarge} 1 ${point(outer, to)} ` +
    `L${point(inner, to)} A${inner} ${inner} 0 ${isLarge} 0 ${point(inner, from)} Z`
  );
}
