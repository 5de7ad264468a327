// Where a point of a card stands on the screen. The card's `transform`, written here too, puts it at the same place.
import { RAD } from './curves.ts';

/** How the box is looked at. The eye is at the middle of the viewport. */
export interface ClipView {
  vw: number;
  vh: number;
  /** Its distance. */
  persp: number;
  /** The middle of the box's rim, from the middle of the viewport and from its top. */
  camX: number;
  camY: number;
  /** Tilt, and turn about the vertical axis, in degrees. */
  th: number;
  ry: number;
  s: number;
}

export interface ClipCard {
  w: number;
  h: number;
  /** Where its face begins, below the room for a tab. */
  faceTop: number;
  radius: number;
}

export interface CardPose {
  /** Where its lower edge stands: along the floor, and over the rim. */
  y: number;
  z: number;
  /** Degrees by which it lies back. */
  lean: number;
  clippable: boolean;
  /** It hides what lies behind it. */
  opaque: boolean;
}

export interface Point {
  x: number;
  y: number;
}

export interface Point3 extends Point {
  /** Toward the viewer. */
  z: number;
}

/** The box's own place; everything in it follows. */
export function viewTransform({ vw, camX, camY, th, ry, s }: ClipView): string {
  const place = `translate3d(${px(vw / 2 + camX)},${px(camY)},0)`;
  return `${place} scale3d(${s.toFixed(4)},${s.toFixed(4)},${s.toFixed(4)}) rotateY(${deg(ry)}) rotateX(${deg(th)})`;
}

/** For an element that turns about the middle of its lower edge, which lies at the origin. */
export function cardTransform({ y, z, lean }: CardPose): string {
  return `translate3d(0,${px(y)},${px(z)}) rotateX(${deg(lean - 90)})`;
}

/** A card in the scene: where its top left corner is, and how far one px across and one px down it lead. */
export interface CardPlane {
  corner: Point3;
  across: Point3;
  down: Point3;
}

export function planeOf(view: ClipView, { w, h }: ClipCard, pose: CardPose): CardPlane {
  const standing = (pose.lean - 90) * RAD;
  const tilt = view.th * RAD;
  const turn = view.ry * RAD;
  const [sinTilt, cosTilt] = [Math.sin(tilt), Math.cos(tilt)];
  const [sinTurn, cosTurn] = [Math.sin(turn) * view.s, Math.cos(turn) * view.s];
  const seen = (x: number, y: number, z: number): Point3 => {
    const depth = y * sinTilt + z * cosTilt;
    return {
      x: x * cosTurn + depth * sinTurn,
      y: view.s * (y * cosTilt - z * sinTilt),
      z: depth * cosTurn - x * sinTurn,
    };
  };
  const across = seen(1, 0, 0);
  const down = seen(0, Math.cos(standing), Math.sin(standing));
  const foot = seen(0, pose.y, pose.z);
  return {
    corner: {
      x: view.vw / 2 + view.camX + foot.x - (across.x * w) / 2 - down.x * h,
      y: view.camY + foot.y - (across.y * w) / 2 - down.y * h,
      z: foot.z - (across.z * w) / 2 - down.z * h,
    },
    across,
    down,
  };
}

/** Where the point at (x, y) from the card's top left is on the screen. */
export function screenOf(view: ClipView, card: ClipCard, pose: CardPose, x: number, y: number): Point {
  return seenOn(view, planeOf(view, card, pose), x, y);
}

/** The same point in the scene. */
export function pointOn({ corner, across, down }: CardPlane, x: number, y: number): Point3 {
  return {
    x: corner.x + across.x * x + down.x * y,
    y: corner.y + across.y * x + down.y * y,
    z: corner.z + across.z * x + down.z * y,
  };
}

/** Where that point is on the screen. */
export function seenOn({ vw, vh, persp }: ClipView, plane: CardPlane, x: number, y: number): Point {
  const point = pointOn(plane, x, y);
  const nearer = persp / (persp - point.z);
  return { x: vw / 2 + (point.x - vw / 2) * nearer, y: vh / 2 + (point.y - vh / 2) * nearer };
}

/** On which side of the line from a to b the point lies, and how far, times the line's length. */
export function side(a: Point, b: Point, q: Point): number {
  return (b.x - a.x) * (q.y - a.y) - (b.y - a.y) * (q.x - a.x);
}

const px = (length: number): string => `${length.toFixed(2)}px`;
const deg = (angle: number): string => `${angle.toFixed(2)}deg`;
