/** Selecting by a loop drawn around things. It takes the elements whose centre it encloses. */
import { findInsideLoop, leafPrefer, type Point } from './area-hits.ts';
import { type AreaModeOptions, type DrawnShape, startAreaMode } from './area-mode.ts';
import type { SelectMode } from './selected-elements.ts';

export function startLassoSelect(options: AreaModeOptions): SelectMode {
  return startAreaMode(options, loopShape(options.excludeFn));
}

/** Points nearer to the one before add nothing to the line. */
const MIN_STEP_PX = 4;
/** A loop that is smaller on both axes is a click. */
const MIN_EXTENT_PX = 6;
/** From so many points on the loop says what it takes. */
const PREVIEW_FROM_POINTS = 8;

const SVG = 'http://www.w3.org/2000/svg';

function loopShape(excludeFn: (el: Element) => boolean): DrawnShape {
  const el = document.createElementNS(SVG, 'svg');
  const line = document.createElementNS(SVG, 'polyline');
  el.append(line);
  let points: Point[] = [];
  return {
    el,
    begin(at) {
      points = [at];
    },
    extend(to) {
      const last = points.at(-1)!;
      if (Math.hypot(to.x - last.x, to.y - last.y) >= MIN_STEP_PX) points.push(to);
    },
    end(at) {
      points.push(at);
    },
    scrolled(dx, dy) {
      points = points.map(({ x, y }) => ({ x: x - dx, y: y - dy }));
    },
    draw() {
      line.setAttribute('points', points.length < 2 ? '' : points.map(({ x, y }) => `${x},${y}`).join(' '));
      return points.length >= PREVIEW_FROM_POINTS;
    },
    hide() {
      line.setAttribute('points', '');
    },
    isClick: () => extentOf(points, 'x') < MIN_EXTENT_PX && extentOf(points, 'y') < MIN_EXTENT_PX,
    caught: (page) => leafPrefer(findInsideLoop(points, excludeFn, page)),
  };
}

function extentOf(points: readonly Point[], axis: 'x' | 'y'): number {
  const places = points.map((point) => point[axis]);
  return Math.max(...places) - Math.min(...places);
}
