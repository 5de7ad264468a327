// Draws a sheet's chart at the size of its figure.
import { axisFormatter, tickFormatter } from '../svg/axes.ts';
import { cutTo, lettersIn } from '../svg/letters.ts';
import { colorAt, GRID, LABEL, oneDecimal, QUIET, svgHead, svgText, svgTitle } from '../svg/marks.ts';
import type { SheetChartData } from './chart-data.ts';
import type { SheetChartSpec } from './sheet-chart-spec.ts';

/**
 * Bands for the title and the legend are taken off the figure first, and the drawing gets the area
 * that is left. The pieces are appended in painting order, since later SVG elements cover earlier
 * ones.
 */
export function renderSheetChart(
  data: SheetChartData,
  spec: SheetChartSpec,
  width: number,
  height: number,
): string {
  // A pie is coloured by category and the other types by series, so the legend has to list the
  // same things in the same order.
  const names = spec.type === 'pie' ? data.categories : data.series.map(({ name }) => name);
  const titleBand = spec.title ? 38 : 12;
  const top = titleBand + (spec.legend === 'top' ? 22 : 0);
  const right = spec.legend === 'right' ? 160 : 16;
  const bottom = spec.legend === 'bottom' ? 30 : 10;
  // At 600 by 371 with a title and the legend at the bottom, this is 572 wide and 303 high,
  // starting 38 from the top.
  const area: Area = { left: 12, top, width: width - 12 - right, height: height - top - bottom };
  let svg = svgHead(width, height, spec.title || names.join(', '));
  if (spec.title) {
    // Reckons 8.4 pixels a letter: a width of 600 leaves room for 68.
    const letters = Math.max(3, Math.floor((width - 24) / 8.4));
    svg += svgText(oneDecimal(width / 2), 25, cutTo(spec.title, letters), {
      size: 15,
      fill: LABEL,
      anchor: 'middle',
      weight: 600,
    });
  }
  // Has to be settled before drawing: a pie reads the first series unasked, and the axes take the
  // largest of the categories and divide by their number.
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
  // No numbers at all arrive here as NaN from `ticksAround`.
  if (!Number.isFinite(min) || !Number.isFinite(max)) return [0, 1];
  let [low, high] = [min, max];
  // A single value spans no distance, so the axis is stretched to reach zero: 5 to 5 becomes 0 to
  // 6, and -3 to -3 becomes -3 to 0. For zero itself it runs up to 1.
  if (low === high) {
    high = high === 0 ? 1 : high > 0 ? high * 1.2 : 0;
    if (low > 0) low = 0;
  }
  // From 0 to 93 the raw step is 23.25 and its magnitude 10. The ratio 2.325 is rounded up to 2.5,
  // which gives steps of 25 and an axis from 0 to 100.
  const raw = (high - low) / Math.max(1, count - 1);
  const magnitude = 10 ** Math.floor(Math.log10(raw));
  const step = magnitude * [1, 2, 2.5, 5, 10].find((times) => raw / magnitude <= times)!;
  const first = Math.floor(low / step) * step;
  const last = Math.ceil(high / step) * step;
  const ticks: number[] = [];
  // Multiplying from the first tick keeps rounding errors from adding up, and half a step of slack
  // makes sure that the last one is included. Rounding to nine decimals turns 0.6000000000000001
  // into 0.6.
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

/** Where the figures of a chart stand. */
interface Axes {
  plot: Area;
  /** Round values along the axis of the figures, and those below the points of a scatter chart. */
  ticks: readonly number[];
  /**
   * Empty unless the chart is a scatter chart.
   */
  xTicks: readonly number[];
  shownTick(tick: number): string;
  /** The place of a figure: lying bars grow along `x`, everything else along `y`. */
  x(value: number): number;
  y(value: number): number;
  /** The room of each category, and the middle of one. */
  band: number;
  middle(at: number): number;
  /** Where bars begin. */
  zero: number;
}

function onAxes(data: SheetChartData, spec: SheetChartSpec, area: Area): string {
  // One label without a number is enough to place all points at 1, 2, 3 and so on, rather than
  // mixing real positions with made-up ones.
  const xs = data.xs.every((x) => x !== null) ? (data.xs as number[]) : data.categories.map((_, at) => at + 1);
  const axes = axesOf(data, spec, area, xs);
  const figures = () => {
    if (spec.type === 'scatter') return points(data, axes, xs);
    return spec.type === 'line' || spec.type === 'area' ? lines(data, spec, axes) : bars(data, spec, axes);
  };
  // The grid comes first so that the figures are painted over it.
  return grid(spec, axes) + categoryLabels(data, spec, axes) + figures();
}

function axesOf(
  { series, categories, format }: SheetChartData,
  { type }: SheetChartSpec,
  area: Area,
  xs: readonly number[],
): Axes {
  const isLying = type === 'bar';
  const isScatter = type === 'scatter';
  const values = series.flatMap((one) => one.values.filter((value) => value !== null));
  // Bars and areas grow from zero, so zero must be on their axis, and lines share that rule.
  // Scatter points only need the span they cover.
  const ticks = ticksAround(values, !isScatter);
  const xTicks = isScatter ? ticksAround(xs, false) : [];
  const shownTick = tickFormatter(format, ticks);
  // The margin on the left fits the longest text that will stand there: category names for lying
  // bars, numbers for the rest.
  const longest = isLying
    ? Math.min(LONGEST_BESIDE, Math.max(...categories.map(lettersIn)))
    : Math.max(...ticks.map((tick) => shownTick(tick).length));
  const left = area.left + longest * 6.6 + 8;
  const plot: Area = { left, top: area.top, width: area.left + area.width - left, height: area.height - 22 };
  // The share of the way between the outer ticks: 25 on an axis from 0 to 100 gives 0.25.
  // `niceTicks` returns at least two different values, so the divisor isn't zero.
  const along = (value: number, of: readonly number[]) => (value - of[0]!) / (of.at(-1)! - of[0]!);
  const band = (isLying ? plot.height : plot.width) / categories.length;
  return {
    plot,
    ticks,
    xTicks,
    shownTick,
    // Upright charts other than scatter have no `xTicks`, so this must not be called for them;
    // they place things along the width with `middle`.
    x: (value) => plot.left + plot.width * along(value, isLying ? ticks : xTicks),
    // Turned round because y grows downward in SVG.
    y: (value) => plot.top + plot.height * (1 - along(value, ticks)),
    band,
    // With a band of 100 and the plot starting at 50, the first two middles are 100 and 200.
    middle: (at) => (isLying ? plot.top : plot.left) + band * (at + 0.5),
    zero: Math.min(ticks.at(-1)!, Math.max(ticks[0]!, 0)),
  };
}

function ticksAround(numbers: readonly number[], fromZero: boolean): number[] {
  // NaN passes through Math.min and Math.max, so an empty list ends up as the fallback axis.
  // Starting from 0 instead would pull a scatter chart's axis to zero.
  const first = fromZero ? 0 : (numbers[0] ?? Number.NaN);
  return niceTicks(
    numbers.reduce((least, number) => Math.min(least, number), first),
    numbers.reduce((most, number) => Math.max(most, number), first),
  );
}

/** Names beside lying bars are cut to this. */
const LONGEST_BESIDE = 18;

/** The lines behind the figures, each with its number. */
function grid({ type }: SheetChartSpec, { plot, ticks, xTicks, shownTick, x, y }: Axes): string {
  const [left, right] = [oneDecimal(plot.left), oneDecimal(plot.left + plot.width)];
  const [top, bottom] = [oneDecimal(plot.top), oneDecimal(plot.top + plot.height)];
  const stroke = (tick: number) => (tick === 0 ? QUIET : GRID);
  const isLying = type === 'bar';
  // For columns, lines and areas this list is empty, and the loop over it draws nothing.
  const upward = isLying ? ticks : xTicks;
  // A percent format describes the plotted series, not the numbers under a scatter chart, so those
  // are written without it.
  const shownBelow = isLying ? shownTick : tickFormatter(null, upward);
  let svg = '';
  for (const tick of upward) {
    const at = oneDecimal(x(tick));
    svg += `<line x1="${at}" x2="${at}" y1="${top}" y2="${bottom}" stroke="${stroke(tick)}"/>`;
    svg += below(plot, x(tick), shownBelow(tick));
  }
  // The space beside lying bars belongs to the category names.
  if (isLying) return svg;
  for (const tick of ticks) {
    const at = oneDecimal(y(tick));
    svg += `<line x1="${left}" x2="${right}" y1="${at}" y2="${at}" stroke="${stroke(tick)}"/>`;
    svg += beside(plot, y(tick), shownTick(tick));
  }
  return svg;
}

/** As many as there is room for. */
function categoryLabels(
  { categories }: SheetChartData,
  { type }: SheetChartSpec,
  { plot, band, middle }: Axes,
): string {
  if (type === 'scatter') return '';
  const isLying = type === 'bar';
  const widest = Math.max(...categories.map(lettersIn));
  const room = isLying ? 15 : Math.min(90, widest * 6.6 + 10);
  // Shows one label in so many. With bands of 50 and a widest label of 12 letters, the room is
  // 89.2, so every second label is shown, and each may take up 14 letters of the two bands.
  const each = Math.max(1, Math.ceil(room / band));
  const letters = Math.max(3, Math.floor((band * each - 6) / 6.4));
  return categories
    .map((label, at) => {
      if (at % each !== 0) return '';
      return isLying
        ? beside(plot, middle(at), cutTo(label, LONGEST_BESIDE))
        : below(plot, middle(at), cutTo(label, letters));
    })
    .join('');
}

function below(plot: Area, at: number, text: string): string {
  return svgText(oneDecimal(at), oneDecimal(plot.top + plot.height + 16), text, { anchor: 'middle' });
}

function beside(plot: Area, at: number, text: string): string {
  return svgText(oneDecimal(plot.left - 7), oneDecimal(at + 4), text, { anchor: 'end' });
}

function points(data: SheetChartData, { x, y }: Axes, xs: readonly number[]): string {
  return eachFigure(data, (value, at, of) => {
    const [cx, cy] = [oneDecimal(x(xs[at]!)), oneDecimal(y(value))];
    return `<circle cx="${cx}" cy="${cy}" r="4" fill="${colorAt(of)}" fill-opacity="0.8">${figureTitle(data, at, of)}</circle>`;
  });
}

function lines({ series, categories }: SheetChartData, { type }: SheetChartSpec, axes: Axes): string {
  const { middle, y, zero } = axes;
  return series
    .map(({ values }, of) => {
      const svg = line(values, middle, y, y(zero), colorAt(of), type === 'area');
      // Of interest only when there is a single category; the value may still be null, and then no
      // dot is drawn.
      const [only] = values;
      // One point makes no line.
      if (categories.length !== 1 || only == null) return svg;
      return `${svg}<circle cx="${oneDecimal(middle(0))}" cy="${oneDecimal(y(only))}" r="3.5" fill="${colorAt(of)}"/>`;
    })
    .join('');
}

/** Those of one category stand side by side. */
function bars(data: SheetChartData, { type }: SheetChartSpec, { band, middle, x, y, zero }: Axes): string {
  const isLying = type === 'bar';
  const along = isLying ? x : y;
  // A group takes up 74% of its band, but no more than 64 pixels a series. Two series in a band of
  // 200 get 128 pixels, so their bars start at 64 left of the middle and at the middle.
  const group = Math.min(band * 0.74, 64 * data.series.length);
  const size = group / data.series.length;
  return eachFigure(data, (value, at, of) => {
    const start = middle(at) - group / 2 + size * of;
    const [from, to] = [along(zero), along(value)];
    // A rect can't have a negative size, so a figure below zero starts from its own end instead.
    // The minimum of 1 keeps a bar for zero visible.
    const [first, length] = [Math.min(from, to), Math.max(1, Math.abs(to - from))];
    const box = isLying ? [first, start, length, size * 0.94] : [start, first, size * 0.94, length];
    const [left, top, width, height] = box.map(oneDecimal);
    return `<rect x="${left}" y="${top}" width="${width}" height="${height}" rx="${size > 8 ? 2 : 0}" fill="${colorAt(of)}">${figureTitle(data, at, of)}</rect>`;
  });
}

function eachFigure(
  { series }: SheetChartData,
  draw: (value: number, at: number, of: number) => string,
): string {
  // Missing numbers yield an empty text rather than being filtered out first, so `at` still points
  // to the right category.
  return series
    .flatMap(({ values }, of) => values.map((value, at) => (value === null ? '' : draw(value, at, of))))
    .join('');
}

/**
 * Expects a number at this place; `eachFigure` has already passed over the missing ones.
 */
function figureTitle({ series, categories, format }: SheetChartData, at: number, of: number): string {
  const { name, values } = series[of]!;
  return svgTitle(`${categories[at]}, ${name}`, axisFormatter(format)(values[at]!));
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
  // Keeps the nulls, because the path needs to know where the gaps are; `drawn` is the same list
  // without them, for the filled area.
  const points = values.map((value, at) =>
    value === null ? null : `${oneDecimal(x(at))} ${oneDecimal(y(value))}`,
  );
  const drawn = points.filter((point) => point !== null);
  let svg = '';
  if (isFilled && drawn.length > 1) {
    const [first, last] = [drawn[0]!.split(' ')[0], drawn.at(-1)!.split(' ')[0]];
    svg += `<path d="M${first} ${oneDecimal(floor)} L${drawn.join(' L')} L${last} ${oneDecimal(floor)} Z" fill="${color}" fill-opacity="0.3"/>`;
  }
  // A point whose neighbour before it is missing starts anew with M. For 1, null, 3, 4 the
  // commands are M, M, L.
  const path = points
    .map((point, at) => (point === null ? '' : `${at > 0 && points[at - 1] !== null ? 'L' : 'M'}${point}`))
    .filter(Boolean)
    .join(' ');
  return `${svg}<path d="${path}" fill="none" stroke="${color}" stroke-width="2" stroke-linejoin="round" stroke-linecap="round"/>`;
}

/** The shares of the first series. */
function slices({ categories, series }: SheetChartData, area: Area): string {
  // A share can't be negative, so negative and missing numbers count as 0. They stay in the list
  // to keep categories and colours aligned.
  const values = series[0]!.values.map((value) => Math.max(0, value ?? 0));
  // When all are zero, dividing by 1 gives shares of 0% instead of NaN.
  const total = values.reduce((sum, value) => sum + value, 0) || 1;
  const radius = Math.max(10, Math.min(area.width, area.height) / 2 - 4);
  const [cx, cy] = [area.left + area.width / 2, area.top + area.height / 2];
  const point = (angle: number) =>
    `${oneDecimal(cx + radius * Math.cos(angle))} ${oneDecimal(cy + radius * Math.sin(angle))}`;
  // Starts at the top and runs clockwise. The slices share this running angle, so they must be
  // made in order.
  let angle = -Math.PI / 2;
  return values
    .map((value, at) => {
      const from = angle;
      angle += (value / total) * 2 * Math.PI;
      const title = svgTitle(categories[at]!, `${Math.round((value / total) * 100)}%`);
      // An arc that ends where it starts isn't drawn in SVG, so a slice that is the whole pie
      // becomes a circle.
      if (value === total)
        return `<circle cx="${oneDecimal(cx)}" cy="${oneDecimal(cy)}" r="${oneDecimal(radius)}" fill="${colorAt(at)}">${title}</circle>`;
      // Tells SVG to take the long way round for more than half: a share of 60% spans 1.2π.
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
    // One name per 20 pixels of height; those that don't fit are left out.
    return names
      .slice(0, Math.floor(plot.height / 20))
      .map((name, at) => entry(at, edge + 20, plot.top + 8 + 20 * at, name, 18, 10))
      .join('');
  }
  const baseline = place === 'bottom' ? height - 14 : titleBand + 6;
  // A name of 10 letters gets 88 pixels, and none gets more than 150.
  const widths = names.map((name) => Math.min(150, 22 + 6.6 * Math.min(22, lettersIn(name))));
  let x = Math.max(12, (width - widths.reduce((sum, one) => sum + one, 0)) / 2);
  let svg = '';
  for (const [at, name] of names.entries()) {
    // Goes on instead of stopping, as a shorter name later may still fit. Colours go by `at`, so
    // leaving one out doesn't shift the others.
    if (x + widths[at]! > width - 8) continue;
    svg += entry(at, x + 5, baseline - 4, name, 22, 9);
    x += widths[at]!;
  }
  return svg;
}
