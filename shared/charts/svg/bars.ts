import type { ChartRow, ChartSpec } from '../table/chart-types.ts';
import { axisFormatter } from './axes.ts';
import { lettersIn } from './letters.ts';
import { BLUE, LABEL, oneDecimal, svgHead, svgText, svgTitle, VALUE } from './marks.ts';

/** Lying bars, with the names before them and the values behind. */
export function barH(rows: readonly ChartRow[], spec: ChartSpec, width: number, height: number): string {
  const longest = rows.reduce((most, { label }) => Math.max(most, lettersIn(label)), 0);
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
    svg += nameBefore(left - 8, top + 0.34 * band, band, label);
    svg += svgText(oneDecimal(left + length + 7), middle, shown(value), { fill: VALUE });
  }
  return `${svg}</svg>`;
}

/** A name that is too long for one line goes on in a second one, and is written smaller where even that has no room. */
function nameBefore(end: number, middle: number, band: number, name: string): string {
  const lines = lettersIn(name) * LETTER * 11 > end ? halves(name) : [name];
  const longest = Math.max(...lines.map(lettersIn));
  const size = Math.min(11, lines.length > 1 ? band / 2.1 : 11, end / (longest * LETTER));
  const first = middle + 4 - ((lines.length - 1) * size * 1.1) / 2;
  return lines
    .map((line, at) =>
      svgText(end, oneDecimal(first + at * size * 1.1), line, {
        size: Math.floor(size * 10) / 10,
        fill: LABEL,
        anchor: 'end',
      }),
    )
    .join('');
}

/** How wide a letter is, as a share of the size of the text. */
const LETTER = 0.5;

/** Two lines, broken at the space that is nearest to the middle. */
function halves(name: string): string[] {
  const spaces = [...name.matchAll(/ /g)].map(({ index }) => index);
  if (!spaces.length) return [name];
  const off = (at: number) => Math.abs(at - name.length / 2);
  const at = spaces.reduce((best, space) => (off(space) < off(best) ? space : best));
  return [name.slice(0, at), name.slice(at + 1)];
}
