// Charts that stand on a floor: bars, lines and areas, for one series or several.
import type { ChartRow, ChartSeries, ChartSpec } from '../table/chart-types.ts';
import { axisFormatter, scaleFor, tickFormatter } from './axes.ts';
import { cutTo, lettersIn } from './letters.ts';
import { colorAt, GRID, LABEL, oneDecimal, QUIET, svgHead, svgText, svgTitle, VALUE } from './marks.ts';

export function plain(rows: readonly ChartRow[], spec: ChartSpec, width: number, height: number): string {
  const series = [{ name: spec.y?.name ?? '', values: rows.map(({ value }) => value) }];
  return drawn(
    rows.map(({ label }) => label),
    series,
    spec,
    width,
    height,
  );
}

/** Each label stands once, with the value of every series. */
export function withSeries(
  rows: readonly ChartRow[],
  spec: ChartSpec,
  width: number,
  height: number,
  { keys, at }: ChartSeries,
): string {
  const labels = [...new Set(rows.map(({ label }) => label))];
  const series = keys.map((name) => ({ name, values: labels.map((label) => at(label, name)) }));
  return drawn(labels, series, spec, width, height);
}

interface PlottedSeries {
  name: string;
  values: (number | null)[];
}

interface Plot {
  left: number;
  top: number;
  width: number;
  height: number;
  /** The middle of a label's place. */
  x(index: number): number;
  y(value: number): number;
  band: number;
}

function drawn(
  labels: readonly string[],
  series: readonly PlottedSeries[],
  spec: ChartSpec,
  width: number,
  height: number,
): string {
  const shown = axisFormatter(spec.format);
  const values = series.flatMap((one) => one.values.filter((value) => value !== null));
  const scale = scaleFor(values, spec.kind === 'line');
  const hasLegend = series.length > 1;
  const shownTick = tickFormatter(spec.format, scale.ticks);
  const left = 14 + Math.max(...scale.ticks.map((tick) => shownTick(tick).length)) * 6.2;
  const top = hasLegend ? 34 : 14;
  const plot: Plot = {
    left,
    top,
    width: width - left - 14,
    height: height - top - 26,
    band: (width - left - 14) / Math.max(1, labels.length),
    x: (index) => left + plot.band * (index + 0.5),
    y: (value) => top + ((scale.high - value) / (scale.high - scale.low)) * plot.height,
  };
  let svg = svgHead(width, height, spec.y?.name ?? '');
  for (const tick of scale.ticks) {
    const y = oneDecimal(plot.y(tick));
    svg += `<line x1="${oneDecimal(left)}" x2="${width - 14}" y1="${y}" y2="${y}" stroke="${tick === 0 ? QUIET : GRID}"/>`;
    svg += svgText(oneDecimal(left - 7), oneDecimal(plot.y(tick) + 3.5), shownTick(tick), {
      size: 10.5,
      fill: VALUE,
      anchor: 'end',
    });
  }
  svg += labelTexts(labels, plot);
  if (hasLegend) svg += legend(series, left, width);
  const isLine = spec.kind === 'line' || spec.kind === 'area';
  svg += isLine ? lines(labels, series, plot, spec.kind === 'area', shown) : bars(labels, series, plot, shown);
  return `${svg}</svg>`;
}

/** As many as have room; long ones are cut. */
function labelTexts(labels: readonly string[], plot: Plot): string {
  const longest = labels.reduce((most, label) => Math.max(most, lettersIn(label)), 1);
  const each = Math.max(1, Math.ceil(Math.min(64, longest * 6.4 + 8) / plot.band));
  const room = Math.max(3, Math.floor((plot.band * each - 4) / 6.2));
  return labels
    .map((label, at) => {
      if (at % each) return '';
      return svgText(oneDecimal(plot.x(at)), oneDecimal(plot.top + plot.height + 17), cutTo(label, room), {
        size: 10.5,
        fill: LABEL,
        anchor: 'middle',
      });
    })
    .join('');
}

function legend(series: readonly PlottedSeries[], left: number, width: number): string {
  const room = (width - left - 14) / series.length;
  const letters = Math.max(3, Math.floor((room - 22) / 6.4));
  let x = left;
  return series
    .map(({ name }, at) => {
      const text = cutTo(name, letters);
      const mark = `<rect x="${oneDecimal(x)}" y="8" width="10" height="10" rx="2.5" fill="${colorAt(at)}"/>`;
      const words = svgText(oneDecimal(x + 15), 17, text, { fill: LABEL });
      x += Math.min(room, lettersIn(text) * 6.4 + 32);
      return mark + words;
    })
    .join('');
}

function bars(
  labels: readonly string[],
  series: readonly PlottedSeries[],
  plot: Plot,
  shown: (value: number) => string,
): string {
  const group = Math.min(plot.band * 0.72, 56 * series.length);
  const width = group / series.length;
  const floor = floorOf(plot);
  return series
    .flatMap(({ name, values }, of) =>
      values.map((value, at) => {
        if (value === null) return '';
        const end = plot.y(value);
        const x = plot.x(at) - group / 2 + width * of;
        const label = series.length > 1 ? `${labels[at]}, ${name}` : labels[at]!;
        return `<rect x="${oneDecimal(x)}" y="${oneDecimal(Math.min(floor, end))}" width="${oneDecimal(Math.max(1, width - (series.length > 1 ? 1 : 0)))}" height="${oneDecimal(Math.max(1, Math.abs(floor - end)))}" rx="${width > 8 ? 2.5 : 0}" fill="${colorAt(of)}">${svgTitle(label, shown(value))}</rect>`;
      }),
    )
    .join('');
}

function lines(
  labels: readonly string[],
  series: readonly PlottedSeries[],
  plot: Plot,
  isFilled: boolean,
  shown: (value: number) => string,
): string {
  const floor = oneDecimal(floorOf(plot));
  return series
    .map(({ name, values }, of) => {
      const color = colorAt(of);
      let svg = '';
      for (const run of unbroken(values)) {
        const points = run.map(([at, value]) => `${oneDecimal(plot.x(at))} ${oneDecimal(plot.y(value))}`);
        const [first, last] = [oneDecimal(plot.x(run[0]![0])), oneDecimal(plot.x(run.at(-1)![0]))];
        if (isFilled)
          svg += `<path d="M${first} ${floor} L${points.join(' L')} L${last} ${floor} Z" fill="${color}" fill-opacity="0.16"/>`;
        svg += `<path d="M${points.join(' L')}" fill="none" stroke="${color}" stroke-width="2.2" stroke-linejoin="round" stroke-linecap="round"/>`;
        for (const [at, value] of run) {
          const label = series.length > 1 ? `${labels[at]}, ${name}` : labels[at]!;
          svg += `<circle cx="${oneDecimal(plot.x(at))}" cy="${oneDecimal(plot.y(value))}" r="${values.length > 40 ? 1.2 : 3}" fill="${color}">${svgTitle(label, shown(value))}</circle>`;
        }
      }
      return svg;
    })
    .join('');
}

/** Where zero is, or the edge that is nearest to it. */
function floorOf({ top, height, y }: Plot): number {
  return Math.min(top + height, Math.max(top, y(0)));
}

/** A line breaks where there is no value. */
function unbroken(values: readonly (number | null)[]): [at: number, value: number][][] {
  const runs: [number, number][][] = [];
  let run: [number, number][] | null = null;
  for (const [at, value] of values.entries()) {
    if (value === null) run = null;
    else if (run) run.push([at, value]);
    else runs.push((run = [[at, value]]));
  }
  return runs;
}
