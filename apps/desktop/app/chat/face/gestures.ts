// Short motions on top of whatever the face does. Each is drawn as an animator would: a small movement the other way
// first, then the motion, a little too far, and back.

import { easeInOut } from './noise.ts';
import { type Direction, type FaceActivity, type FacePose, type MessageTone, WORKING } from './pose.ts';

/**
 * MOTIONS must have an entry for each name here, and GESTURE_MS takes its lengths from there, so a
 * new gesture needs its motion but no separate length.
 */
export type FaceGesture =
  | 'blink'
  | 'doubleBlink'
  | 'glance'
  | 'lookAround'
  | 'curious'
  | 'perk'
  | 'nod'
  | 'happy'
  | 'proud'
  | 'wince'
  | 'wake'
  | 'hello'
  | 'surprise'
  | ToneGesture;

/** What answers the tone of a message as the work on it begins. */
export type ToneGesture = 'ponder' | 'resolve' | 'soothe' | 'bounce' | 'wink';

export interface PlayedGesture {
  name: FaceGesture;
  /** May lie ahead. */
  start: number;
  /**
   * 1 plays the motion as it is written; -1 mirrors the keys in SIDED.
   */
  side: Direction;
}

/** The sum of what the gestures add at a moment. */
export function gesturesAt(played: readonly PlayedGesture[], now: number): Partial<FacePose> {
  const sum: Partial<FacePose> = {};
  // Gestures that run together may move the same key, and their offsets add up without a limit
  // here. A key that nothing moves stays absent.
  const add = (key: keyof FacePose, offset: number) => {
    sum[key] = (sum[key] ?? 0) + offset;
  };
  for (const { name, start, side } of played) {
    const { hops = [], ms, keys } = MOTIONS[name];
    const age = now - start;
    // With side -1 the glance's gx of 0.98 becomes -0.98, while its open keeps its sign.
    for (const key of Object.keys(keys) as (keyof FacePose)[])
      add(key, valueAt(keys[key]!, ms, age) * (SIDED.has(key) ? side : 1));
    // A hop counts from its own offset and has its own length, apart from the ms of the gesture.
    // In proud at age 960 the second hop is at (960 - 720) / 480 = 0.5, and the first has been
    // over since 730.
    for (const [from, ms, height] of hops) {
      const { bob, squash } = hopCurve((age - from) / ms, height);
      add('bob', bob);
      add('squash', squash);
    }
  }
  return sum;
}

/**
 * A tone that is not listed, such as neutral, gets no gesture.
 */
const TONE_GESTURES: Partial<Record<MessageTone, ToneGesture>> = {
  question: 'ponder',
  request: 'resolve',
  frustrated: 'soothe',
  excited: 'bounce',
  thanks: 'wink',
};

export function toneGesture(tone: MessageTone): ToneGesture | undefined {
  return TONE_GESTURES[tone];
}

/** What is played as one activity follows another. */
export function transitionGesture(before: FaceActivity, next: FaceActivity): FaceGesture | undefined {
  if (before === next) return;
  if (next === 'done') return 'happy';
  if (next === 'proud') return 'proud';
  // An error winces only when it breaks off work; coming from anything else it plays nothing.
  if (next === 'error') return WORKING.has(before) ? 'wince' : undefined;
  if (next === 'searching') return 'perk';
  if (next === 'writing') return before === 'thinking' ? 'blink' : undefined;
  if (next === 'making' || next === 'drawing' || next === 'building') return 'nod';
  // Whatever gets past this line plays nothing either, such as a change to idle.
  if (next === 'listening') return before === 'idle' ? 'perk' : undefined;
}

type HopPhase = [until: number, bob: number, squash: number];

/** Crouch, rise, land, settle. */
export function hopCurve(progress: number, height = 2.4): { bob: number; squash: number } {
  // The search below relies on this: strictly between 0 and 1 there is always a phase that ends
  // later and one before it to start from.
  if (progress <= 0 || progress >= 1) return { bob: 0, squash: 0 };
  // Height scales only the rise, which is negative because up is negative here. Crouch and landing
  // are the same for a small hop and a high one.
  const phases: HopPhase[] = [
    [0, 0, 0],
    [0.16, 0.35, 0.5],
    [0.42, -height, -0.55],
    [0.66, 0.25, 0.42],
    [1, 0, 0],
  ];
  const next = phases.findIndex(([until]) => progress < until);
  const [from, bob, squash] = phases[next - 1]!;
  const [until, toBob, toSquash] = phases[next]!;
  // Progress within the phase, not within the hop: 0.29 lies between 0.16 and 0.42, so it is (0.29
  // - 0.16) / 0.26 = 0.5 of the way from crouch to top.
  const k = easeInOut((progress - from) / (until - from));
  return { bob: bob + (toBob - bob) * k, squash: squash + (toSquash - squash) * k };
}

/** Offsets by the ms after the start. A track begins and ends at 0 unless it says otherwise. */
type Track = Record<number, number>;

interface Motion {
  ms: number;
  keys: Partial<Record<keyof FacePose, Track>>;
  /**
   * Hops may overlap and then add up: in bounce the second starts at 440, before the first ends at
   * 480. They have to end within ms, since the engine drops the gesture then; here the last ends
   * at 900 of 940.
   */
  hops?: [from: number, ms: number, height: number][];
}

/** These turn with the side to which a gesture is played. */
const SIDED: ReadonlySet<keyof FacePose> = new Set<keyof FacePose>(['gx', 'tilt', 'wink']);

/**
 * Finds the two points around the age and eases between them. An end point of 0 at ms is put in
 * unless the track has its own there. For the blink's open at age 195 the points are 180 with 0.03
 * and the added 210 with 0, so it is half of the way back to rest.
 */
function valueAt(track: Track, ms: number, age: number): number {
  let from = 0;
  let offset = track[0] ?? 0;
  // Before its start a gesture already holds its first offset. That is 0 for most tracks, but wake
  // has open at -0.95 from 0, so its eyes are shut during the wait before it begins.
  if (age <= 0) return offset;
  // Whole numbers stand in an object in their order.
  for (const [key, to] of Object.entries({ [ms]: 0, ...track })) {
    // A point at 0 is passed over here, as the age is above 0 by now; its offset is already the
    // starting value, and the division below never gets an empty span.
    const at = Number(key);
    if (age < at) return offset + (to - offset) * easeInOut((age - from) / (at - from));
    from = at;
    offset = to;
  }
  // Past the last point nothing is added, so a gesture that is kept a little too long does no harm
  // to the pose.
  return 0;
}

/**
 * Offsets are relative to the pose beneath, so 0 means unmoved, not closed or centred. Each track
 * is eased back to 0 at ms from its last point. Changing ms therefore changes the speed of that
 * last stretch as well as the time at which the engine drops the gesture.
 */
const MOTIONS: Record<FaceGesture, Motion> = {
  blink: {
    ms: 210,
    keys: {
      open: { 70: -0.85, 95: -0.85, 180: 0.03 },
      width: { 80: 0.07 },
      gy: { 80: 0.14 },
    },
  },
  doubleBlink: {
    ms: 440,
    keys: {
      open: { 65: -0.85, 85: -0.85, 180: -0.08, 250: -0.85, 270: -0.85, 400: 0.04 },
      width: { 75: 0.07, 180: 0, 260: 0.07 },
      gy: { 75: 0.14, 180: 0, 260: 0.14 },
    },
  },
  glance: {
    ms: 1300,
    keys: {
      gx: { 70: -0.1, 190: 0.98, 280: 0.88, 830: 0.88, 970: -0.08, 1150: 0 },
      tilt: { 70: -0.5, 320: 2, 830: 2, 1100: -0.3 },
      open: { 190: 0.04, 830: 0.04, 895: -0.8, 1010: 0 },
    },
  },
  lookAround: {
    ms: 2700,
    keys: {
      gx: { 80: -0.1, 220: 1, 310: 0.9, 960: 0.9, 1140: -1, 1230: -0.9, 1980: -0.9, 2130: 0.08, 2320: 0 },
      gy: { 220: -0.4, 960: -0.3, 1140: -0.1, 1980: -0.2, 2130: 0 },
      tilt: { 80: -0.6, 380: 3, 960: 3, 1330: -3, 1980: -3, 2350: 0.5 },
      open: { 220: 0.06, 960: 0.06, 1040: -0.82, 1150: 0.06, 1980: 0.06, 2060: -0.82, 2190: 0 },
    },
  },
  curious: {
    ms: 2000,
    keys: {
      tilt: { 100: -1.6, 380: 9, 500: 7.6, 1400: 7.6, 1720: -1 },
      gx: { 90: -0.1, 300: 0.55, 1400: 0.5, 1640: 0 },
      gy: { 300: -0.45, 1400: -0.4, 1640: 0 },
      open: { 100: -0.08, 320: 0.16, 1400: 0.12, 1480: -0.7, 1620: 0 },
      wink: { 360: -0.24, 1400: -0.24, 1640: 0 },
      bob: { 100: 0.25, 340: -0.7, 480: -0.4, 1400: -0.4, 1700: 0 },
    },
  },
  perk: {
    ms: 520,
    keys: {
      bob: { 80: 0.3, 210: -1.7, 350: 0.2 },
      squash: { 80: 0.42, 210: -0.6, 350: 0.22 },
      open: { 80: -0.16, 220: 0.2, 380: 0.08 },
      width: { 220: 0.05 },
    },
  },
  nod: {
    ms: 640,
    keys: {
      gy: { 90: -0.28, 260: 0.72, 430: -0.1 },
      bob: { 90: -0.6, 260: 0.9, 430: -0.25 },
      squash: { 90: -0.2, 260: 0.42, 430: -0.1 },
      open: { 260: -0.2, 430: 0.03 },
    },
  },
  happy: {
    ms: 1500,
    hops: [[30, 640, 2.6]],
    keys: {
      smile: { 60: 0, 250: 1, 1130: 1, 1400: 0 },
      tilt: { 110: -1.2, 340: 4, 640: -3, 920: 1.6, 1180: 0 },
    },
  },
  proud: {
    ms: 2100,
    hops: [
      [30, 700, 3.8],
      [720, 480, 1.3],
    ],
    keys: {
      smile: { 80: 0, 280: 1, 1700: 1, 2000: 0 },
      tilt: { 130: -2.4, 430: 7, 760: 3.6, 1050: 5, 1620: 5, 1900: -0.6 },
      gy: { 130: 0.3, 430: -0.5, 1620: -0.45, 1950: 0 },
    },
  },
  wince: {
    ms: 1050,
    keys: {
      open: { 50: 0.08, 140: -0.72, 500: -0.66, 740: 0.05 },
      width: { 140: 0.24, 500: 0.2, 740: 0 },
      lean: { 140: 9, 500: 8, 800: 0 },
      spread: { 140: -0.7, 500: -0.6, 740: 0 },
      squash: { 50: -0.15, 150: 0.7, 500: 0.4, 760: -0.08, 950: 0 },
      tilt: { 130: -4.5, 240: 4, 350: -2.8, 460: 1.6, 600: 0 },
    },
  },
  wake: {
    ms: 1100,
    keys: {
      open: { 0: -0.95, 190: -0.6, 370: -0.88, 620: 0.16, 790: -0.04 },
      squash: { 0: 0.3, 370: 0.5, 620: -0.55, 800: 0.16, 1000: 0 },
      bob: { 0: 0.3, 370: 0.45, 620: -1.3, 800: 0.2, 1000: 0 },
      gy: { 0: 0.5, 370: 0.4, 620: -0.1, 800: 0 },
    },
  },
  hello: {
    ms: 1250,
    hops: [[0, 600, 2]],
    keys: {
      tilt: { 90: -2, 300: 9, 540: -6, 780: 4, 1020: -1 },
      smile: { 90: 0, 270: 1, 820: 1, 1080: 0 },
    },
  },
  surprise: {
    ms: 820,
    keys: {
      open: { 50: -0.2, 170: 0.3, 480: 0.22 },
      width: { 50: 0.04, 170: 0.17, 480: 0.12 },
      spread: { 170: 0.5, 480: 0.4 },
      bob: { 60: 0.35, 190: -2.6, 360: 0.3, 540: 0 },
      squash: { 60: 0.5, 190: -0.8, 360: 0.42, 540: 0 },
    },
  },
  ponder: {
    ms: 950,
    keys: {
      tilt: { 90: -2, 340: 6, 640: 4.6 },
      wink: { 320: 0.34, 640: 0.3, 900: 0 },
      gy: { 320: -0.35, 640: -0.3, 900: 0 },
    },
  },
  resolve: {
    ms: 620,
    keys: {
      open: { 90: 0.08, 230: -0.36, 420: -0.24 },
      lean: { 230: -5, 420: -4 },
      bob: { 90: -0.9, 230: 0.7, 390: -0.15 },
      squash: { 90: -0.3, 230: 0.5, 390: -0.1 },
    },
  },
  soothe: {
    ms: 1300,
    keys: {
      gy: { 300: 0.4, 780: 0.36 },
      open: { 300: -0.34, 780: -0.28 },
      lean: { 300: 7, 780: 6 },
      bob: { 300: 0.6, 780: 0.5 },
      squash: { 300: 0.36, 780: 0.3 },
      tilt: { 320: 3, 780: 3 },
    },
  },
  bounce: {
    ms: 940,
    hops: [
      [0, 480, 2.8],
      [440, 460, 1.8],
    ],
    keys: {
      open: { 80: -0.14, 210: 0.2, 420: 0.06, 640: 0.16 },
      width: { 210: 0.08, 640: 0.06 },
    },
  },
  wink: {
    ms: 900,
    keys: {
      wink: { 60: -0.1, 190: 0.9, 500: 0.9, 660: 0 },
      tilt: { 70: 1.2, 230: -7, 500: -6, 740: 0.8 },
      bob: { 80: 0.25, 230: -0.7, 500: -0.4, 740: 0 },
    },
  },
};

/** How long each gesture lasts. */
export const GESTURE_MS = Object.fromEntries(
  Object.entries(MOTIONS).map(([name, { ms }]) => [name, ms]),
) as Readonly<Record<FaceGesture, number>>;
