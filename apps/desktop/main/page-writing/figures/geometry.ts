// Geometric figures: points, the lines between them, and angles, in their true proportions.
import type { ElementBuildOptions } from '../builders/build-options.ts';
import { figureMarkup, leader, lineHeight, round, TEXT, textMarkup } from './figure-frame.ts';
import { entriesOf, isNum, textOf, trimmed } from './figure-values.ts';
import { LabelPlaces, type Spot } from './label-places.ts';
import { textWidth } from './text-size.ts';

/**
 * Segments and angles hold only names that are keys of points; readGeometrySpec ensures this, and
 * the look-ups while drawing rely on it. Here y still grows upwards.
 */
export interface GeometrySpec {
  points: Map<string, Spot>;
  segments: { from: string; to: string; label: string }[];
  angles: { at: string; from: string; to: string; label: string; right: boolean }[];
  caption: string;
}

export function readGeometrySpec(value: unknown): GeometrySpec | undefined {
  const [answer] = entriesOf([value], 1);
  if (!answer || !Array.isArray(answer.points)) return undefined;
  const points = new Map<string, Spot>();
  // The first point of a name wins; a later one with the same name is ignored.
  for (const { name: written, x, y } of entriesOf(answer.points, 12)) {
    const name = trimmed(written, 4);
    if (name && isNum(x) && isNum(y) && !points.has(name)) points.set(name, { x, y });
  }
  if (points.size < 2) return undefined;
  const segments = entriesOf(answer.segments, 20).flatMap((entry) => {
    const [from, to] = [trimmed(entry.from, 40), trimmed(entry.to, 40)];
    return points.has(from) && points.has(to) && from !== to
      ? [{ from, to, label: trimmed(entry.label, 16) }]
      : [];
  });
  if (!segments.length) return undefined;
  const angles = entriesOf(answer.angles, 8).flatMap((entry) => {
    const [at, from, to] = [entry.at, entry.from, entry.to].map((name) => trimmed(name, 40)) as [
      string,
      string,
      string,
    ];
    return points.has(at) && points.has(from) && points.has(to)
      ? [{ at, from, to, label: trimmed(entry.label, 12), right: entry.right === true }]
      : [];
  });
  return { points, segments, angles, caption: textOf(answer.caption, 200) };
}

const WIDTH = 520;
const MOST_HEIGHT = 380;
const EDGE = 44;

/**
 * Enters all dots, segments and arcs into places before the first label is placed, or a label
 * could be put on one that comes later. Names, angle labels and segment labels then follow in this
 * order, each with a direction to go: away from the point's lines, along the middle of the angle,
 * or outwards from the middle of the points.
 */
export function buildGeometryFigure(spec: GeometrySpec, options: ElementBuildOptions): string {
  const { places: spots, height } = onPaper(spec.points);
  const at = (name: string) => spots.get(name)!;
  const all = [...spots.values()];
  const middle = { x: mean(all.map(({ x }) => x)), y: mean(all.map(({ y }) => y)) };
  const places = new LabelPlaces({ x: 2, y: 2, width: WIDTH - 4, height: height - 4 });
  for (const spot of all) places.blockDot(spot, 4);
  for (const { from, to } of spec.segments) places.avoidLine([at(from), at(to)]);

  const lines = spec.segments.map(({ from, to }) => {
    const [a, b] = [at(from), at(to)];
    return `M${round(a.x)} ${round(a.y)}L${round(b.x)} ${round(b.y)}`;
  });
  // Counts the angles already met at a corner; each further arc gets a radius 9 larger, so that
  // arcs at one corner do not coincide.
  const met = new Map<string, number>();
  const angles = spec.angles.map((angle) => {
    const nth = met.get(angle.at) ?? 0;
    met.set(angle.at, nth + 1);
    return drawnAngle(at(angle.at), at(angle.from), at(angle.to), angle.right, nth);
  });
  for (const angle of angles) places.avoidLine(angle?.outline ?? []);

  // An empty text, or one that finds no place, yields an empty string, so the results can be
  // joined without a check.
  const label = (text: string, anchor: Spot, gap: number, towards: Spot, attributes = '') => {
    if (!text) return '';
    const size = { width: textWidth(text, TEXT) + 4, height: lineHeight(TEXT) };
    const box = places.place(anchor, size, gap, towards);
    if (!box) return '';
    return leader(anchor, box) + textMarkup([text], box.x + 2, box.y + box.height / 2, attributes);
  };
  const names = [...spots].map(([name, spot]) =>
    label(name, spot, 5, awayFrom(spec, spots, name, middle), 'font-weight="650" font-style="italic"'),
  );
  const angleLabels = spec.angles.map((angle, i) => {
    const drawn = angles[i];
    return drawn ? label(angle.label, drawn.middle, 2, drawn.towards, 'fill-opacity=".85"') : '';
  });
  const segmentLabels = spec.segments.map(({ from, to, label: text }) => {
    const [a, b] = [at(from), at(to)];
    const half = { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 };
    // This stands at right angles to the segment, and the sign of the product below tells whether
    // it points away from the middle. From (0, 0) to (10, 0) it is (0, -10), upwards on the page;
    // with the middle at (5, 5) the product is -10 · -5 = 50, so the label goes up.
    const across = { x: b.y - a.y, y: a.x - b.x };
    const isOutward = across.x * (half.x - middle.x) + across.y * (half.y - middle.y) >= 0;
    return label(text, half, 4, isOutward ? across : { x: -across.x, y: -across.y });
  });

  return figureMarkup(options, 'geometry', {
    width: WIDTH,
    height,
    caption: spec.caption,
    says: [
      ...spec.segments.map(({ from, to, label: text }) => `${from}${to}${text && `: ${text}`}`),
      ...spec.angles.map(
        (angle) => `∠${angle.from}${angle.at}${angle.to}: ${angle.label || (angle.right ? '90°' : '?')}`,
      ),
    ].join('; '),
    body: [
      ...angles.map((angle) => angle?.markup ?? ''),
      `<path d="${lines.join('')}" stroke="currentColor" stroke-width="2"/>`,
      ...all.map(({ x, y }) => `<circle cx="${round(x)}" cy="${round(y)}" r="3.2" fill="currentColor"/>`),
      ...names,
      ...angleLabels,
      ...segmentLabels,
    ].join(''),
  });
}

/** As large as the picture allows, with the same scale for both directions. */
function onPaper(points: Map<string, Spot>): { places: Map<string, Spot>; height: number } {
  const xs = [...points.values()].map(({ x }) => x);
  const ys = [...points.values()].map(({ y }) => y);
  const [left, top] = [Math.min(...xs), Math.max(...ys)];
  const [width, height] = [Math.max(...xs) - left, top - Math.min(...ys)];
  // Points in a row have no width or no height; the tiny divisor makes that quotient infinite, and
  // the other direction decides. If all points coincide, both are infinite and the factor becomes
  // 1. Points spanning 4 by 3 get min(432 / 4, 292 / 3), about 97.3.
  const scale = Math.min(
    (WIDTH - 2 * EDGE) / (width || Number.MIN_VALUE),
    (MOST_HEIGHT - 2 * EDGE) / (height || Number.MIN_VALUE),
  );
  const factor = Number.isFinite(scale) ? scale : 1;
  const start = (WIDTH - width * factor) / 2;
  // Subtracting y from top turns the upward y of the points into the downward y of the page.
  const places = new Map(
    [...points].map(([name, { x, y }]) => [
      name,
      { x: start + (x - left) * factor, y: EDGE + (top - y) * factor },
    ]),
  );
  return { places, height: height * factor + 2 * EDGE };
}

/** Where a point's name lies best: opposite to the lines that leave it. */
function awayFrom(spec: GeometrySpec, spots: Map<string, Spot>, name: string, middle: Spot): Spot {
  const here = spots.get(name)!;
  const sum = { x: 0, y: 0 };
  // Adds a unit vector against each line, so a long line counts no more than a short one. Lines to
  // the right and straight down give (-1, -1): the name goes up and to the left.
  for (const { from, to } of spec.segments) {
    const other = from === name ? spots.get(to) : to === name ? spots.get(from) : undefined;
    const length = other && Math.hypot(other.x - here.x, other.y - here.y);
    if (!other || !length) continue;
    sum.x -= (other.x - here.x) / length;
    sum.y -= (other.y - here.y) / length;
  }
  // Where a straight line runs through the point, the vectors cancel out, and the name goes away
  // from the middle of the figure instead; -1 sends it upwards when both lie at the same height.
  return Math.hypot(sum.x, sum.y) > 0.2 ? sum : { x: here.x - middle.x, y: here.y - middle.y || -1 };
}

interface DrawnAngle {
  markup: string;
  outline: Spot[];
  /** From here the label is placed in the direction `towards`. */
  middle: Spot;
  towards: Spot;
}

function drawnAngle(at: Spot, from: Spot, to: Spot, isRight: boolean, nth: number): DrawnAngle | undefined {
  const arms = [from, to].map((spot) => Math.hypot(spot.x - at.x, spot.y - at.y));
  const least = Math.min(...arms);
  // An arm without length has no direction, so there is no angle to draw.
  if (!least) return undefined;
  const start = Math.atan2(from.y - at.y, from.x - at.x);
  let turn = Math.atan2(to.y - at.y, to.x - at.x) - start;
  // The difference of two results of atan2 can be nearly a full turn. Brought back to half a turn
  // at most, it opens the smaller angle: from 170° to -170° is -340°, which becomes 20°.
  if (turn > Math.PI) turn -= 2 * Math.PI;
  if (turn < -Math.PI) turn += 2 * Math.PI;
  const on = (angle: number, distance: number) => ({
    x: at.x + Math.cos(angle) * distance,
    y: at.y + Math.sin(angle) * distance,
  });
  // The shorter arm limits the mark, which so ends well before the next point: with arms of 30 and
  // 80 the third arc gets 18, not 44.
  const radius = Math.min(isRight ? 15 : 26 + nth * 9, least * 0.6);
  // At 90° these three points and the corner form a square, whose diagonal is √2 times its side.
  // Otherwise twelve short chords stand for the arc.
  const outline = isRight
    ? [on(start, radius), on(start + turn / 2, radius * Math.SQRT2), on(start + turn, radius)]
    : Array.from({ length: 13 }, (_, i) => on(start + (turn * i) / 12, radius));
  const path = outline.map(({ x, y }) => `${round(x)} ${round(y)}`).join('L');
  const accent = 'style="stroke:var(--lx-accent-1);fill:var(--lx-accent-1)"';
  return {
    markup: `<path d="M${round(at.x)} ${round(at.y)}L${path}Z" fill-opacity=".14" stroke="none" ${accent.replace('stroke:var(--lx-accent-1);', '')}/><path d="M${path}" stroke-width="1.8" style="stroke:var(--lx-accent-1)"/>`,
    outline,
    middle: on(start + turn / 2, radius),
    towards: { x: Math.cos(start + turn / 2), y: Math.sin(start + turn / 2) },
  };
}

/**
 * Needs at least one value; a figure that was read has two points or more.
 */
function mean(values: number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length;
}
