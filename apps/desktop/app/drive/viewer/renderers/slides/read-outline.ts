// The outline of a shape as an SVG path: the common ready-made shapes, and those drawn by hand. Any other is a rectangle.
import type { Size } from '../use-room.ts';
import { all, attribute, degrees, type Found, figure, one } from './deck-parts.ts';

export function readOutline(geometry: Found, size: Size): string {
  const drawn = all(one(geometry, 'pathLst')).map((path) => drawnPath(path, size));
  // An empty result, be it from no paths or from paths without steps, falls through to the
  // ready-made shape; without a name that is a rectangle.
  return drawn.join('') || readyMade(attribute(geometry, 'prst') ?? 'rect', adjustment(geometry), size);
}

/** Corners in hundredths of the box: "x,y x,y …". */
const POLYGONS = new Map(
  Object.entries({
    triangle: '50,0 100,100 0,100',
    rtTriangle: '0,0 100,100 0,100',
    diamond: '50,0 100,50 50,100 0,50',
    flowChartDecision: '50,0 100,50 50,100 0,50',
    parallelogram: '20,0 100,0 80,100 0,100',
    trapezoid: '20,0 80,0 100,100 0,100',
    pentagon: '50,0 100,38 81,100 19,100 0,38',
    hexagon: '22,0 78,0 100,50 78,100 22,100 0,50',
    octagon: '29,0 71,0 100,29 100,71 71,100 29,100 0,71 0,29',
    star5: '50,0 62,38 100,38 69,62 81,100 50,76 19,100 31,62 0,38 38,38',
    plus: '25,0 75,0 75,25 100,25 100,75 75,75 75,100 25,100 25,75 0,75 0,25 25,25',
    upArrow: '50,0 100,45 75,45 75,100 25,100 25,45 0,45',
    downArrow: '25,0 75,0 75,55 100,55 50,100 0,55 25,55',
  }),
);

function readyMade(name: string, adjusted: number | undefined, { width: w, height: h }: Size): string {
  // A diamond on 200 by 100 becomes `M100,0 200,50 100,100 0,50Z`; in SVG the pairs after the
  // first are lines.
  const corners = POLYGONS.get(name)?.replace(/(\d+),(\d+)/g, (_, x, y) => `${(x * w) / 100},${(y * h) / 100}`);
  if (corners) return `M${corners}Z`;
  const short = Math.min(w, h);
  // A share of the shorter side: 50 on 200 by 100 without a handle. The bound by `w` keeps the
  // point from starting left of the box.
  const tip = Math.min(w, short * (adjusted ?? 0.5));
  if (/^(?:line|straightConnector1|curvedConnector\d)$/.test(name)) return `M0,0 ${w},${h}`;
  // Has to stand before the next test, whose prefix it shares: this connector bends once, the
  // others twice.
  if (name === 'bentConnector2') return `M0,0H${w}V${h}`;
  if (name.startsWith('bentConnector')) return `M0,0H${w * (adjusted ?? 0.5)}V${h}H${w}`;
  if (/^(?:ellipse|flowChartConnector|wedgeEllipseCallout)$/.test(name)) return rounded(w, h, w / 2, h / 2);
  if (/^round|RoundRect|^flowChart(?:AlternateProcess|Terminator)$/.test(name)) {
    // Half the shorter side is the limit, beyond which two corners would overlap. For names other
    // than `roundRect` the handle is ignored and a sixth is taken.
    const radius = short * Math.min(0.5, name === 'roundRect' ? (adjusted ?? 1 / 6) : 1 / 6);
    return rounded(w, h, radius, radius);
  }
  if (name === 'homePlate') return `M0,0H${w - tip}L${w},${h / 2} ${w - tip},${h}H0Z`;
  if (name === 'chevron') return `M0,0H${w - tip}L${w},${h / 2} ${w - tip},${h}H0L${tip},${h / 2}Z`;
  if (name === 'rightArrow')
    return `M0,${h / 4}H${w - short / 2}V0L${w},${h / 2} ${w - short / 2},${h}V${h * 0.75}H0Z`;
  if (name === 'leftArrow')
    return `M${w},${h / 4}H${short / 2}V0L0,${h / 2} ${short / 2},${h}V${h * 0.75}H${w}Z`;
  return `M0,0H${w}V${h}H0Z`;
}

function rounded(w: number, h: number, rx: number, ry: number): string {
  const arc = `A${rx},${ry} 0 0 1 `;
  return `M${rx},0H${w - rx}${arc}${w},${ry}V${h - ry}${arc}${w - rx},${h}H${rx}${arc}0,${h - ry}V${ry}${arc}${rx},0Z`;
}

/** Where the shape's first handle was dragged to, as a share. */
export function adjustment(geometry: Found): number | undefined {
  // Only a plain number counts: "val 25000" is 0.25, while a formula or a negative value gives
  // undefined and leaves the default to the caller.
  const value = /^val (\d+)$/.exec(attribute(one(geometry, 'avLst/gd'), 'fmla') ?? '')?.[1];
  return value ? Number(value) / 100_000 : undefined;
}

const COMMANDS = new Map(
  Object.entries({ moveTo: 'M', lnTo: 'L', cubicBezTo: 'C', quadBezTo: 'Q', close: 'Z' }),
);

/** A path has a grid of its own, which is stretched over the box. */
function drawnPath(path: Element, { width, height }: Size): string {
  const [across, down] = [width / (figure(path, 'w') || 1), height / (figure(path, 'h') || 1)];
  // An arc in the file names no starting point, so the end of the step before it is kept here.
  let pen = [0, 0];
  const steps = all(path).map((step) => {
    if (step.localName !== 'arcTo') {
      const points = all(step, 'pt').map((point) => [figure(point, 'x') * across, figure(point, 'y') * down]);
      pen = points.at(-1) ?? pen;
      return (COMMANDS.get(step.localName) ?? '') + points.join(' ');
    }
    // In two halves, since an arc that ends where it begins draws nothing.
    const [rx, ry] = [figure(step, 'wR') * across, figure(step, 'hR') * down];
    const [from, sweep] = ['stAng', 'swAng'].map((name) => (degrees(step, name) * Math.PI) / 180) as [
      number,
      number,
    ];
    // The pen lies on the ellipse at the angle `from`, which gives the centre. From 100,50 with
    // radii of 50, start 0 and sweep 180 degrees, that is 50,50, and the halves end at 50,100 and
    // 0,50.
    const [cx, cy] = [pen[0]! - rx * Math.cos(from), pen[1]! - ry * Math.sin(from)];
    const ends = [from + sweep / 2, from + sweep].map((to) => [cx + rx * Math.cos(to), cy + ry * Math.sin(to)]);
    pen = ends[1]!;
    // Each half stays within 180 degrees for a sweep of up to a full turn, so the large-arc flag
    // can be 0. A positive sweep is clockwise, as y grows downwards.
    return ends.map((end) => `A${rx},${ry} 0 0 ${sweep > 0 ? 1 : 0} ${end}`).join('');
  });
  return steps.join('');
}
