// Paints ink and the laser's trail onto a canvas that lies over the page.
import type { Ink, InkBox, InkPoint, InkStroke, InkTool } from './ink.ts';

export interface LaserPoint {
  x: number;
  y: number;
  /** On the page's high-resolution clock. */
  t: number;
}

/**
 * In milliseconds. The layer drops points of this age, and `drawLaser` fades them over the same
 * span.
 */
export const LASER_MS = 900;
const HIGHLIGHTER_OPACITY = 0.42;
/**
 * A radius: a tap with a pen 1 wide would give 0.5 and is drawn with 0.75.
 */
const LEAST_DOT = 0.75;

/** Highlighter marks lie under those of the pen; the stroke that is being drawn lies over all. */
export function paint(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  ratio: number,
  scrollX: number,
  scrollY: number,
  strokes: Ink,
  live: InkStroke | null,
  laser: readonly LaserPoint[],
  now: number,
): void {
  // Strokes can now be drawn in content coordinates. At a ratio of 2, scrolled by 100, x = 150
  // lands on device pixel 150 * 2 - 200 = 100.
  context.setTransform(ratio, 0, 0, ratio, -scrollX * ratio, -scrollY * ratio);
  // The transform applies here too, so the visible area starts at the scroll position, not at 0.
  context.clearRect(scrollX, scrollY, width, height);
  const view = { x0: scrollX, y0: scrollY, x1: scrollX + width, y1: scrollY + height };
  // The live stroke isn't tested this way, since its box doesn't grow while it is drawn.
  const visible = strokes.filter(({ bbox }) => meets(bbox, view));
  for (const tool of ['highlighter', 'pen']) {
    for (const stroke of visible) if (stroke.tool === tool) drawStroke(context, stroke);
  }
  if (live) drawStroke(context, live);
  if (laser.length) drawLaser(context, laser, now);
  context.setTransform(1, 0, 0, 1, 0, 0);
}

export function drawStroke(context: CanvasRenderingContext2D, stroke: InkStroke): void {
  const { points, color, width, tool } = stroke;
  const [first] = points;
  if (!first) return;
  // Keeps the highlighter's blending and opacity from reaching the next stroke.
  context.save();
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.strokeStyle = color;
  context.fillStyle = color;
  context.globalCompositeOperation = tool === 'highlighter' ? 'multiply' : 'source-over';
  context.globalAlpha = tool === 'highlighter' ? HIGHLIGHTER_OPACITY : 1;
  // A single point has no line to stroke, so it becomes a disc. Even pressure, such as a mouse's
  // steady 0.5, takes the smooth way.
  if (points.length === 1) disc(context, first.x, first.y, Math.max(LEAST_DOT, width / 2));
  else if (tool === 'pen' && hasPressureVariation(points)) drawPressed(context, points, width);
  else drawSmooth(context, points, width);
  context.restore();
}

export function drawLaser(context: CanvasRenderingContext2D, trail: readonly LaserPoint[], now: number): void {
  context.save();
  context.globalCompositeOperation = 'source-over';
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.strokeStyle = '#F43F5E';
  for (const [index, to] of trail.entries()) {
    const from = trail[index - 1];
    // A piece is as old as its newer end. At 450 ms `life` is 0.5, which gives an opacity of 0.275
    // and a width of 3.
    const age = now - to.t;
    if (!from || age > LASER_MS) continue;
    const life = 1 - age / LASER_MS;
    context.globalAlpha = 0.55 * life;
    context.lineWidth = 4 * life + 1;
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
  }
  const head = trail.at(-1);
  if (head && now - head.t < LASER_MS) {
    context.globalAlpha = 1;
    context.fillStyle = '#FB7185';
    context.shadowColor = 'rgba(244,63,94,0.9)';
    context.shadowBlur = 18;
    disc(context, head.x, head.y, 6);
    // The glow belongs to the outer disc only; the bright core is drawn without it.
    context.shadowBlur = 0;
    context.fillStyle = '#FFF1F2';
    disc(context, head.x, head.y, 2.4);
  }
  context.restore();
}

/** A pen that is pressed as a mouse would press it draws its plain width. */
export function widthFor(tool: InkTool, width: number, pressure: number): number {
  // The factor runs from 0.4 to 1.6 and is 1 at a pressure of 0.5. A pen 10 wide draws between 4
  // and 16.
  return tool === 'pen' ? width * (0.4 + 1.2 * pressure) : width;
}

const LEAST_VARIATION = 0.04;

/**
 * Measured against the first point, not the one before, so a slow drift counts as well: 0.5 to
 * 0.53 is even, 0.5 to 0.55 is not.
 */
function hasPressureVariation(points: readonly InkPoint[]): boolean {
  const first = points[0]!.p;
  return points.some(({ p }) => Math.abs(p - first) > LEAST_VARIATION);
}

/**
 * Boxes that merely share an edge count as meeting.
 */
function meets(box: InkBox, view: InkBox): boolean {
  return box.x1 >= view.x0 && box.x0 <= view.x1 && box.y1 >= view.y0 && box.y0 <= view.y1;
}

function disc(context: CanvasRenderingContext2D, x: number, y: number, radius: number): void {
  context.beginPath();
  context.arc(x, y, radius, 0, Math.PI * 2);
  context.fill();
}

function drawPressed(context: CanvasRenderingContext2D, points: readonly InkPoint[], width: number): void {
  for (const [index, to] of points.entries()) {
    const from = points[index - 1];
    if (!from) continue;
    // One path has one width, so each piece is stroked by itself with the mean pressure of its
    // ends. The round caps set in `drawStroke` close the joints.
    context.lineWidth = widthFor('pen', width, (from.p + to.p) / 2);
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
  }
}

/** Each inner point pulls the line towards itself; the line passes half-way between two of them. */
function drawSmooth(context: CanvasRenderingContext2D, points: readonly InkPoint[], width: number): void {
  const last = points.at(-1)!;
  context.lineWidth = width;
  context.beginPath();
  context.moveTo(points[0]!.x, points[0]!.y);
  // With two points the loop doesn't run and a straight line is left. For x = 0, 10, 20 the curve
  // goes from 0 to 15, drawn towards 10, and the line below covers the rest to 20.
  for (let index = 1; index < points.length - 1; index++) {
    const { x, y } = points[index]!;
    const next = points[index + 1]!;
    context.quadraticCurveTo(x, y, (x + next.x) / 2, (y + next.y) / 2);
  }
  context.lineTo(last.x, last.y);
  context.stroke();
}
