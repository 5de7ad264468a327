// The motion proper to each kind of work: eyes that read line by line, dart about a search, or follow the pen. A
// function of time alone, so that a face can be drawn at any moment.

import { easeInOut, gapAt, rng, smoothNoise, tapAt } from './noise.ts';
import {
  addPose,
  basePose,
  clampPose,
  type Direction,
  type FaceActivity,
  type FacePose,
  type MessageTone,
  toneNudge,
} from './pose.ts';

/** Where the eyes are drawn to, as a gaze; `weight` 1 looks nowhere else. */
export interface Look {
  x: number;
  y: number;
  weight?: number;
}

export interface Moment {
  activity: FaceActivity;
  tone: MessageTone;
  d: Direction;
  /** Milliseconds since the activity began. */
  time: number;
  seed: number;
  rate: number;
  look: Look | null;
  /** Under the pointer, or with something dragged about. */
  isHovered: boolean;
}

/** The pose that the face moves toward. */
export function targetPose(moment: Moment): FacePose {
  const { activity, tone, d, time, seed, rate, look, isHovered } = moment;
  let pose = addPose(basePose(activity, d), toneNudge(tone, activity, d));
  pose = addPose(pose, procedural(activity, time, seed, d, rate));
  if (look) {
    const weight = Math.min(1, Math.max(0, look.weight ?? 1));
    pose.gx = pose.gx * (1 - weight) + look.x * weight;
    pose.gy = pose.gy * (1 - weight) + look.y * weight;
  }
  if (isHovered) pose = addPose(pose, { open: 0.07, width: 0.05 });
  return clampPose(pose);
}

/** Offsets to the activity's base pose. */
export function procedural(
  activity: FaceActivity,
  time: number,
  seed: number,
  d: Direction,
  rate: number,
): Partial<FacePose> {
  return MOTIONS[activity]?.(time, seed, d, rate) ?? {};
}

type Motion = (time: number, seed: number, d: Direction, rate: number) => Partial<FacePose>;

const READ_LINE_MS = 560;

const MOTIONS: Partial<Record<FaceActivity, Motion>> = {
  thinking: (t, s) => ({
    gx: 0.62 * smoothNoise(t / 1150, s),
    gy: 0.14 * smoothNoise(t / 1700, s + 7),
  }),
  searching: (t, s, d) => {
    const next = rng((s ^ Math.imul(dartIndex(t, s) + 3, 2246822507)) >>> 0);
    const base = basePose('searching', d);
    return { gx: 1.7 * next() - 0.85 - base.gx, gy: 0.9 * next() - 0.6 - base.gy };
  },
  recalling: (t, s, d) => ({
    gx: 0.18 * smoothNoise(t / 1600, s) * d,
    gy: 0.12 * smoothNoise(t / 2100, s + 3),
  }),
  reading: (t, _, d) => {
    const { line, sweep } = sweepAt(t, READ_LINE_MS, 0.84, easeInOut);
    return { gx: (-0.55 + 1.15 * sweep) * d, gy: ((line % 5) - 2) * 0.09 };
  },
  writing: (t, _, d, rate) => {
    const { line, sweep } = sweepAt(t, lineMsFor(rate), WRITE_SHARE, (p) => p);
    return { gx: (-0.32 + 0.6 * sweep) * d, gy: ((line % 4) - 1.5) * 0.08 };
  },
  making: (t, s, d) => {
    const tap = tapAt(t, s, 280, 560, 190);
    return { bob: 0.55 * tap, squash: 0.22 * tap, gx: 0.12 * smoothNoise(t / 900, s) * d };
  },
  drawing: (t, s, d) => {
    const next = rng(s);
    const across = 1100 + 500 * next();
    const down = 780 + 360 * next();
    const phase = 2 * Math.PI * next();
    const reach = 0.65 + 0.35 * smoothNoise(t / 2600, s + 11);
    return {
      gx: 0.6 * Math.sin((2 * Math.PI * t) / across + phase) * reach * d,
      gy: 0.28 * Math.sin((2 * Math.PI * t) / down + 0.7 * phase) * reach,
    };
  },
  building: (t, s, d) => {
    const energy = Math.max(0.35, 1 - Math.max(0, t - 20_000) / 60_000);
    const tap = tapAt(t, s, 650, 1300, 220) * energy;
    return { bob: 0.4 * tap, squash: 0.15 * tap, gx: 0.2 * smoothNoise(t / 2400, s) * d };
  },
};

/** The share of a written line before the eyes go back to the next one. */
export const WRITE_SHARE = 0.88;

/** How far along its line a gaze or pen is, and the way back that follows. */
export function sweepAt(
  time: number,
  lineMs: number,
  share: number,
  along: (progress: number) => number,
): { line: number; progress: number; sweep: number } {
  const line = Math.floor(time / lineMs);
  const progress = time / lineMs - line;
  const back = (progress - share) / (1 - share);
  return { line, progress, sweep: progress < share ? along(progress / share) : 1 - easeInOut(back) };
}

const LINE_SPEEDS: [rate: number, ms: number][] = [
  [150, 520],
  [80, 680],
  [30, 900],
];

/** In steps: with every small change of speed the eyes would jump to another place of the line. */
export function lineMsFor(rate: number): number {
  return LINE_SPEEDS.find(([least]) => rate >= least)?.[1] ?? 1200;
}

/** Which of its darts a searching gaze is in. */
export function dartIndex(time: number, seed: number): number {
  return gapAt(time, seed + 211, 300, 820)?.index ?? 0;
}
