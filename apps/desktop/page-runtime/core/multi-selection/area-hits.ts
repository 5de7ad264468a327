/**
 * What a drawn area takes. Only elements with an id can be taken. Of elements inside each other either the inner ones
 * are meant or the whole: a paragraph is taken with its links, a card by what stands in it.
 */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { IDENTIFIED_SELECTOR as ELEMENT_ID_SELECTOR } from '#shared/page/element-id.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { isPageLevelShell } from '../hover/page-shell.ts';
import { EDITABLE_TAGS } from '../hover/text-block.ts';

/** A rectangle in viewport pixels. */
export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface Point {
  x: number;
  y: number;
}

/** The part of one element's text that a rectangle covers. */
export interface TextFragment {
  text: string;
  anchorEl: Element;
}

/** On the control that floats at a multi-selection. */
export const MULTI_FAB_ATTR = 'data-veskarune-multi-fab';

/** Every element that can be taken, and where it stood when it was measured. */
export type MeasuredPage = readonly { el: Element; box: DOMRect }[];

/** Measuring a large page takes as long as a frame: whoever asks in every frame measures once and hands it in. */
export function measurePage(): MeasuredPage {
  return Array.from(document.querySelectorAll(ELEMENT_ID_SELECTOR), (el) => ({
    el,
    box: el.getBoundingClientRect(),
  })).filter(({ box }) => box.width && box.height);
}

/** The elements that overlap the area, in document order. Touching its edge is not enough. */
export function findIntersecting(
  area: Area,
  exclude: (el: Element) => boolean,
  page: MeasuredPage = measurePage(),
): Element[] {
  return takeable(
    page,
    (box) => box.left < area.right && box.right > area.left && box.top < area.bottom && box.bottom > area.top,
    exclude,
  );
}

/** The elements whose centre lies inside the loop. */
export function findInsideLoop(
  loop: readonly Point[],
  exclude: (el: Element) => boolean,
  page: MeasuredPage = measurePage(),
): Element[] {
  if (loop.length < 3) return [];
  const isEnclosed = (box: DOMRect) => isInsideLoop(loop, box.left + box.width / 2, box.top + box.height / 2);
  return takeable(page, isEnclosed, exclude);
}

/** Whether a point lies inside a closed line: a ray from it crosses the line an odd number of times. */
export function isInsideLoop(loop: readonly Point[], x: number, y: number): boolean {
  let inside = false;
  for (let i = 0, j = loop.length - 1; i < loop.length; j = i++) {
    const a = loop[i]!;
    const b = loop[j]!;
    if (a.y > y !== b.y > y && x < a.x + ((b.x - a.x) * (y - a.y)) / (b.y - a.y || 1e-9)) inside = !inside;
  }
  return inside;
}

/** Of candidates inside each other, leaves the container when it owns the text in it, else the inner ones. */
export function leafPrefer(candidates: readonly Element[]): Element[] {
  const all = new Set(candidates);
  const dropped = new Set<Element>();
  const owners = new Map<Element, boolean>();
  for (const el of candidates) {
    for (let above = el.parentElement; above; above = above.parentElement) {
      if (!all.has(above)) continue;
      let owns = owners.get(above);
      if (owns === undefined) owners.set(above, (owns = isTightTextOwner(above)));
      dropped.add(owns ? el : above);
    }
  }
  return candidates.filter((el) => !dropped.has(el));
}

/** Leaves out what lies around the whole area, such as a backdrop, unless nothing else was hit. */
export function dropSurroundingContainers(els: readonly Element[], area: Area): Element[] {
  const drawn = (area.right - area.left) * (area.bottom - area.top);
  if (drawn <= 0 || els.length < 2) return [...els];
  const meant = els.filter((el) => {
    const box = el.getBoundingClientRect();
    const wide = Math.min(box.right, area.right) - Math.max(box.left, area.left);
    const high = Math.min(box.bottom, area.bottom) - Math.max(box.top, area.top);
    const covered = Math.max(0, wide) * Math.max(0, high);
    return covered < SURROUNDS_FROM * drawn || box.width * box.height <= SURROUNDS_ABOVE * drawn;
  });
  return meant.length ? meant : [...els];
}

/** The words of the element between two corners of the area. Null when that is nothing, or all of them. */
export function tryExtractTextRange(area: Area, survivor: Element): TextFragment | null {
  try {
    const start = caretAt(area.left + 1, area.top + 1);
    const end = caretAt(area.right - 1, area.bottom - 1);
    if (!start || !end || !survivor.contains(start.node) || !survivor.contains(end.node)) return null;
    const range = document.createRange();
    range.setStart(start.node, start.offset);
    range.setEnd(end.node, end.offset);
    if (range.collapsed) {
      range.setStart(end.node, end.offset);
      range.setEnd(start.node, start.offset);
    }
    const text = oneLine(range.toString());
    const whole = oneLine(survivor.textContent);
    return text && text.length < whole.length
      ? { text: text.slice(0, FRAGMENT_MAX), anchorEl: survivor }
      : null;
  } catch {
    return null;
  }
}

/** How many letters stand in the element itself, and not in something inside it that has an id of its own. */
export function nakedTextLen(el: Element): number {
  let length = 0;
  for (const node of el.childNodes) {
    if (node instanceof Text) length += node.data.replace(/\s+/g, '').length;
    else if (node instanceof Element && !isTextOfItsOwn(node)) length += nakedTextLen(node);
  }
  return length;
}

/** A surrounding element covers so much of the area, and is so much larger than it. */
const SURROUNDS_FROM = 0.85;
const SURROUNDS_ABOVE = 1.8;
const FRAGMENT_MAX = 200;

const NON_VISIBLE_TAGS = new Set(['SCRIPT', 'STYLE', 'NOSCRIPT', 'TEMPLATE', 'TITLE']);

/** What stays in its place while the page scrolls is never taken. */
function takeable(
  page: MeasuredPage,
  isHit: (box: DOMRect) => boolean,
  exclude: (el: Element) => boolean,
): Element[] {
  const hits: Element[] = [];
  for (const { el, box } of page) {
    if (isHit(box) && !/fixed|sticky/.test(getComputedStyle(el).position) && !exclude(el)) hits.push(el);
  }
  return hits;
}

/** One text with everything in it: a paragraph and its links, a list row and the rows below it. */
function isTightTextOwner(container: Element): boolean {
  if (!/\S/.test(container.textContent) || isPageLevelShell(container)) return false;
  const isOneLine = [...container.children].every(isInline);
  const hasOwnWords = nakedTextLen(container) > 0;
  return EDITABLE_TAGS.has(container.localName) ? isOneLine || hasOwnWords : isOneLine && hasOwnWords;
}

function isInline(el: Element): boolean {
  return /^(inline|none|contents)/.test(getComputedStyle(el).display);
}

function isTextOfItsOwn(el: Element): boolean {
  return (
    el.hasAttribute(OVERLAY_ATTR) ||
    el.hasAttribute(MULTI_FAB_ATTR) ||
    NON_VISIBLE_TAGS.has(el.tagName) ||
    el.matches(ELEMENT_ID_SELECTOR)
  );
}

function caretAt(x: number, y: number): { node: Node; offset: number } | null {
  if (document.caretPositionFromPoint) {
    const place = document.caretPositionFromPoint(x, y);
    return place && { node: place.offsetNode, offset: place.offset };
  }
  const range = document.caretRangeFromPoint?.(x, y);
  return range ? { node: range.startContainer, offset: range.startOffset } : null;
}
