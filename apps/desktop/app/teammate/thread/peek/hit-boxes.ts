// Where a stretch of a PDF's text lies on its page, as boxes that can be marked.
import { firstWhere } from '#shared/values/first-where.ts';
import type { HitBox, TextLayer, TextRun } from './text-layer.ts';

export interface HitPlace {
  page: number;
  boxes: HitBox[];
}

/** In heights of the letters: how far a box reaches above the baseline, and below it. */
const REACH = [1, -0.2] as const;

export function boxesOf({ text, runs, pageStart }: TextLayer, start: number, end: number): HitPlace {
  const boxes: HitBox[] = [];
  const first = firstWhere(runs, (run) => run.end > start);
  for (let at = first; at < runs.length && runs[at]!.start < end; at++) {
    const run = runs[at]!;
    const [from, to] = [Math.max(start, run.start), Math.min(end, run.end)];
    if (from < to) boxes.push(boxOf(run, text.slice(run.start, run.end), from - run.start, to - run.start));
  }
  const page = boxes[0]?.page ?? Math.max(1, pageStart.findLastIndex((first) => first <= start) + 1);
  return { page, boxes };
}

/** The smallest upright one around the part, however the run is turned. */
function boxOf(run: TextRun, text: string, start: number, end: number): HitBox {
  const shares = [shareAt(text, start, run.font), shareAt(text, end, run.font)].map((share) =>
    run.rtl ? 1 - share : share,
  );
  const along = (share: number, up: number): [x: number, y: number] => [
    run.ox + share * run.ax + up * run.ux,
    run.oy + share * run.ay + up * run.uy,
  ];
  const corners = shares.flatMap((share) => REACH.map((up) => along(share, up)));
  const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return { page: run.page, x, y, w: Math.max(...xs) - x, h: Math.max(...ys) - y };
}

/** How much of a run's width lies before one of its characters, from 0 to 1. */
export function shareAt(text: string, index: number, font: string): number {
  if (index <= 0) return 0;
  if (index >= text.length) return 1;
  const context = measuring();
  if (context) {
    context.font = `100px ${font}`;
    const whole = context.measureText(text).width;
    if (whole > 0) return context.measureText(text.slice(0, index)).width / whole;
  }
  return index / text.length;
}

let canvas: CanvasRenderingContext2D | null | undefined;

function measuring(): CanvasRenderingContext2D | null {
  if (canvas === undefined) {
    canvas = typeof document === 'undefined' ? null : document.createElement('canvas').getContext('2d');
  }
  return canvas;
}
