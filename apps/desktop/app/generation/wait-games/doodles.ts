// What the wait games are drawn with. Everything looks as if it were drawn by hand: each outline is inked twice, a little
// beside itself.
import { GROUND, HEIGHT, WIDTH } from './wait-game.ts';

export const COLOURS = [
  'ink',
  'sky',
  'horizon',
  'cloud',
  'ground',
  'paper',
  'body',
  'blush',
  'out',
  'mark',
  'column',
] as const;

export interface Brush {
  /** Scaled to units. */
  ctx: CanvasRenderingContext2D;
  colours: Record<(typeof COLOURS)[number], string>;
}

export const FIGURE_RADIUS = 13;
/** From the ground to the middle of the body. */
export const FIGURE_RISE = 18;

/** Vyr, by the middle of the body. In colour while in play, grey once out. */
export function drawFigure(brush: Brush, x: number, y: number, { tilt = 0, isOut = false } = {}): void {
  const { ctx, colours } = brush;
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(tilt);
  for (const side of [-1, 1]) {
    ctx.save();
    ctx.translate(side * 6.2, FIGURE_RADIUS + 1.5);
    ctx.rotate(side * 0.12);
    inked(brush, colours.paper, () => ctx.rect(-5.2, -1.5, 10.4, 4.2), 0.8);
    ctx.restore();
  }
  const body = () => ctx.ellipse(0, 0, FIGURE_RADIUS + 0.5, FIGURE_RADIUS, 0, 0, 2 * Math.PI);
  inked(brush, isOut ? colours.out : colours.body, body);
  ctx.fillStyle = isOut ? colours.out : colours.blush;
  for (const side of [-1, 1]) filled(ctx, () => ctx.ellipse(2 + side * 7.6, 3, 2.3, 1.5, 0, 0, 2 * Math.PI));
  ctx.fillStyle = colours.ink;
  for (const side of [-1, 1]) {
    filled(ctx, () => ctx.ellipse(2 + side * 4.2, -2.2, 1.5, isOut ? 0.5 : 2.5, 0, 0, 2 * Math.PI));
  }
  ctx.strokeStyle = colours.ink;
  ctx.lineWidth = 1.3;
  ctx.beginPath();
  if (isOut) ctx.arc(2, 7, 2.8, 1.2 * Math.PI, 1.8 * Math.PI);
  else ctx.arc(2, 2.2, 3, 0.15 * Math.PI, 0.85 * Math.PI);
  ctx.stroke();
  ctx.restore();
}

export const COLUMN_WIDTH = 26;
const CAP = { over: 3, height: 8 };

/** Two columns, one from above and one from the ground, with a cap on each side of the gap. */
export function drawColumns(brush: Brush, x: number, gapTop: number, gapFoot: number): void {
  const { ctx, colours } = brush;
  const box = (left: number, top: number, width: number, height: number) =>
    inked(brush, colours.column, () => ctx.rect(left, top, width, height));
  box(x, -4, COLUMN_WIDTH, gapTop + 4);
  box(x, gapFoot, COLUMN_WIDTH, HEIGHT - GROUND - gapFoot);
  const [left, width] = [x - CAP.over, COLUMN_WIDTH + 2 * CAP.over];
  box(left, gapTop - CAP.height, width, CAP.height);
  box(left, gapFoot, width, CAP.height);
}

const CLOUDS = [
  { x: 40, y: 34, size: 1, speed: 5 },
  { x: 170, y: 62, size: 0.7, speed: 3.5 },
  { x: 280, y: 24, size: 0.85, speed: 4.2 },
];
const CLOUD_ROOM = 40;

/** It is drawn first. The clouds drift to the left and come back on the right. */
export function drawSky({ ctx, colours }: Brush, time: number): void {
  const light = ctx.createLinearGradient(0, 0, 0, HEIGHT);
  light.addColorStop(0, colours.sky);
  light.addColorStop(1, colours.horizon);
  ctx.fillStyle = light;
  ctx.fillRect(0, 0, WIDTH, HEIGHT);
  ctx.fillStyle = colours.cloud;
  const way = WIDTH + 2 * CLOUD_ROOM;
  for (const { x, y, size, speed } of CLOUDS) {
    const left = ((((x - time * speed + CLOUD_ROOM) % way) + way) % way) - CLOUD_ROOM;
    filled(ctx, () => {
      ctx.ellipse(left, y, 20 * size, 7 * size, 0, 0, 2 * Math.PI);
      ctx.ellipse(left - 7 * size, y - 5 * size, 9 * size, 7 * size, 0, 0, 2 * Math.PI);
      ctx.ellipse(left + 6 * size, y - 6 * size, 11 * size, 9 * size, 0, 0, 2 * Math.PI);
    });
  }
}

export function drawGround(brush: Brush): void {
  const { ctx, colours } = brush;
  inked(brush, colours.ground, () => ctx.rect(-4, HEIGHT - GROUND, WIDTH + 8, GROUND + 4));
}

/** Fills a shape and draws its outline, twice. */
export function inked({ ctx, colours }: Brush, fill: string | null, shape: () => void, width = 1.1): void {
  if (fill) {
    ctx.fillStyle = fill;
    filled(ctx, shape);
  }
  ctx.strokeStyle = colours.ink;
  ctx.lineWidth = width;
  ctx.lineJoin = 'round';
  for (const aside of [-0.45, 0.45]) {
    ctx.save();
    ctx.translate(aside, -aside * 0.8);
    ctx.beginPath();
    shape();
    ctx.stroke();
    ctx.restore();
  }
}

function filled(ctx: CanvasRenderingContext2D, shape: () => void): void {
  ctx.beginPath();
  shape();
  ctx.fill();
}
