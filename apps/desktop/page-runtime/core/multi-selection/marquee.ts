/** Selecting by a rectangle. */
import {
  type Area,
  dropSurroundingContainers,
  findIntersecting,
  leafPrefer,
  type MeasuredPage,
  type Point,
  tryExtractTextRange,
} from './area-hits.ts';
import { type AreaModeOptions, type DrawnShape, startAreaMode } from './area-mode.ts';
import { MARQUEE_CSS } from './select-look.ts';
import type { SelectMode } from './selected-elements.ts';

export function startMarqueeSelect(options: AreaModeOptions): SelectMode {
  return startAreaMode(options, marqueeShape(options.excludeFn));
}

/** What a rectangle takes: the inner elements, without a backdrop that lies around all of it. */
export function caughtByRectangle(
  area: Area,
  excludeFn: (el: Element) => boolean,
  page?: MeasuredPage,
): Element[] {
  // The inner elements are picked first; only then are containers that surround the area dropped
  // from what remains.
  return dropSurroundingContainers(leafPrefer(findIntersecting(area, excludeFn, page)), area);
}

/** The rectangle between two corners, whichever was drawn first. */
export function areaBetween(a: Point, b: Point): Area {
  // Corners at 50, 10 and 20, 40 give left 20, top 10, right 50, bottom 40, so width and height
  // are never negative.
  return {
    left: Math.min(a.x, b.x),
    top: Math.min(a.y, b.y),
    right: Math.max(a.x, b.x),
    bottom: Math.max(a.y, b.y),
  };
}

/** A press that moves less on both axes is a click. */
const MIN_DRAG_PX = 4;
const VISIBLE_FROM_PX = 1;

function marqueeShape(excludeFn: (el: Element) => boolean): DrawnShape {
  const el = document.createElement('div');
  // `all:initial` has to come first, as it would wipe out any declaration before it.
  const hidden = `all:initial;display:none;position:absolute;box-sizing:border-box;${MARQUEE_CSS}`;
  el.style.cssText = hidden;
  let from: Point = { x: 0, y: 0 };
  let to = from;
  const isClick = () => Math.abs(to.x - from.x) < MIN_DRAG_PX && Math.abs(to.y - from.y) < MIN_DRAG_PX;
  const moveTo = (at: Point) => {
    to = at;
  };
  return {
    el,
    begin(at) {
      // Both corners start at the press, so a press without a move has no extent and counts as a
      // click.
      from = to = at;
    },
    extend: moveTo,
    end: moveTo,
    scrolled(dx, dy) {
      // Only the first corner goes with the page; the other stays at the pointer. Scrolled down by
      // 30, a start at 100 moves to 70 and the rectangle grows.
      from = { x: from.x - dx, y: from.y - dy };
    },
    draw() {
      const { left, top, right, bottom } = areaBetween(from, to);
      const shows = right - left > VISIBLE_FROM_PX || bottom - top > VISIBLE_FROM_PX;
      el.style.display = shows ? 'block' : 'none';
      el.style.left = `${left}px`;
      el.style.top = `${top}px`;
      el.style.width = `${right - left}px`;
      el.style.height = `${bottom - top}px`;
      // A drag of 3 by 3 is already drawn but still answers false, because it would count as a
      // click.
      return !isClick();
    },
    hide() {
      // Writing the whole style anew also drops the place and size that draw has set.
      el.style.cssText = hidden;
    },
    isClick,
    caught: (page) => caughtByRectangle(areaBetween(from, to), excludeFn, page),
    fragmentIn: (survivor) => tryExtractTextRange(areaBetween(from, to), survivor),
  };
}
