// Graphs of functions and points.
import type { ElementBuildOptions } from '../builders/build-options.ts';
import { curvePaths } from './curve-paths.ts';
import { type Curve, compileExpr } from './expression.ts';
import { ACCENTS, figureMarkup, leader, lineHeight, round, TEXT, textMarkup } from './figure-frame.ts';
import { entriesOf, isNum, textOf } from './figure-values.ts';
import { type Box, LabelPlaces, type Spot } from './label-places.ts';
import { textWidth, widest, wrapped } from './text-size.ts';

/**
 * After reading, min lies below max; the drawing divides by their difference.
 */
export interface AxisRange {
  min: number;
  max: number;
  label: string;
}

export interface GraphSpec {
  curves: { expr: string; label: string; at: Curve }[];
  points: { x: number; y: number; label: string }[];
  x: AxisRange;
  y: AxisRange;
  caption: string;
}

/**
 * Settles x before y, because yRange samples the curves between the ends of x. Curves that do not
 * compile and points whose coordinates are no numbers are dropped; undefined means that neither
 * kind is left.
 */
export function readGraphSpec(value: unknown): GraphSpec | undefined {
  const [answer] = entriesOf([value], 1);
  if (!answer) return undefined;
  const curves = entriesOf(answer.curves, 3).flatMap(({ expr, label }) => {
    const at = compileExpr(textOf(expr, 400));
    return at ? [{ expr: textOf(expr, 400).trim(), label: textOf(label, 40), at }] : [];
  });
  const points = entriesOf(answer.points, 8).flatMap(({ x, y, label }) =>
    isNum(x) && isNum(y) ? [{ x, y, label: textOf(label, 40) }] : [],
  );
  if (!curves.length && !points.length) return undefined;
  const [statedX = {}] = entriesOf([answer.x], 1);
  const [statedY = {}] = entriesOf([answer.y], 1);
  const x = xRange(statedX, points);
  return {
    curves,
    points,
    x: { ...x, label: textOf(statedX.label, 30) || 'x' },
    y: { ...yRange(statedY, x, curves, points), label: textOf(statedY.label, 30) || 'y' },
    caption: textOf(answer.caption, 200),
  };
}

type Ends = { min: number; max: number };

function xRange(stated: Record<string, unknown>, points: GraphSpec['points']): Ends {
  let min = isNum(stated.min) ? stated.min : -5;
  let max = isNum(stated.max) ? stated.max : 5;
  // An end stated alone can also cross the default of the other: a min of 7 without a max gives 7
  // to 5, and both fall back to -5 and 5.
  if (max <= min) [min, max] = [-5, 5];
  const places = points.map((point) => point.x);
  // Widening comes last, so the points lie within the range whatever was stated.
  return { min: Math.min(min, ...places), max: Math.max(max, ...places) };
}

const SAMPLES = 121;
/** A graph so many times higher than wide shows nothing but upright lines. */
const FLAT = 60;

function yRange(
  stated: Record<string, unknown>,
  x: Ends,
  curves: GraphSpec['curves'],
  points: GraphSpec['points'],
): Ends {
  const sampled = curves.flatMap(({ at }) =>
    Array.from({ length: SAMPLES }, (_, i) => at(x.min + ((x.max - x.min) * i) / (SAMPLES - 1))),
  );
  // Poles and places where a curve has no value must go, or a single one would spoil low and high.
  const curveHeights = sampled.filter(Number.isFinite);
  const pointHeights = points.map((point) => point.y);
  const heights = [...curveHeights, ...pointHeights];
  // With 0 among the heights, a range that is not stated includes the x-axis.
  const [low, high] = [Math.min(0, ...heights), Math.max(0, ...heights)];
  const min = isNum(stated.min) ? stated.min : low;
  const max = isNum(stated.max) ? stated.max : high;
  const spread = high - low;
  const covers = max > min && heights.every((height) => height >= min - 1e-9 && height <= max + 1e-9);
  // A stated range that holds every height is still refused if it is more than 1.6 times their
  // spread. For the curve x on -5 to 5 the spread is 10: -6 to 6 stays, -10 to 10 does not.
  const isTooLoose = covers && spread > 0 && max - min > 1.6 * spread;
  const width = x.max - x.min;
  const isStated = isNum(stated.min) || isNum(stated.max);
  if (covers && !isTooLoose && (isStated || spread <= FLAT * width)) return { min, max };
  // A curve that lies on 0 has no spread; the 1 in its place gives -0.1 to 0.1 instead of a range
  // without height.
  const pad = 0.1 * (spread || 1);
  const whole = { min: low - pad, max: high + pad };
  if (whole.max - whole.min <= FLAT * width) return whole;
  // A curve that runs away would flatten the rest; but what is shown must still be most of it.
  const cut = { min: Math.max(whole.min, -10 * width), max: Math.min(whole.max, 10 * width) };
  const isSeen = (height: number) => height >= cut.min && height <= cut.max;
  const isMost = curveHeights.filter(isSeen).length * 2 > curveHeights.length;
  // The whole range returns if a point, or at least half of the curve samples, would be lost: x +
  // 10000 has no sample within ±100.
  return pointHeights.every(isSeen) && (isMost || !curveHeights.length) ? cut : whole;
}

const WIDTH = 560;
const PLOT_HEIGHT = 340;
const CURVE_STEPS = 800;

/**
 * The order follows the layout: the height of the legend sets the top of the plot and the widths
 * of the tick texts set its left edge, and only then can toX and toY turn values into places. The
 * drawn curves and both axes also go to pointsMarkup, as lines for the labels to avoid.
 */
export function buildGraphFigure(spec: GraphSpec, options: ElementBuildOptions): string {
  const { x, y, curves, points } = spec;
  const legend = legendMarkup(curves);
  const xTicks = ticks(x, 9);
  const yTicks = ticks(y, 7);
  // The texts end 7 left of the plot, so 12 leaves 5 between them and the edge of the picture.
  const left = Math.max(26, ...yTicks.map((tick) => textWidth(tick.text, 12) + 12));
  const plot: Box = {
    x: left,
    y: legend.height + lineHeight(TEXT) + 8,
    width: WIDTH - left - 14,
    height: PLOT_HEIGHT,
  };
  const toX = (value: number) => plot.x + ((value - x.min) / (x.max - x.min)) * plot.width;
  const toY = (value: number) => plot.y + plot.height - ((value - y.min) / (y.max - y.min)) * plot.height;
  const bottom = plot.y + plot.height;
  const right = plot.x + plot.width;

  const grid = [
    ...xTicks.map(({ value }) => `M${round(toX(value))} ${round(plot.y)}V${round(bottom)}`),
    ...yTicks.map(({ value }) => `M${round(plot.x)} ${round(toY(value))}H${round(right)}`),
  ].join('');
  // The axes stand at zero, or at the edge that is nearest to it.
  const zeroX = toX(Math.min(x.max, Math.max(x.min, 0)));
  // With y from 3 to 9 the clamp gives 3, so the axis runs along the lower edge.
  const zeroY = toY(Math.min(y.max, Math.max(y.min, 0)));
  const axes = `M${round(plot.x)} ${round(zeroY)}H${round(right + 6)}m-5-4 5 4-5 4M${round(zeroX)} ${round(bottom)}V${round(plot.y - 6)}m-4 5 4-5 4 5`;

  // curvePaths works in the graph's own values and gives a list of runs for each curve. Runs stay
  // separate, so that no line joins the two sides of a pole.
  const drawn = curves.map(({ at }) =>
    curvePaths(at, x, y, CURVE_STEPS).map((run) => run.map((spot) => ({ x: toX(spot.x), y: toY(spot.y) }))),
  );
  const lines = drawn
    .map((runs, i) => {
      const d = runs.map((run) => `M${run.map((spot) => `${round(spot.x)} ${round(spot.y)}`).join('L')}`);
      return `<path d="${d.join('')}" stroke-width="2.6" style="stroke:${ACCENTS[i]}"/>`;
    })
    .join('');

  const yLabel = spec.y.label;
  // Centred over the y-axis but kept 2 away from both sides of the picture, as the axis may stand
  // near one.
  const yLabelX = Math.min(
    Math.max(zeroX - textWidth(yLabel, TEXT) / 2, 2),
    WIDTH - textWidth(yLabel, TEXT) - 2,
  );
  const height = bottom + 20 + lineHeight(TEXT) + 4;
  return figureMarkup(options, 'graph', {
    width: WIDTH,
    height,
    caption: spec.caption,
    says: [
      ...curves.map(({ expr, label }) =>
        [label, /=/.test(expr) ? expr : `y = ${expr}`].filter(Boolean).join(': '),
      ),
      ...points.map((point) => `${point.label} (${point.x}, ${point.y})`.trim()),
    ].join('; '),
    body: [
      legend.markup,
      `<path d="${grid}" stroke="currentColor" stroke-opacity=".13"/>`,
      `<path d="${axes}" stroke="currentColor" stroke-opacity=".75" stroke-width="1.4"/>`,
      xTicks.map((tick) =>
        textMarkup([tick.text], toX(tick.value), bottom + 13, 'text-anchor="middle" fill-opacity=".75"', 12),
      ),
      yTicks.map((tick) =>
        textMarkup([tick.text], plot.x - 7, toY(tick.value), 'text-anchor="end" fill-opacity=".75"', 12),
      ),
      textMarkup([yLabel], yLabelX, legend.height + lineHeight(TEXT) / 2 - 2, 'font-style="italic"'),
      textMarkup(
        [spec.x.label],
        right,
        bottom + 20 + lineHeight(TEXT) / 2,
        'text-anchor="end" font-style="italic"',
      ),
      lines,
      pointsMarkup(
        points.map((point) => ({ x: toX(point.x), y: toY(point.y), label: point.label.trim() })),
        plot,
        [
          ...drawn.flat(),
          [
            { x: plot.x, y: zeroY },
            { x: right, y: zeroY },
          ],
          [
            { x: zeroX, y: plot.y },
            { x: zeroX, y: bottom },
          ],
        ],
      ),
    ]
      .flat()
      .join(''),
  });
}

/**
 * Runs and the dots of all points go in first; otherwise the label of the first point could cover
 * the dot of the second. A point keeps its dot even when its label finds no place.
 */
function pointsMarkup(points: (Spot & { label: string })[], plot: Box, runs: Spot[][]): string {
  const places = new LabelPlaces({ x: 2, y: plot.y, width: WIDTH - 4, height: plot.height });
  for (const run of runs) places.avoidLine(run);
  for (const point of points) places.blockDot(point, 6);
  return points
    .map((point) => {
      const dot = `<circle cx="${round(point.x)}" cy="${round(point.y)}" r="4.5" fill="currentColor"/>`;
      const lines = wrapped(point.label, TEXT, 170);
      const size = { width: widest(lines, TEXT) + 4, height: lines.length * lineHeight(TEXT) };
      const box = lines.length ? places.place(point, size, 7, { x: 1, y: -1 }) : undefined;
      if (!box) return dot;
      return dot + leader(point, box) + textMarkup(lines, box.x + 2, box.y + lineHeight(TEXT) / 2);
    })
    .join('');
}

function legendMarkup(curves: GraphSpec['curves']): { markup: string; height: number } {
  const row = lineHeight(TEXT) + 3;
  let [x, y] = [2, row / 2];
  const entries = curves.map(({ label, expr }, i) => {
    // A single curve without a label needs no legend; several are told apart by their expressions.
    const text = label.trim() || (curves.length > 1 ? expr.slice(0, 40) : '');
    if (!text) return '';
    const width = 30 + textWidth(text, TEXT);
    // The test x > 2 keeps an entry wider than the picture from leaving an empty row before it.
    if (x > 2 && x + width > WIDTH) [x, y] = [2, y + row];
    const entry =
      `<path d="M${round(x)} ${round(y)}h20" stroke-width="3" style="stroke:${ACCENTS[i]}"/>` +
      textMarkup([text], x + 27, y);
    x += width + 16;
    return entry;
  });
  const markup = entries.join('');
  // Here y is the middle of the last row; without entries the legend takes no height.
  return { markup, height: markup ? y + row / 2 + 4 : 0 };
}

/** Round numbers along an axis, at most about so many. */
function ticks({ min, max }: Ends, most: number): { value: number; text: string }[] {
  const rough = (max - min) / most;
  // From 0 to 10 with at most 9 ticks the rough step is 1.11, and 2 is the first round step that
  // is no smaller: 0, 2 and so on up to 10.
  const power = 10 ** Math.floor(Math.log10(rough));
  const step = power * ([1, 2, 5, 10].find((factor) => factor * power >= rough) ?? 10);
  const found = [];
  // Multiplying a whole n avoids the error that adding up steps would gather. The 1e-9 keeps ticks
  // that fall on the very ends, and the bound on the count ends the loop in any case.
  for (let n = Math.ceil(min / step - 1e-9); n * step <= max + step * 1e-9 && found.length <= 2 * most; n++) {
    found.push({ value: n * step, text: written(n * step, step) });
  }
  return found;
}

function written(value: number, step: number): string {
  // Beside the step, so small a value is only a rounding error around 0.
  if (Math.abs(value) < step / 1e6) return '0';
  const isFar = Math.abs(value) >= 1e6 || step < 1e-4;
  // Eight digits clear away binary remains, so 0.30000000000000004 reads 0.3; 2,000,000 reads 2e6.
  const text = isFar
    ? value.toExponential(1).replace('.0e', 'e').replace('e+', 'e')
    : String(Number(value.toPrecision(8)));
  return text.replace('-', '−');
}
