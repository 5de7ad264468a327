// How large the box is, where it stands, and from where it is looked at: closed, and while people read in it.
import { clamp, lerp, RAD, sstep } from '../motion/curves.ts';
import type { ClipCard } from '../motion/projection.ts';

/** The tilt, in degrees, at which one reads in the box. */
export const THETA = 58;
/** How far the eye is from the screen. */
export const BOX_PERSPECTIVE = 1400;
/** Room over a card's face for its tab. */
export const TAB_BAND = 20;

export interface Rect {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface BoxGeometry {
  vw: number;
  vh: number;
  /** Width, depth, and the height of the walls, which are `t` thick. */
  W: number;
  D: number;
  H: number;
  t: number;
  /** A card's width, and the height of its face. */
  CW: number;
  CH: number;
  /** Where the camera is while one reads. */
  sRead: number;
  yRead: number;
  /** Where the camera is over the closed box. */
  cx0: number;
  cy0: number;
  /** Where the camera is beneath a result. */
  tileS: number;
  tileY: number;
  headTop: number;
}

export const isShort = (vh: number): boolean => vh < 500;
export const askBand = (vh: number): number => (isShort(vh) ? 78 : 142);

/** `lid` is where the closed box stands; without one it stands in the middle. */
export function boxGeometry(vw: number, vh: number, lid: Rect | null): BoxGeometry {
  const W = lid ? Math.max(260, Math.min(lid.width, vw - 16)) : Math.min(560, vw - 32);
  const D = Math.max(lid ? lid.height : Math.min(460, 0.6 * vh), 300);
  const H = Math.round(0.23 * W);
  const CH = Math.round(0.52 * W);
  const [cos, sin] = [Math.cos(THETA * RAD), Math.sin(THETA * RAD)];
  // What the box takes on the screen, with the cards that stand over its walls.
  const top = -(D / 2) * cos - (CH - H + 24) * sin;
  const bottom = (D / 2) * cos + H * sin;
  const headBand = isShort(vh) ? 44 : clamp(0.19 * vh, 92, 170);
  const avail = vh - headBand - askBand(vh);
  const sRead = Math.min(1.04, avail / (1.1 * (bottom - top)), (vw - 20) / (1.14 * W));
  const yRead = headBand + avail / 2 - (1.02 * sRead * (top + bottom)) / 2;
  return {
    vw,
    vh,
    W,
    D,
    H,
    t: 7,
    CW: W - 58,
    CH,
    sRead,
    yRead,
    cx0: lid ? lid.left + lid.width / 2 - vw / 2 : 0,
    cy0: lid ? lid.top + lid.height / 2 : vh / 2,
    tileS: sRead,
    tileY: yRead,
    headTop: isShort(vh) ? 12 : clamp(0.075 * vh, 56, 90),
  };
}

export function clipCard({ CW, CH }: BoxGeometry): ClipCard {
  return { w: CW, h: CH + TAB_BAND, faceTop: TAB_BAND, radius: 12 };
}

const LIES_BACK = 13;
const LIES_FORWARD = -31;

/** How far the card at place i lies back while the deck stands open at P: those before it lie forward. */
export function leanOf(i: number, P: number): number {
  return lerp(LIES_FORWARD, LIES_BACK, sstep(-0.95, -0.05, i - P));
}

/** Between which places along the floor cards stand, so that they lean on no wall. */
export function floorRange({ D, H, t }: BoxGeometry): { back: number; front: number } {
  return {
    back: -D / 2 + t + 6 + H * Math.tan(LIES_BACK * RAD),
    front: D / 2 - t - 6 - H * Math.tan(-LIES_FORWARD * RAD),
  };
}

const WIDEST_GAP = 46;
/** Each gap toward the back is so much of the one before it, down to the narrowest share. */
const NARROWS = 0.86;
const NARROWEST = 0.12;

/** Where the k-th of n cards stands, the oldest at the back. In front there is room to read, behind they stand close. */
export function slotY(k: number, n: number, back: number, front: number): number {
  const i = n - 1 - k;
  const whole = gapsBefore(n - 1);
  const gap = whole > 0 ? Math.min(WIDEST_GAP, (front - back) / whole) : 0;
  // A few cards stand near the front wall, which hides their lower edges.
  const first = front - (front - back - gap * whole) * 0.2;
  return first - gap * gapsBefore(i);
}

/** The sum of the first i gaps, the first being 1. */
function gapsBefore(i: number): number {
  const narrowing = Math.ceil(Math.log(NARROWEST) / Math.log(NARROWS));
  const shrinking = Math.min(i, narrowing);
  return (1 - NARROWS ** shrinking) / (1 - NARROWS) + (i - shrinking) * NARROWEST;
}

/** A tab's left edge, by how many stand behind it. */
export function tabLeft(count: number, width: number, isRtl: boolean): number {
  const left = [14, (width - TAB_WIDTH) / 2, width - TAB_WIDTH - 14][tabColumn(count)]!;
  return isRtl ? width - TAB_WIDTH - left : left;
}

const TAB_WIDTH = 90;

function tabColumn(count: number): number {
  return count % 3;
}
