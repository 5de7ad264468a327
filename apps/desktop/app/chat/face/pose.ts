// The numbers that make a face: where Vyr looks, how far the eyes are open, how the tile leans. Poses are plain values
// that add up; a face at work is a base pose with small offsets on top.

/** What Vyr is doing. */
export type FaceActivity =
  | 'idle'
  | 'listening'
  | 'thinking'
  | 'searching'
  | 'recalling'
  | 'reading'
  | 'writing'
  | 'making'
  | 'drawing'
  | 'building'
  | 'error'
  | 'done'
  | 'proud';

/** How the person's last message sounds. */
export type MessageTone = 'neutral' | 'question' | 'request' | 'frustrated' | 'excited' | 'thanks';

/** −1 where people read from right to left, else 1. */
export type Direction = 1 | -1;

export interface FacePose {
  /** The gaze, by `GAZE_X` and `GAZE_Y`. */
  gx: number;
  gy: number;
  open: number;
  width: number;
  /** Degrees added to each eye's own outward lean. */
  lean: number;
  /** Of the whole mark, in degrees. */
  tilt: number;
  /** The whole mark's way down, for a mark of 32 pixels. */
  bob: number;
  /** Above 0 the mark is wide and low, below 0 slim and tall. */
  squash: number;
  /** At 0 the eyes are open; on the way to 1 they close into arcs. */
  smile: number;
  /** Above 0 the first eye closes, below 0 the second. */
  wink: number;
  spread: number;
}

export const REST: Readonly<FacePose> = {
  gx: 0,
  gy: 0,
  open: 1,
  width: 1,
  lean: 0,
  tilt: 0,
  bob: 0,
  squash: 0,
  smile: 0,
  wink: 0,
  spread: 0,
};

export const POSE_KEYS = Object.keys(REST) as (keyof FacePose)[];

/** Units of the 32 unit drawing that the eyes move for a gaze of 1. */
export const GAZE_X = 2.4;
export const GAZE_Y = 2;

const WORKS: FaceActivity[] = [
  'thinking',
  'searching',
  'recalling',
  'reading',
  'writing',
  'making',
  'drawing',
  'building',
];

/** The activities during which Vyr is at work. */
export const WORKING: ReadonlySet<FaceActivity> = new Set(WORKS);

const BOUNDS: Record<keyof FacePose, [least: number, greatest: number]> = {
  gx: [-1.35, 1.35],
  gy: [-1.35, 1.35],
  open: [0.04, 1.3],
  width: [0.7, 1.3],
  lean: [-16, 16],
  tilt: [-16, 16],
  bob: [-5, 2],
  squash: [-1.2, 1.2],
  smile: [0, 1],
  wink: [-1, 1],
  spread: [-1.5, 1.5],
};

export function clampPose(pose: FacePose): FacePose {
  const held = { ...pose };
  for (const key of POSE_KEYS) held[key] = Math.min(BOUNDS[key][1], Math.max(BOUNDS[key][0], pose[key]));
  return held;
}

export function addPose(pose: FacePose, offset: Partial<FacePose>): FacePose {
  const sum = { ...pose };
  for (const key of POSE_KEYS) sum[key] += offset[key] ?? 0;
  return sum;
}

/** The pose that stands for an activity, before anything moves. */
export function basePose(activity: FaceActivity, d: Direction): FacePose {
  return { ...REST, ...BASES[activity]?.(d) };
}

const BASES: Partial<Record<FaceActivity, (d: Direction) => Partial<FacePose>>> = {
  listening: () => ({ open: 1.06, width: 1.03, gy: 0.4 }),
  thinking: () => ({ open: 0.9, gy: -0.72, lean: 2 }),
  searching: () => ({ open: 1.1, width: 1.06, gy: -0.1, lean: -3 }),
  recalling: (d) => ({ open: 0.88, gx: -0.55 * d, gy: -0.7, lean: 1, tilt: -3 * d }),
  reading: () => ({ open: 0.86, gy: 0.42, lean: -1 }),
  writing: (d) => ({ open: 0.96, gx: 0.62 * d, gy: 0.18 }),
  making: (d) => ({ open: 0.74, width: 1.04, gx: 0.5 * d, gy: 0.5, lean: -4 }),
  drawing: (d) => ({ open: 0.82, gy: 0.4, lean: -2, tilt: 3 * d }),
  building: (d) => ({ open: 0.8, gx: 0.3 * d, gy: 0.5, lean: -3 }),
  error: (d) => ({ open: 0.88, gy: 0.32, lean: 5, tilt: 2 * d }),
};

/** What the tone of a message adds while Vyr works on it. */
export function toneNudge(tone: MessageTone, activity: FaceActivity, d: Direction): Partial<FacePose> {
  if (!WORKING.has(activity) || activity === 'building') return {};
  return NUDGES[tone](d);
}

const NUDGES: Record<MessageTone, (d: Direction) => Partial<FacePose>> = {
  neutral: () => ({}),
  question: (d) => ({ tilt: 4 * d, lean: 1.5 }),
  request: () => ({ lean: -2, open: 0.04 }),
  frustrated: () => ({ lean: 4, open: -0.04, gy: 0.08 }),
  excited: () => ({ open: 0.06, width: 0.03 }),
  thanks: () => ({ lean: 1 }),
};
