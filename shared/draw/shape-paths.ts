// Outlines of shapes as SVG paths in a box of 100 by 100, which is stretched over the shape.

/** Two half circles. */
export const ELLIPSE = 'M 50 0 A 50 50 0 0 1 50 100 A 50 50 0 0 1 50 0 Z';

type Point = readonly [x: number, y: number];

export function poly(points: readonly Point[]): string {
  return path(...points.flatMap(([x, y], at): (string | number)[] => [at ? 'L' : 'M', x, y]), 'Z');
}

/** With the default rotation the first corner points up. */
export function regular(sides: number, rotation = -90): string {
  return poly(Array.from({ length: sides }, (_, at) => around(rotation + (at * 360) / sides)));
}

/** `inner` is the inner radius as a fraction of the outer. */
export function star(points: number, inner: number): string {
  return poly(
    Array.from({ length: points * 2 }, (_, at) => around(-90 + (at * 180) / points, at % 2 ? 50 * inner : 50)),
  );
}

/** Radii clockwise from the top left. */
export function roundRect(tl: number, tr: number, br: number, bl: number): string {
  return path(
    ...['M', tl, 0, 'L', 100 - tr, 0, 'A', tr, tr, 0, 0, 1, 100, tr],
    ...['L', 100, 100 - br, 'A', br, br, 0, 0, 1, 100 - br, 100],
    ...['L', bl, 100, 'A', bl, bl, 0, 0, 1, 0, 100 - bl, 'L', 0, tl, 'A', tl, tl, 0, 0, 1, tl, 0, 'Z'],
  );
}

/** Which corners are cut off, clockwise from the top left. */
export function snipRect(tl: boolean, tr: boolean, br: boolean, bl: boolean, cut = 20): string {
  const far = 100 - cut;
  const points: Point[] = [
    tl ? [cut, 0] : [0, 0],
    ...(tr
      ? ([
          [far, 0],
          [100, cut],
        ] as const)
      : ([[100, 0]] as const)),
    ...(br
      ? ([
          [100, far],
          [far, 100],
        ] as const)
      : ([[100, 100]] as const)),
    ...(bl
      ? ([
          [cut, 100],
          [0, far],
        ] as const)
      : ([[0, 100]] as const)),
    ...(tl ? ([[0, cut]] as const) : []),
  ];
  return poly(points);
}

/** Points to the right; the other directions are turned. */
export function arrowRight(shaft = 25, head = 40): string {
  const neck = 100 - head;
  return poly([
    [0, 50 - shaft],
    [neck, 50 - shaft],
    [neck, 0],
    [100, 50],
    [neck, 100],
    [neck, 50 + shaft],
    [0, 50 + shaft],
  ]);
}

/** A disc with a hole of this fraction of its radius. */
export function ring(inner: number): string {
  const r = 50 * inner;
  return `${ELLIPSE} ${path('M', 50, 50 - r, 'A', r, r, 0, 0, 0, 50, 50 + r, 'A', r, r, 0, 0, 0, 50, 50 - r, 'Z')}`;
}

/** Clockwise between two angles: a slice, a chord, or the open arc. */
export function sector(from: number, to: number, closing: 'pie' | 'chord' | 'arc' = 'pie'): string {
  const [start, end] = [around(from), around(to)];
  const arc = ['A', 50, 50, 0, Math.abs(to - from) > 180 ? 1 : 0, 1, ...end];
  if (closing === 'pie') return path('M', 50, 50, 'L', ...start, ...arc, 'Z');
  return path('M', ...start, ...arc, ...(closing === 'chord' ? ['Z'] : []));
}

/** A disc with eight rays. */
export function sun(): string {
  const rays = Array.from({ length: 8 }, (_, at) => {
    const angle = (at * Math.PI) / 4;
    const ray = (along: number, across: number): Point => [
      50 + along * Math.cos(angle) - across * Math.sin(angle),
      50 + along * Math.sin(angle) + across * Math.cos(angle),
    ];
    return poly([ray(32, 6), ray(50, 0), ray(32, -6)]);
  });
  return ['M 50 22 A 28 28 0 0 1 50 78 A 28 28 0 0 1 50 22 Z', ...rays].join(' ');
}

/** Commands and numbers with single spaces between them, the numbers in hundredths. */
export function path(...parts: readonly (string | number)[]): string {
  return parts.map((part) => (typeof part === 'number' ? rounded(part, 100) : part)).join(' ');
}

/** In the shortest form, halves upwards. */
export function rounded(number: number, parts: number): string {
  return String(Math.round(number * parts) / parts + 0);
}

function around(degrees: number, radius = 50): Point {
  const angle = (degrees * Math.PI) / 180;
  return [50 + radius * Math.cos(angle), 50 + radius * Math.sin(angle)];
}
