// A picture built of solids, on a plain canvas. Its shots turn it and come closer while the narration speaks of a part; its
// motions spin or slide parts.
import type { SceneModel } from '#shared/motion/explainer/script.ts';
import { cueAt, type SceneTime } from '#shared/motion/explainer/timing.ts';
import { listIn } from '#shared/values/given.ts';
import { settle } from './parts.ts';
import { type Face, facesOf, moved, normalOf, type Point, type SolidPart, turned } from './solid.ts';

/**
 * Where the view stands from a moment on. Angles are in degrees, and the focus is the point of the
 * model that is brought to the middle of the frame.
 */
interface Shot {
  at: number;
  yaw: number;
  pitch: number;
  zoom: number;
  focus: Point;
}

/**
 * Finds its parts by name: parts that share one move together. Before its moment it changes
 * nothing.
 */
interface Motion {
  part: string;
  kind: 'spin' | 'slide';
  at: number;
  /** Degrees in a second, or how far in all. */
  by: Point;
}

/** A place on the canvas. */
export interface Frame {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface ModelView {
  draw(context: CanvasRenderingContext2D, frame: Frame, seconds: number): void;
}

/**
 * How long both a change of shot and a slide take.
 */
const MOVE_SECONDS = 1.4;
/**
 * The direction towards the light: left, up and to the front, as y points up and z at the viewer.
 * Its length is made 1, so that it adds no factor to the brightness.
 */
const LIGHT = normalised([-0.45, 0.8, 0.65]);
/**
 * Each drawing works out and sorts the faces of all parts anew, so their number is kept in bounds.
 */
const PARTS_MAX = 120;

/**
 * Reads the script's values once; draw() then works from the given second alone and keeps nothing
 * between calls, so time may jump either way. Null when no part is usable.
 */
export function modelView(
  model: SceneModel,
  id: string,
  time: SceneTime,
  colours: readonly string[],
): ModelView | null {
  // The index counts the entries as given, so an unreadable part doesn't shift the default colours
  // of those after it.
  const parts = listIn(model.parts)
    .slice(0, PARTS_MAX)
    .flatMap((part, index) => readPart(part, colours, index));
  if (!parts.length) return null;
  // The farthest corner from the origin, with all parts at rest. Turning the model doesn't change
  // this distance, so the scale holds for every angle.
  const reach = Math.max(
    ...parts.flatMap(facesOf).flatMap(({ points }) => points.map((point) => Math.hypot(...point))),
  );
  const view = model.scenes && Object.hasOwn(model.scenes, id) ? model.scenes[id] : undefined;
  const shots = listIn(view?.shots).map((shot) => readShot(shot, time, parts));
  const motions = listIn(view?.motions).flatMap((motion) => readMotion(motion, time));
  const first: Shot = { at: 0, yaw: -32, pitch: 18, zoom: 1, focus: [0, 0, 0] };
  // The first shot is moved to second 0, so there is a view from the start. Shots at 3 and 8
  // become 0 and 8, and the only move begins at 8.
  const all = [shots[0] ? { ...shots[0], at: 0 } : first, ...shots.slice(1)].sort(
    (one, other) => one.at - other.at,
  );

  return {
    draw(context, { x: left, y: top, w, h }, seconds) {
      const { yaw, pitch, zoom, focus } = shotAt(all, seconds);
      // In a frame of 800 by 450 with a reach of 3 and a zoom of 1, one unit is 225 / 3 * 0.92 =
      // 69 pixels.
      const scale = (Math.min(w, h) / 2 / reach) * 0.92 * zoom;
      // Adds a slow sway of five degrees to either side, about 19 seconds for a full swing.
      const turn: Point = [pitch, yaw + Math.sin(seconds / 3) * 5, 0];
      const away: Point = [-focus[0], -focus[1], -focus[2]];
      // Faces that look away are dropped and the rest sorted from far to near: a canvas has no
      // depth, so what is painted later covers what was there.
      const faces = parts
        .flatMap((part) => facesOf(movedPart(part, motions, seconds)))
        .map(({ points, colour }): Face & { depth: number } => {
          // The focus goes to the origin first, so that turning and zooming happen around it. Yaw
          // comes before pitch, which keeps the model's upright axis from leaning sideways.
          const seen = points.map((point) => pitched(turned(moved(point, away), [0, turn[1], 0]), turn[0]));
          return { colour, points: seen, depth: seen.reduce((sum, [, , z]) => sum + z, 0) / seen.length };
        })
        .filter(({ points }) => normalOf(points)[2] > 0)
        .sort((one, other) => one.depth - other.depth);
      context.lineJoin = 'round';
      for (const { points, colour } of faces) {
        const [nx, ny, nz] = normalOf(points);
        const light = Math.max(0, nx * LIGHT[0] + ny * LIGHT[1] + nz * LIGHT[2]);
        context.beginPath();
        for (const [x, y, z] of points) {
          const near = 1 + (z / reach) * 0.12;
          // The y axis of a canvas points down, hence the minus. The first lineTo of a new path
          // only sets its beginning.
          context.lineTo(left + w / 2 + x * scale * near, top + h / 2 - y * scale * near);
        }
        context.closePath();
        // The outline in the colour of the face covers the thin seams that smoothed edges leave
        // between neighbours.
        context.fillStyle = context.strokeStyle = shaded(colour, 0.52 + light * 0.58);
        context.lineWidth = 1;
        context.fill();
        context.stroke();
      }
    },
  };
}

/**
 * Eases from the shot before to the latest one begun. The first has none before it and is compared
 * with itself, so it stands still. For a shot at 8, second 8.7 is half of the way before easing.
 */
function shotAt(shots: readonly Shot[], seconds: number): Shot {
  const index = Math.max(
    0,
    shots.findLastIndex(({ at }) => at <= seconds),
  );
  const [to, from] = [shots[index]!, shots[Math.max(0, index - 1)]!];
  const done = settle(Math.min(1, Math.max(0, (seconds - to.at) / MOVE_SECONDS)));
  const between = (one: number, other: number) => one + (other - one) * done;
  return {
    at: 0,
    yaw: between(from.yaw, to.yaw),
    pitch: between(from.pitch, to.pitch),
    zoom: between(from.zoom, to.zoom),
    focus: from.focus.map((value, axis) => between(value, to.focus[axis]!)) as unknown as Point,
  };
}

/**
 * Starts from the part at rest each time and adds up its motions in a copy. A spin by 90 has
 * turned 180 degrees after two seconds and goes on; a slide ends after MOVE_SECONDS.
 */
function movedPart(part: SolidPart, motions: readonly Motion[], seconds: number): SolidPart {
  let { at, turn } = part;
  for (const motion of motions) {
    if (motion.part !== part.name) continue;
    const passed = Math.max(0, seconds - motion.at);
    const by = motion.kind === 'spin' ? passed : settle(Math.min(1, passed / MOVE_SECONDS));
    const step = motion.by.map((value) => value * by) as unknown as Point;
    if (motion.kind === 'spin') turn = moved(turn, step);
    else at = moved(at, step);
  }
  return { ...part, at, turn };
}

/**
 * Gives a list of one, or an empty one for an unknown shape, which flatMap then drops.
 */
function readPart(raw: unknown, colours: readonly string[], index: number): SolidPart[] {
  const { name, shape, at, size, turn, colour } = Object(raw) as Record<string, unknown>;
  const known = (['box', 'cylinder', 'cone', 'sphere'] as const).find((one) => one === shape);
  if (!known) return [];
  // A six-digit hex colour is taken as it is. Otherwise it is a number into the first four
  // colours, so 5 means colours[1]; a word such as "red" finds nothing and ends as grey.
  const own =
    typeof colour === 'string' && /^#[0-9a-f]{6}$/i.test(colour)
      ? colour
      : colours[Number(colour ?? index) % 4];
  const part = {
    name: String(name ?? ''),
    shape: known,
    at: pointOf(at, 0),
    size: pointOf(size, 1),
    turn: pointOf(turn, 0),
  };
  return [{ ...part, colour: own ?? '#888888' }];
}

function readShot(raw: unknown, time: SceneTime, parts: readonly SolidPart[]): Shot {
  const { cue, yaw, pitch, zoom, focus } = Object(raw) as Record<string, unknown>;
  const at = cueAt(time, cue) ?? 0;
  // A focus names a part and means its place at rest, so the view doesn't follow a slide. It also
  // raises the default zoom from 1 to 1.6.
  const part = parts.find(({ name }) => name === focus);
  return {
    at,
    yaw: numberOr(yaw, -32),
    pitch: numberOr(pitch, 18),
    zoom: Math.min(6, Math.max(0.2, numberOr(zoom, part ? 1.6 : 1))),
    focus: part?.at ?? [0, 0, 0],
  };
}

function readMotion(raw: unknown, time: SceneTime): Motion[] {
  const { cue, part, kind, by } = Object(raw) as Record<string, unknown>;
  if (kind !== 'spin' && kind !== 'slide') return [];
  return [{ part: String(part), kind, at: cueAt(time, cue) ?? 0, by: pointOf(by, 0) }];
}

/**
 * Missing coordinates are filled in one by one: a size of [2] becomes [2, 1, 1].
 */
function pointOf(value: unknown, otherwise: number): Point {
  const [x, y, z] = listIn(value).map((one) => numberOr(one, otherwise));
  return [x ?? otherwise, y ?? otherwise, z ?? otherwise];
}

/**
 * Numbers in strings, NaN and infinities are refused, since a single NaN would spread through the
 * reach into every scale.
 */
function numberOr(value: unknown, otherwise: number): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : otherwise;
}

function pitched(point: Point, degrees: number): Point {
  return turned(point, [degrees, 0, 0]);
}

function normalised(point: Point): Point {
  const length = Math.hypot(...point);
  return point.map((value) => value / length) as unknown as Point;
}

/**
 * Needs the form #rrggbb. Above a light of 1 a little white is added, so that dark colours
 * brighten too: a channel of 136 becomes 71 at 0.52 and 159 at 1.1.
 */
function shaded(colour: string, light: number): string {
  const channels = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));
  return `rgb(${channels.map((one) => Math.round(Math.min(255, one * light + Math.max(0, light - 1) * 90))).join(' ')})`;
}
