/** Where a new picture or film stands on a slide before anybody has moved it. */

import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

/** In fractions of the slide. */
export interface MediaRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/**
 * A rectangle in the window. A picture keeps its own form and stands in the middle; a film looks for a place where it
 * covers nothing.
 */
export async function defaultMediaRect(
  slide: Element,
  command: string,
  value: string,
): Promise<DOMRect | null> {
  const isFilm = command === CANVAS_COMMANDS.insertMotionVideo;
  if (isTooSmall(slide)) return null;
  // By the time that the picture's form is known, another slide may be shown.
  const around = slide.getBoundingClientRect();
  const src = command === 'insertImage' ? addressIn(value) : '';
  const aspect = isFilm ? 16 / 9 : (src && (await aspectOfPicture(src))) || 4 / 3;
  if (isFilm) {
    const { x, y, w, h } = freeMediaRect(occupiedBoxes(slide), aspect, around.width / around.height);
    return new DOMRect(
      around.left + x * around.width,
      around.top + y * around.height,
      w * around.width,
      h * around.height,
    );
  }
  let width = around.width / 2;
  let height = width / aspect;
  if (height > around.height * MOST_HEIGHT) {
    height = around.height * MOST_HEIGHT;
    width = height * aspect;
  }
  return new DOMRect(
    around.left + (around.width - width) / 2,
    around.top + (around.height - height) / 2,
    width,
    height,
  );
}

/** The largest free place near the upper middle, else the one that covers least. */
export function freeMediaRect(
  occupied: readonly MediaRect[],
  mediaAspect: number,
  slideAspect: number,
): MediaRect & { clear: boolean } {
  const bottom = 1 - PAGER_BAND;
  const sizes = WIDTHS.map((w) => ({ w, h: (w * slideAspect) / mediaAspect })).filter(
    ({ h }) => EDGE + h <= bottom,
  );
  for (const size of sizes) {
    const free = spots(size, bottom).filter((spot) => !occupied.some((box) => overlaps(spot, box)));
    const best = least(free, (spot) => [fromCentre(spot)]);
    if (best) return { ...best, clear: true };
  }
  let leastCovered: (MediaRect & { covered: number }) | null = null;
  for (const size of sizes) {
    const tried = spots(size, bottom).map((spot) => ({
      ...spot,
      covered: occupied.reduce((sum, box) => sum + coverage(spot, box), 0),
    }));
    const best = least(tried, (spot) => [spot.covered, fromCentre(spot)]);
    if (best && (!leastCovered || best.covered < leastCovered.covered)) leastCovered = best;
    if (best && best.covered <= FREE_ENOUGH) break;
  }
  if (leastCovered) {
    const { x, y, w, h } = leastCovered;
    return { x, y, w, h, clear: false };
  }
  let [w, h] = [0.5, (0.5 * slideAspect) / mediaAspect];
  if (h > bottom - EDGE) {
    h = bottom - EDGE;
    w = (h * mediaAspect) / slideAspect;
  }
  return { x: (1 - w) / 2, y: Math.min((1 - h) / 2, bottom - h), w, h, clear: false };
}

/** A band below is kept for the deck's pager. */
const PAGER_BAND = 0.08;
const EDGE = 0.04;
const STEP = 0.02;
const WIDTHS = [0.5, 0.42, 0.34, 0.26];
const FREE_ENOUGH = 0.01;
const MOST_HEIGHT = 0.6;
const PROBE_MS = 1500;

function isTooSmall(slide: Element): boolean {
  const { width, height } = slide.getBoundingClientRect();
  return width < 40 || height < 40;
}

function addressIn(value: string): string {
  try {
    const given: unknown = JSON.parse(value);
    if (given && typeof given === 'object')
      return 'src' in given && typeof given.src === 'string' ? given.src : '';
  } catch {
    // It is the address itself.
  }
  return value;
}

/** Width by height; null for what can't be loaded in time. */
export function aspectOfPicture(src: string): Promise<number | null> {
  return new Promise((resolve) => {
    const probe = new Image();
    const answer = () =>
      resolve(probe.naturalWidth && probe.naturalHeight ? probe.naturalWidth / probe.naturalHeight : null);
    probe.onload = answer;
    probe.onerror = () => resolve(null);
    setTimeout(answer, PROBE_MS);
    if (URL.canParse(src, document.baseURI)) probe.src = new URL(src, document.baseURI).href;
    else resolve(null);
  });
}

/** What stands on the slide. Of a text box only the words count; what fills the slide is its ground. */
function occupiedBoxes(slide: Element): MediaRect[] {
  const around = slide.getBoundingClientRect();
  return [...slide.children].flatMap((child) => {
    if (isOverlayElement(child)) return [];
    const content = document.createRange();
    content.selectNodeContents(child);
    const inner = content.getBoundingClientRect();
    const box = inner.width >= 4 && inner.height >= 4 ? inner : child.getBoundingClientRect();
    if (box.width < 4 || box.height < 4) return [];
    const rect = {
      x: (box.left - around.left) / around.width,
      y: (box.top - around.top) / around.height,
      w: box.width / around.width,
      h: box.height / around.height,
    };
    return rect.w * rect.h > 0.85 ? [] : [rect];
  });
}

/** Rows from the top, each from the left. */
function spots({ w, h }: { w: number; h: number }, bottom: number): MediaRect[] {
  const found: MediaRect[] = [];
  const places = (end: number) =>
    Array.from({ length: Math.floor((end - EDGE) / STEP + 1e-9) + 1 }, (_, at) => EDGE + at * STEP);
  for (const y of places(bottom - h)) for (const x of places(1 - EDGE - w)) found.push({ x, y, w, h });
  return found;
}

function fromCentre({ x, y, w, h }: MediaRect): number {
  return Math.hypot(x + w / 2 - 0.5, y + h / 2 - 0.45);
}

/** The first of the least; numbers that differ by a hair are equal. */
function least<T>(all: readonly T[], costs: (each: T) => number[]): T | null {
  let best: { each: T; cost: number[] } | null = null;
  for (const each of all) {
    const cost = costs(each);
    const at = best ? cost.findIndex((number, i) => Math.abs(number - best!.cost[i]!) > 1e-9) : 0;
    if (!best || (at >= 0 && cost[at]! < best.cost[at]!)) best = { each, cost };
  }
  return best?.each ?? null;
}

function overlaps(a: MediaRect, b: MediaRect): boolean {
  return a.x < b.x + b.w && a.x + a.w > b.x && a.y < b.y + b.h && a.y + a.h > b.y;
}

/** The part of the spot that lies under the box. */
function coverage(spot: MediaRect, box: MediaRect): number {
  const w = Math.min(spot.x + spot.w, box.x + box.w) - Math.max(spot.x, box.x);
  const h = Math.min(spot.y + spot.h, box.y + box.h) - Math.max(spot.y, box.y);
  return w > 0 && h > 0 ? (w * h) / (spot.w * spot.h) : 0;
}
