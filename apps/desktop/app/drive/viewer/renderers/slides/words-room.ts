// Where the words of a shape stand: those of a ready-made shape that is no rectangle keep clear of its slopes.
import type { Size } from '../use-room.ts';
import type { BoxPlace, Sides } from './deck.ts';
import { attribute, type Found } from './deck-parts.ts';
import { adjustment } from './read-outline.ts';

/** In hundredths of the box, from the top, the right, the bottom and the left. */
const CLEAR = new Map<string, Sides>(
  Object.entries({
    ellipse: [15, 15, 15, 15],
    flowChartConnector: [15, 15, 15, 15],
    wedgeEllipseCallout: [15, 15, 15, 15],
    triangle: [50, 25, 0, 25],
    rtTriangle: [58, 42, 8, 8],
    diamond: [25, 25, 25, 25],
    flowChartDecision: [25, 25, 25, 25],
    parallelogram: [15, 15, 15, 15],
    trapezoid: [15, 15, 0, 15],
    pentagon: [24, 19, 0, 19],
    hexagon: [17, 17, 17, 17],
    octagon: [15, 15, 15, 15],
    star5: [38, 31, 24, 31],
    plus: [25, 0, 25, 0],
    upArrow: [22, 25, 0, 25],
    downArrow: [0, 25, 22, 25],
  }),
);

/** What stays free at each side, in pixels. Words aren't mirrored with their shape, their room is. */
export function wordsRoom(geometry: Found, place: Size & Partial<BoxPlace>): Sides {
  const [top, right, bottom, left] = unturned(geometry, place);
  const [above, below] = place.flipV ? [bottom, top] : [top, bottom];
  return place.flipH ? [above, left, below, right] : [above, right, below, left];
}

function unturned(geometry: Found, { width, height }: Size): Sides {
  const name = attribute(geometry, 'prst') ?? '';
  const clear = CLEAR.get(name);
  if (clear) return clear.map((share, side) => (share / 100) * (side % 2 ? width : height)) as Sides;
  const short = Math.min(width, height);
  const tip = Math.min(width, short * (adjustment(geometry) ?? 0.5));
  if (name === 'rightArrow') return [height / 4, short / 4, height / 4, 0];
  if (name === 'leftArrow') return [height / 4, 0, height / 4, short / 4];
  if (name === 'homePlate') return [0, tip / 2, 0, 0];
  return name === 'chevron' ? [0, tip, 0, tip] : [0, 0, 0, 0];
}
