// Simple solids as flat faces, turned and lit without any library.

export type Point = readonly [x: number, y: number, z: number];

/**
 * The corners run anticlockwise as seen from outside. `normalOf` takes the direction from that
 * order, so a face listed the other way round would point inwards.
 */
export interface Face {
  points: Point[];
  colour: string;
}

export interface SolidPart {
  name: string;
  shape: 'box' | 'cylinder' | 'cone' | 'sphere';
  /** Its middle. */
  at: Point;
  /** Width, height and depth; round ones take the width as their diameter. */
  size: Point;
  /** Degrees about each axis. */
  turn: Point;
  colour: string;
}

/**
 * Corners in each ring. `band` and the cone wrap round at this number, so every ring they are
 * given must have exactly as many.
 */
const SIDES = 22;

/**
 * Shapes are built around the origin from half sizes. Turning comes before moving, so that a part
 * turns about its own middle and not about the origin of the whole.
 */
export function facesOf({ shape, size: [w, h, d], turn, at, colour }: SolidPart): Face[] {
  const own: Point[][] = SHAPES[shape](w / 2, h / 2, d / 2);
  return own.map((points) => ({ colour, points: points.map((point) => moved(turned(point, turn), at)) }));
}

/**
 * Turns about z, then x, then y, and the order matters: [1, 0, 0] with turns of 90 about y and z
 * goes to [0, 1, 0] and stays there, whereas y first would end at [0, 0, -1].
 */
export function turned([x, y, z]: Point, [aboutX, aboutY, aboutZ]: Point): Point {
  const [sx, cx] = sinCos(aboutX);
  const [sy, cy] = sinCos(aboutY);
  const [sz, cz] = sinCos(aboutZ);
  const [x1, y1] = [x * cz - y * sz, x * sz + y * cz];
  const [y2, z2] = [y1 * cx - z * sx, y1 * sx + z * cx];
  return [x1 * cy + z2 * sy, y2, -x1 * sy + z2 * cy];
}

export function moved([x, y, z]: Point, [dx, dy, dz]: Point): Point {
  return [x + dx, y + dy, z + dz];
}

/** A face's direction, one long. */
export function normalOf([a, b, c]: readonly Point[]): Point {
  // Two edges from the first corner. Their cross product stands upright on the face, so three
  // corners are enough.
  const [ux, uy, uz] = moved(b!, scaled(a!, -1));
  const [vx, vy, vz] = moved(c!, scaled(a!, -1));
  const normal: Point = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
  // Corners in one line give a length of 0. Dividing by 1 instead yields a zero direction and not
  // NaN.
  return scaled(normal, 1 / (Math.hypot(...normal) || 1));
}

function scaled([x, y, z]: Point, by: number): Point {
  return [x * by, y * by, z * by];
}

function sinCos(degrees: number): [number, number] {
  const angle = (degrees * Math.PI) / 180;
  return [Math.sin(angle), Math.cos(angle)];
}

/**
 * An ellipse when `depth` differs from the radius. In this order the ring faces down.
 */
function ring(radius: number, y: number, depth = radius): Point[] {
  return Array.from({ length: SIDES }, (_, side) => {
    const angle = (2 * Math.PI * side) / SIDES;
    return [radius * Math.cos(angle), y, depth * Math.sin(angle)] as const;
  });
}

/** The faces between two rings, seen from outside. */
function band(lower: Point[], upper: Point[]): Point[][] {
  return lower.map((point, side) => {
    // The last side, 21, joins up with corner 0 again.
    const next = (side + 1) % SIDES;
    return [point, upper[side]!, upper[next]!, lower[next]!];
  });
}

/**
 * Takes half of the width, height and depth. Each list of corners keeps the order that makes its
 * face point outwards.
 */
const SHAPES: Record<SolidPart['shape'], (w: number, h: number, d: number) => Point[][]> = {
  box: (w, h, d) => [
    [
      [-w, -h, d],
      [w, -h, d],
      [w, h, d],
      [-w, h, d],
    ],
    [
      [w, -h, -d],
      [-w, -h, -d],
      [-w, h, -d],
      [w, h, -d],
    ],
    [
      [w, -h, d],
      [w, -h, -d],
      [w, h, -d],
      [w, h, d],
    ],
    [
      [-w, -h, -d],
      [-w, -h, d],
      [-w, h, d],
      [-w, h, -d],
    ],
    [
      [-w, h, d],
      [w, h, d],
      [w, h, -d],
      [-w, h, -d],
    ],
    [
      [-w, -h, -d],
      [w, -h, -d],
      [w, -h, d],
      [-w, -h, d],
    ],
  ],
  // The lid is reversed to face up, while the bottom ring faces down as it is.
  cylinder: (w, h, d) => [...band(ring(w, -h, d), ring(w, h, d)), ring(w, h, d).reverse(), ring(w, -h, d)],
  // One triangle for each side, all meeting at the tip, and the ring itself as the base.
  cone: (w, h, d) => [
    ...ring(w, -h, d).map((point, side, all): Point[] => [point, [0, h, 0], all[(side + 1) % SIDES]!]),
    ring(w, -h, d),
  ],
  sphere(w, h, d) {
    // Eleven rings from pole to pole make ten bands, 220 faces in all.
    const levels = Array.from({ length: 11 }, (_, level) => {
      const angle = -Math.PI / 2 + (Math.PI * level) / 10;
      // The tiny extra keeps the rings at the poles from shrinking to a point. At the top, two of
      // the corners that `normalOf` reads would otherwise coincide and leave the face without a
      // direction.
      return ring(w * Math.cos(angle) + 0.0001, h * Math.sin(angle), d * Math.cos(angle) + 0.0001);
    });
    // `slice(1)` shifts the index by one, so `levels[level]` is the ring just beneath `upper`.
    return levels.slice(1).flatMap((upper, level) => band(levels[level]!, upper));
  },
};
