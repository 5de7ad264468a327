/** Where boxes stand on a slide, and where there is room for more. All in percent of the slide. */
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { textsIn } from '../../editing/blocks/range-nodes.ts';

/**
 * x and y are the upper left corner. Inside freeAreaOn the same shape briefly counts cells and is
 * turned into percent at the end.
 */
export interface SlideRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Kept free at the slide's edges, and between boxes. */
export const MARGIN = 5;
export const GAP = 2;
/**
 * An area below a box that is smaller than this in either direction is not offered.
 */
const MIN_AREA_H = 15;
const MIN_AREA_W = 30;
/**
 * freeAreaOn looks at the slide as 20 by 20 cells, which makes a cell 5 percent wide and high.
 */
const CELLS = 20;
const CELL = 100 / CELLS;

export const SLIDE = '[data-lumivex-slide]';
export const BOX = '[data-lumivex-box]';

/** The boxes of a slide, in document order: lines between boxes take no room. */
export function boxesOn(slide: Element): HTMLElement[] {
  // A box belongs to the nearest slide around it, so boxes of a slide nested in this one are left
  // out.
  return [...slide.querySelectorAll<HTMLElement>(BOX)].filter(
    (box) => box.closest(SLIDE) === slide && !isOverlayElement(box) && !box.matches('[data-lx-line]'),
  );
}

/**
 * Percentages written in the style are taken as they stand, without measuring. If one of the four
 * is missing or in another unit, the box is measured against the slide instead.
 */
export function rectOf(el: HTMLElement, slide: Element): SlideRect {
  const { left, top, width, height } = el.style;
  const written = [left, top, width, height];
  if (written.every((value) => /^-?[\d.]+%$/.test(value))) {
    const [x, y, w, h] = written.map(Number.parseFloat) as [number, number, number, number];
    return { x, y, w, h };
  }
  const around = slide.getBoundingClientRect();
  // A slide without layout has no size to divide by, so the answer is an empty rectangle instead
  // of NaN or Infinity.
  if (!around.width || !around.height) return { x: 0, y: 0, w: 0, h: 0 };
  const box = el.getBoundingClientRect();
  return {
    x: ((box.left - around.left) / around.width) * 100,
    y: ((box.top - around.top) / around.height) * 100,
    w: (box.width / around.width) * 100,
    h: (box.height / around.height) * 100,
  };
}

/** No other box stands higher. */
export function isTitleBox(el: Element): boolean {
  const slide = el.closest(SLIDE);
  const box = el.closest<HTMLElement>(BOX);
  if (!slide || !box) return false;
  const { y } = rectOf(box, slide);
  // Boxes at the same height do not rule each other out, so two that share the top line both count
  // as title boxes.
  return boxesOn(slide).every((other) => other === box || rectOf(other, slide).y >= y);
}

/** How far down the box's lower edge may go. */
export function roomBelow(slide: Element, box: HTMLElement): number {
  const own = rectOf(box, slide);
  const edge = own.y + own.h;
  // Boxes that overlap this one sideways and start at its lower edge or further down set the
  // limit. A start up to half a percent higher still counts as below. The contains check leaves
  // out the box itself along with the boxes inside it.
  const below = boxesOn(slide)
    .filter((other) => !box.contains(other))
    .map((other) => rectOf(other, slide))
    .filter(({ x, w, y }) => x < own.x + own.w && x + w > own.x && y >= edge - 0.5);
  // With the lower edge at 40 and a neighbour starting at 60, the answer is 58; with no neighbour
  // it is 95. A box that already reaches to 97 keeps 97, so the limit never lies above its present
  // edge.
  return Math.max(edge, Math.min(100 - MARGIN, ...below.map(({ y }) => y - GAP)));
}

/** Below the box, or below its words where the box itself reaches too far down. */
export function clearAreaBelow(slide: Element, current: HTMLElement): SlideRect | null {
  const { y, h } = rectOf(current, slide);
  const words = wordsEnd(slide, current);
  // The second try starts at the last written line, which helps when a tall box is mostly empty.
  return clearAreaFrom(slide, current, y + h) ?? (words === null ? null : clearAreaFrom(slide, current, words));
}

/** Null where nothing is written, or nothing shown. */
function wordsEnd(slide: Element, box: HTMLElement): number | null {
  const around = slide.getBoundingClientRect();
  const words = document.createRange();
  words.selectNodeContents(box);
  const bottoms = textsIn(words).flatMap(({ text }) => {
    words.selectNodeContents(text);
    // The one range is pointed at each text in turn, and texts of nothing but white space add no
    // lines.
    return /\S/.test(text.data) ? Array.from(words.getClientRects(), ({ bottom }) => bottom) : [];
  });
  // Without the length check, Math.max over nothing would give -Infinity.
  return bottoms.length && around.height ? ((Math.max(...bottoms) - around.top) / around.height) * 100 : null;
}

/**
 * Looks for a free strip from just under the edge down to the next box or the margin. With the
 * edge at 40 and a box in the way starting at 80, the strip runs from 42 to 78 and is 36 high. If
 * that box started at 55, only 11 would be left, which is less than the least height, so the
 * answer is null.
 */
function clearAreaFrom(slide: Element, current: HTMLElement, edge: number): SlideRect | null {
  const all = boxesOn(slide).map((box) => ({ box, rect: rectOf(box, slide) }));
  const own = rectOf(current, slide);
  // The strip starts where the leftmost box of the slide starts, but not closer to the slide's
  // edge than the margin.
  const left = Math.max(MARGIN, Math.min(own.x, ...all.map(({ rect }) => rect.x)));
  const right = 100 - MARGIN;
  const top = edge + GAP;
  let bottom = 100 - MARGIN;
  for (const { box, rect } of all) {
    // The current box is skipped because the edge may lie inside it, when it comes from the words.
    // The others matter if they cross the strip sideways and end below its top.
    if (box === current || rect.x >= right || rect.x + rect.w <= left || rect.y + rect.h <= top) continue;
    // This box is already under way at the height where the strip would begin, so there is no
    // clear start.
    if (rect.y < top) return null;
    bottom = Math.min(bottom, rect.y - GAP);
  }
  if (bottom - top < MIN_AREA_H || right - left < MIN_AREA_W) return null;
  return { x: round(left), y: round(top), w: round(right - left), h: round(bottom - top) };
}

/** The largest rectangle without boxes. */
export function freeAreaOn(slide: Element, least = { w: 30, h: 20 }): SlideRect | null {
  // With a margin of 5 and cells of 5, this gives columns and rows 1 to 18, which is the slide
  // from 5 to 95 percent.
  const first = Math.ceil(MARGIN / CELL);
  const last = CELLS - 1 - first;
  const taken = Array.from({ length: CELLS }, () => new Array<boolean>(CELLS).fill(false));
  // Boxes may hang over the slide's edge; clamping keeps their cells inside the 20 by 20 table.
  const within = (cell: number) => Math.min(CELLS, Math.max(0, cell));
  for (const box of boxesOn(slide)) {
    const { x, y, w, h } = rectOf(box, slide);
    // The gap is added on both sides and the result rounded outwards. A box at x 10 with width 30
    // goes from floor(8 / 5) = 1 to ceil(42 / 5) = 9, and since the end is exclusive it takes
    // columns 1 to 8.
    const [c1, c2] = [within(Math.floor((x - GAP) / CELL)), within(Math.ceil((x + w + GAP) / CELL))];
    const [r1, r2] = [within(Math.floor((y - GAP) / CELL)), within(Math.ceil((y + h + GAP) / CELL))];
    for (let row = r1; row < r2; row++) taken[row]!.fill(true, c1, c2);
  }
  let best: SlideRect | null = null;
  // For each column, how many free cells stand on top of each other, ending in the current row. A
  // taken cell sets the count back to 0.
  const heights = new Array<number>(CELLS).fill(0);
  for (let row = first; row <= last; row++) {
    for (let column = first; column <= last; column++)
      heights[column] = taken[row]![column] ? 0 : heights[column]! + 1;
    for (let start = first; start <= last; start++) {
      // Within this loop the name hides the parameter: here it is the lowest free height between
      // start and end, and after the loops it means the wanted size again.
      let least = CELLS;
      for (let end = start; end <= last && heights[end]! > 0; end++) {
        least = Math.min(least, heights[end]!);
        const w = end - start + 1;
        // The rectangle ends in this row and is as high as its lowest column. If row is 10 and
        // that height 4, it starts in row 7. Only a larger area replaces the best, so the first
        // one found wins a tie.
        if (!best || w * least > best.w * best.h) best = { x: start, y: row - least + 1, w, h: least };
      }
    }
  }
  if (!best || best.w * CELL < least.w || best.h * CELL < least.h) return null;
  return { x: best.x * CELL, y: best.y * CELL, w: best.w * CELL, h: best.h * CELL };
}

/** Where a new box goes: below the caret's, else where there is room, else over the slide's lower half. */
export function blockBoxPlace(slide: Element, current: HTMLElement | null): SlideRect {
  const below = current && clearAreaBelow(slide, current);
  return below ?? freeAreaOn(slide) ?? { x: 10, y: 42, w: 80, h: 50 };
}

/**
 * Writes all four values as percentages with one decimal, a form that rectOf can read back without
 * measuring.
 */
export function placeAt(box: HTMLElement, { x, y, w, h }: SlideRect): void {
  Object.assign(box.style, {
    position: 'absolute',
    left: `${round(x)}%`,
    top: `${round(y)}%`,
    width: `${round(w)}%`,
    height: `${round(h)}%`,
  });
}

/** What new boxes may look like: not a line, nothing that is still to be made. */
export function isPattern(box: Element): boolean {
  return !box.matches(`[data-lx-line], [${PENDING_ATTR}]`) && !box.querySelector(`[${PENDING_ATTR}]`);
}

export function round(value: number): number {
  return Math.round(value * 10) / 10;
}
