// The small things beside the face: a lens to search with, a pen, the sheet that is being made. Where each is and how it
// looks follows from the time alone; coordinates are those of the 32 unit drawing.

import type { Point } from './looking.ts';
import { easeInOut, rng } from './noise.ts';
import { type Direction, type FaceActivity, GAZE_X, GAZE_Y } from './pose.ts';
import { lineMsFor, sweepAt, WRITE_SHARE } from './procedural.ts';

export const PROP_KINDS = ['lens', 'pen', 'sheet', 'picture', 'doc', 'query', 'sparks'] as const;
export type PropKind = (typeof PROP_KINDS)[number];

const PROPS: Partial<Record<FaceActivity, PropKind>> = {
  searching: 'lens',
  writing: 'pen',
  making: 'sheet',
  building: 'sheet',
  drawing: 'picture',
  reading: 'doc',
  error: 'query',
  done: 'sparks',
  proud: 'sparks',
};

export function propFor(activity: FaceActivity): PropKind | null {
  return PROPS[activity] ?? null;
}

export interface PropMoment {
  kind: PropKind;
  /** Milliseconds since it came. */
  age: number;
  /** Milliseconds since it began to leave. */
  leaving: number | null;
  /** It leaves because what it stands for was handed over. */
  handoff: boolean;
  /** Milliseconds since the activity began: the pen writes where the eyes look. */
  time: number;
  seed: number;
  d: Direction;
  rate: number;
  gaze: Point;
}

export interface PropFrame {
  opacity: number;
  x: number;
  y: number;
  rot: number;
  scale: number;
  /** The pen's line, as path data. */
  line?: string;
  /** How much of the line or hook stands; above 1 it goes again, from its beginning. */
  draw?: number;
  nib?: Point;
  /** How many blocks stand, the last one in part. */
  blocks?: number;
  /** How far each ray has come, from 0 to 1. */
  rays?: number[];
}

export const LEAVE_MS = 240;
export const HANDOFF_MS = 520;
export const SPARKS_MS = 900;
const QUERY_MS = 2800;

/** Null when there is nothing more to see of it. */
export function propAt(moment: PropMoment): PropFrame | null {
  const { kind, age, d } = moment;
  const own = OWN_FRAMES[kind](moment);
  if (!own) return null;
  const going = moment.handoff ? handingOver(moment.leaving, d) : leaving(moment.leaving);
  if (!going) return null;
  const coming = arriving(age);
  const mirrored = d < 0 && kind !== 'sparks' ? 32 - 2 * HOMES[kind] : 0;
  return {
    ...own,
    opacity: (own.opacity ?? 1) * coming.opacity * going.opacity,
    x: (own.x ?? 0) + going.x + mirrored,
    y: (own.y ?? 0) + going.y + coming.y,
    rot: (own.rot ?? 0) + going.rot,
    scale: coming.scale * going.scale,
  };
}

/** How far from the left each is drawn: from right to left it stands on the other side. */
const HOMES: Record<PropKind, number> = {
  lens: 20.8,
  pen: 16,
  sheet: 30.7,
  picture: 29.7,
  doc: 16,
  query: 33,
  sparks: 31,
};

const SHEET_BLOCKS = 5;
const PICTURE_BLOCKS = 4;

const OWN_FRAMES: Record<PropKind, (moment: PropMoment) => Partial<PropFrame> | null> = {
  lens: ({ gaze, d }) => ({
    x: gaze.x * GAZE_X,
    y: gaze.y * GAZE_Y,
    rot: (d < 0 ? 90 : 0) + gaze.x * 7,
  }),
  pen: penFrame,
  sheet: ({ age, d }) => ({ blocks: blocksAt(age, SHEET_BLOCKS, 520), rot: 7 * d }),
  picture: ({ age, d }) => ({ blocks: blocksAt(age, PICTURE_BLOCKS, 850), rot: -5 * d }),
  doc: ({ gaze, time }) => ({
    x: -0.5 * gaze.x,
    y: 0.35 * Math.sin(time / 700),
    rot: 1.4 * Math.sin(time / 1150),
  }),
  query: ({ age }) => {
    if (age >= QUERY_MS) return null;
    const sway = 9 * Math.exp(-age / 520) * Math.cos(age / 130);
    return { opacity: Math.min(1, (QUERY_MS - age) / 280), draw: easeInOut((age - 60) / 420), rot: sway };
  },
  sparks: ({ age }) => {
    if (age >= SPARKS_MS) return null;
    const rays = Array.from({ length: RAYS }, (_, ray) => easeOut((age - 35 * ray) / 420));
    return { opacity: 1 - easeInOut((age - 480) / (SPARKS_MS - 480)), rays };
  },
};

function penFrame({ time, seed, d, rate }: PropMoment): Partial<PropFrame> {
  const { line, progress, sweep } = sweepAt(time, lineMsFor(rate), WRITE_SHARE, (p) => p);
  const back = Math.max(0, (progress - WRITE_SHARE) / (1 - WRITE_SHARE));
  const points = penPoints(seed, line).map(({ x, y }) => ({ x: d < 0 ? 32 - x : x, y }));
  const place = sweep * (points.length - 1);
  const before = points[Math.floor(place)]!;
  const after = points[Math.ceil(place)]!;
  const between = place % 1;
  return {
    line: `M${points.map(({ x, y }) => `${x.toFixed(2)} ${y.toFixed(2)}`).join('L')}`,
    draw: back ? 1 + easeInOut(back) : sweep,
    nib: {
      x: before.x + (after.x - before.x) * between,
      y: before.y + (after.y - before.y) * between - 2 * Math.sin(Math.PI * back),
    },
  };
}

/** A wavy stroke under the tile, another one for each line. */
export function penPoints(seed: number, line: number, count = 18): Point[] {
  const next = rng((seed ^ Math.imul(line + 1, 668265261)) >>> 0);
  const amplitude = 0.55 + 0.6 * next();
  const frequency = 2.2 + 1.6 * next();
  const phase = 2 * Math.PI * next();
  const start = 4.5 + 1.5 * next();
  const end = 26 + 2.5 * next();
  const base = 39.6 + 0.6 * (next() - 0.5);
  return Array.from({ length: count }, (_, i) => {
    const w = i / (count - 1);
    const wave = Math.sin(Math.PI * w * frequency + phase) * (0.6 + 0.4 * Math.sin(Math.PI * w));
    return { x: start + (end - start) * w, y: base + amplitude * wave };
  });
}

const RAYS = 5;

/** The directions of the rays, in radians: a fan away from the tile's corner. */
export function sparkAngles(seed: number): number[] {
  const next = rng(seed);
  return Array.from({ length: RAYS }, (_, ray) => {
    const degrees = -45 + (ray - (RAYS - 1) / 2) * 38 + 12 * (next() - 0.5);
    return (degrees * Math.PI) / 180;
  });
}

/** One block after the other; when all have stood for a while, the next sheet begins. */
function blocksAt(age: number, count: number, blockMs: number): number {
  const [hold, clear] = [900, 260];
  const into = Math.max(0, age - 200) % (count * blockMs + hold + clear);
  const whole = Math.floor(into / blockMs);
  if (whole < count) return whole + easeInOut((into / blockMs - whole) / 0.7);
  return count * (1 - easeInOut((into - count * blockMs - hold) / clear));
}

interface Way {
  opacity: number;
  x: number;
  y: number;
  rot: number;
  scale: number;
}

const STILL: Way = { opacity: 1, x: 0, y: 0, rot: 0, scale: 1 };

function arriving(age: number): Way {
  const p = Math.min(1, Math.max(0, age / 360));
  // A little too large, then right.
  const scale = 1 + 2.7 * (p - 1) ** 3 + 1.7 * (p - 1) ** 2;
  return {
    ...STILL,
    opacity: Math.min(1, Math.max(0, age / 110)),
    y: 3 * (1 - p) ** 2,
    scale: 0.35 + 0.65 * scale,
  };
}

function leaving(ms: number | null): Way | null {
  if (ms === null) return STILL;
  if (ms >= LEAVE_MS) return null;
  const p = ms / LEAVE_MS;
  return { ...STILL, opacity: 1 - easeInOut((p - 0.25) / 0.75), scale: 1 + 0.25 * p - 0.75 * p * p };
}

/** Drawn back a little, then tossed toward what people read. */
function handingOver(ms: number | null, d: Direction): Way | null {
  if (ms === null) return STILL;
  if (ms >= HANDOFF_MS) return null;
  const p = ms / HANDOFF_MS;
  const back = easeInOut(p / 0.22) * (1 - easeInOut((p - 0.22) / 0.2));
  const toss = Math.max(0, (p - 0.22) / 0.78);
  return {
    opacity: 1 - easeInOut((toss - 0.5) / 0.5),
    x: d * (24 * easeOut(toss) - 1.8 * back),
    y: 1.2 * back - 9 * Math.sin(Math.PI * toss * 0.8),
    rot: d * (26 * toss - 7 * back),
    scale: 1 - 0.25 * toss,
  };
}

function easeOut(progress: number): number {
  return 1 - (1 - Math.min(1, Math.max(0, progress))) ** 3;
}
