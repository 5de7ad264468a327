// Draws a sheet's chart at the size of its figure.
import { axisFormatter, tickFormatter } from '../svg/axes.ts';
import { cutTo, lettersIn } from '../svg/letters.ts';
import { colorAt, GRID, LABEL, oneDecimal, QUIET, svgHead, svgText, svgTitle } from '../svg/marks.ts';
import type { SheetChartData } from './chart-data.ts';
import type { SheetChartSpec } from './sheet-chart-spec.ts';

export function renderSheetChart(
  data: SheetChartData,
  spec: SheetChartSpec,
  width: number,
  height: number,
): string {
  const names = spec.type === 'pie' ? data.categories : data.series.map(({ name }) => name);
  const titleBand = spec.title ? 38 : 12;
  const top = titleBand + (spec.legend === 'top' ? 22 : 0);
  const right = spec.legend === 'right' ? 160 : 16;
  const bottom = spec.legend === 'bottom' ? 30 : 10;
  const area: Area = { left: 12, top, width: width - 12 - right, height: height - top - bottom };
  let svg = svgHead(width, height, spec.title || names.join(', '));
  if (spec.title) {
    const letters = Math.max(3, Math.floor((width - 24) / 8.4));
    svg += svgText(oneDecimal(width / 2), 25, cutTo(spec.title, letters), {
      size: 15,
      fill: LABEL,
      anchor: 'middle',
      weight: 600,
    });
  }
  const isEmpty = !data.series.length || !data.categories.length;
  if (isEmpty)
    svg += svgText(oneDecimal(width / 2), oneDecimal(height / 2), 'Nothing to plot', {
      size: 12,
      fill: QUIET,
      anchor: 'middle',
    });
  else if (spec.type === 'pie') svg += slices(data, area);
  else svg += onAxes(data, spec, area);
  if (!isEmpty) svg += legend(names, spec.legend, area, width, height, titleBand);
  return `${svg}</svg>`;
}

/** Round values for an axis that holds both ends. */
export function niceTicks(min: number, max: number, count = 5): number[] {
  if (!Number.isFinite(min) || !Number.isFinite(max)) return [0, 1];
  let [low, high] = [min, max];
  if (low === high) {
    high = high === 0 ? 1 : high > 0 ? high * 1.2 : 0;
    if (low > 0) low = 0;
  }
  const raw = (high - low) / Math.max(1, count - 1);
  const magnitude = 10 ** Math.floor(Math.log10(raw));
  const step = magnitude * [1, 2, 2.5, 5, 10].find((times) => raw / magnitude <= times)!;
  const first = Math.floor(low / step) * step;
  const last = Math.ceil(high / step) * step;
  const ticks: number[] = [];
  for (let at = 0; first + at * step <= last + step / 2; at++) {
    ticks.push(Math.round((first + at * step) * 1e9) / 1e9);
  }
  return ticks;
}

interface Area {
  left: number;
  top: number;
  width: number;
  height: number;
}

function onAxes(data: SheetChartData, spec: SheetChartSpec, area: Area): string {
  const isLying = spec.type === 'bar';
  const isScatter = spec.type === 'scatter';
  const values = data.series.flatMap((one) => one.values.filter((value) => value !== null));
  const reach = (numbers: readonly number[], fromZero: boolean) =>
    niceTicks(
      numbers.reduce((least, number) => Math.min(least, number), fromZero ? 0 : (numbers[0] ?? Number.NaN)),
      numbers.reduce((most, number) => Math.max(most, number), fromZero ? 0 : (numbers[0] ?? Number.NaN)),
    );
  const ticks = reach(values, !isScatter);
  const shown = axisFormatter(null);
  const shownTick = tickFormatter(null, ticks);
  const xs = data.xs.every((x) => x !== null) ? (data.xs as number[]) : data.categories.map((_, at) => at + 1);
  const xTicks = isScatter ? reach(xs, false) : [];
  const longest = isLying
    ? Math.min(18, Math.max(...data.categories.map(lettersIn)))
    : Math.max(...ticks.map((tick) => shownTick(tick).length));
  const left = area.left + longest * 6.6 + 8;
  const plot: Area = { left, top: area.top, width: area.left + area.width - left, height: area.height - 22 };
  const along = (value: number, of: readonly number[]) => (value - of[0]!) / (of.at(-1)! - of[0]!);
  const y = (value: number) => plot.top + plot.height * (1 - along(value, ticks));
  const x = (value: number) => plot.left + plot.width * along(value, isLying ? ticks : xTicks);

  let svg = '';
  const across = (at: number, tick: number) =>
    `<line x1="${oneDecimal(plot.left)}" x2="${oneDecimal(plot.left + plot.width)}" y1="${oneDecimal(at)}" y2="${oneDecimal(at)}" stroke="${tick === 0 ? QUIET : GRID}"/>`;
  const upward = (at: number, tick: number) =>
    `<line x1="${oneDecimal(at)}" x2="${oneDecimal(at)}" y1="${oneDecimal(plot.top)}" y2="${oneDecimal(plot.top + plot.height)}" stroke="${tick === 0 ? QUIET : GRID}"/>`;
  const below = (at: number, text: string) =>
    svgText(oneDecimal(at), oneDecimal(plot.top + plot.height + 16), text, { anchor: 'middle' });
  const beside = (at: number, text: string) =>
    svgText(oneDecimal(plot.left - 7), oneDecimal(at + 4), text, { anchor: 'end' });

  const upwardTicks = isLying ? ticks : xTicks;
  const shownBelow = tickFormatter(null, upwardTicks);
  for (const tick of upwardTicks) svg += upward(x(tick), tick) + below(x(tick), shownBelow(tick));
  if (!isLying) for (const tick of ticks) svg += across(y(tick), tick) + beside(y(tick), shownTick(tick));

  const count = data.categories.length;
  const band = (isLying ? plot.height : plot.width) / count;
  const middle = (at: number) => (isLying ? plot.top : plot.left) + band * (at + 0.5);
  if (isLying) {
    const each = Math.max(1, Math.ceil(15 / band));
    for (const [at, label] of data.categories.entries()) {
      if (at % each === 0) svg += beside(middle(at), cutTo(label, 18));
    }
  } else if (!isScatter) {
    const widest = Math.max(...data.categories.map(lettersIn));
    const each = Math.max(1, Math.ceil(Math.min(90, widest * 6.6 + 10) / band));
    const letters = Math.max(3, Math.floor((band * each - 6) / 6.4));
    for (const [at, label] of data.categories.entries()) {
      if (at % each === 0) svg += below(middle(at), cutTo(label, letters));
    }
  }

  const zero = Math.min(ticks.at(-1)!, Math.max(ticks[0]!, 0));
  for (const [of, { name, values: own }] of data.series.entries()) {
    const color = colorAt(of);
    const title = (at: number) => svgTitle(`${data.categories[at]}, ${name}`, shown(own[at]!));
    if (isScatter) {
      for (const [at, value] of own.entries()) {
        if (value !== null)
          svg += `<circle cx="${oneDecimal(x(xs[at]!))}" cy="${oneDecimal(y(value))}" r="4" fill="${color}" fill-opacity="0.8">${title(at)}</circle>`;
      }
    } else if (spec.type === 'line' || spec.type === 'area') {
      svg += line(own, middle, y, y(zero), color, spec.type === 'area');
      if (count === 1) {
        for (const [at, value] of own.entries()) {
          if (value !== null)
            svg += `<circle cx="${oneDecimal(middle(at))}" cy="${oneDecimal(y(value))}" r="3.5" fill="${color}"/>`;
        }
      }
    } else {
      const group = Math.min(band * 0.74, 64 * data.series.length);
      const size = group / data.series.length;
      for (const [at, value] of own.entries()) {
        if (value === null) continue;
        const start = middle(at) - group / 2 + size * of;
        const [from, to] = isLying ? [x(zero), x(value)] : [y(zero), y(value)];
        const [first, length] = [Math.min(from, to), Math.max(1, Math.abs(to - from))];
        const box = isLying ? [first, start, length, size * 0.94] : [start, first, size * 0.94, length];
        const [bx, by, bw, bh] = box.map(oneDecimal);
        svg += `<rect x="${bx}" y="${by}" width="${bw}" height="${bh}" rx="${size > 8 ? 2 : 0}" fill="${color}">${title(at)}</rect>`;
      }
    }
  }
  return svg;
}

/** A missing number leaves a gap in the line; the area below is filled across it. */
function line(
  values: readonly (number | null)[],
  x: (at: number) => number,
  y: (value: number) => number,
  floor: number,
  color: string,
  isFilled: boolean,
): string {
  const points = values.map((value, at) =>
    value === null ? null : `${oneDecimal(x(at))} ${oneDecimal(y(value))}`,
  );
  const drawn = points.filter((point) => point !== null);
  let svg = '';
  if (isFilled && drawn.length > 1) {
    const [first, last] = [drawn[0]!.split(' ')[0], drawn.at(-1)!.split(' ')[0]];
    svg += `<path d="M${first} ${oneDecimal(floor)} L${drawn.join(' L')} L${last} ${oneDecimal(floor)} Z" fill="${color}" fill-opacity="0.3"/>`;
  }
  const path = points
    .map((point, at) => (point === null ? '' : `${at > 0 && points[at - 1] !== null ? 'L' : 'M'}${point}`))
    .filter(Boolean)
    .join(' ');
  return `${svg}<path d="${path}" fill="none" stroke="${color}" stroke-width="2" stroke-linejoin="round" stroke-linecap="round"/>`;
}

/** The shares of the first series. */
function slices({ categories, series }: SheetChartData, area: Area): string {
  const values = series[0]!.values.map((value) => Math.max(0, value ?? 0));
  const total = values.reduce((sum, value) => sum + value, 0) || 1;
  const radius = Math.max(10, Math.min(area.width, area.height) / 2 - 4);
  const [cx, cy] = [area.left + area.width / 2, area.top + area.height / 2];
  const point = (angle: number) =>
    `${oneDecimal(cx + radius * Math.cos(angle))} ${oneDecimal(cy + radius * Math.sin(angle))}`;
  let angle = -Math.PI / 2;
  return values
    .map((value, at) => {
      const from = angle;
      angle += (value / total) * 2 * Math.PI;
      const title = svgTitle(categories[at]!, `${Math.round((value / total) * 100)}%`);
      if (value === total)
        return `<circle cx="${oneDecimal(cx)}" cy="${oneDecimal(cy)}" r="${oneDecimal(radius)}" fill="${colorAt(at)}">${title}</circle>`;
      const isLarge = angle - from > Math.PI ? 1 : 0;
      return `<path d="M${oneDecimal(cx)} ${oneDecimal(cy)} L${point(from)} A${oneDecimal(radius)} ${oneDecimal(radius)} 0 ${isLarge} 1 ${point(angle)} Z" fill="${colorAt(at)}" stroke="#fff">${title}</path>`;
    })
    .join('');
}

function legend(
  names: readonly string[],
  place: SheetChartSpec['legend'],
  plot: Area,
  width: number,
  height: number,
  titleBand: number,
): string {
  const entry = (at: number, x: number, y: number, name: string, letters: number, gap: number) =>
    `<circle cx="${oneDecimal(x)}" cy="${oneDecimal(y)}" r="5" fill="${colorAt(at)}"/>` +
    svgText(oneDecimal(x + gap), oneDecimal(y + 4), cutTo(name, letters), { size: 12 });
  if (place === 'none') return '';
  if (place === 'right') {
    const edge = plot.left + plot.width;
    return names
      .slice(0, Math.floor(plot.height / 20))
      .map((name, at) => entry(at, edge + 20, plot.top + 8 + 20 * at, name, 18, 10))
      .join('');
  }
  const baseline = place === 'bottom' ? height - 14 : titleBand + 6;
  const widths = names.map((name) => Math.min(150, 22 + 6.6 * Math.min(22, lettersIn(name))));
  let x = Math.max(12, (width - widths.reduce((sum, one) => sum + one, 0)) / 2);
  let svg = '';
  for (const [at, name] of names.entries()) {
    if (x + widths[at]! > width - 8) continue;
    svg += entry(at, x + 5, baseline - 4, name, 22, 9);
    x += widths[at]!;
  }
  return svg;
}
