/** Puts something new into a page on which nobody points at a place. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { findIntersecting } from '../../core/multi-selection/area-hits.ts';
import type { LayoutContext } from '../../core/neighbours/canvas.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { insertAtInsertCaret } from '../../editing/caret/insert-caret.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { layoutContextFor } from '../layout-contexts.ts';
import { applyInsertGeometry } from './canvas-placement.ts';
import {
  __lxInsertRectHint,
  contextInside,
  contractInsertTarget,
  type InsertRect,
  insertsOutOfSight,
  stampContractUnit,
} from './insert-spaces.ts';

/** `inline`: what belongs into a line is not placed by the page's layout. */
export function insertIntoPage(el: HTMLElement, { inline = false } = {}): void {
  const target = inline ? null : contractInsertTarget();
  if (target) {
    const context = contextInside(target) ?? layoutContextFor(target);
    // A target without a context, or whose profile names no insert target, counts as
    // enclosing-container. Any other value, such as caret, falls through to the rectangle, the
    // caret or the selection below.
    if ((context?.profile.insert?.target ?? 'enclosing-container') === 'enclosing-container') {
      placeIn(target, el, context);
      return;
    }
  }
  if (!inline && __lxInsertRectHint) {
    flowInsertViaIntersection(el, __lxInsertRectHint);
    return;
  }
  if (!insertAtInsertCaret(el)) {
    // Without a caret the order is: behind the selection if it is still in the page, then into the
    // target, then at the end of the body.
    if (selectedElement?.isConnected && selectedElement !== document.body) selectedElement.after(el);
    else if (target?.isConnected) target.append(el);
    else document.body.append(el);
  }
  applyInsertGeometry(el);
}

/** Answers whether the page places its objects by coordinates and has taken the element. */
export function placeBlockOnCoordinatePage(el: HTMLElement): boolean {
  // While somebody writes, the answer is no, unless the insertion is meant for a slide out of
  // sight or comes late. On false the element hasn't been touched.
  if (editingElement && !insertsOutOfSight()) return false;
  const target = contractInsertTarget();
  const context = target && contextInside(target);
  if (!target || !context || context.profile.coordinate === 'flow') return false;
  placeIn(target, el, context);
  return true;
}

/** Puts an element between the blocks that stand under a rectangle of the window, as wide as it. */
export function flowInsertViaIntersection(el: HTMLElement, rect: InsertRect): true {
  const container = containerUnder(el, rect);
  const blocks = ownChildren(container).filter((child) => child !== el);
  const under = findIntersecting(rect, isOverlayElement).filter((hit) => !el.contains(hit));
  const middle = (block: Element) => {
    const { top, height } = block.getBoundingClientRect();
    return top + height / 2;
  };
  // The first block in page order that the rectangle touches decides, even when it touches
  // several. Its middle, compared with the top edge, tells before from after.
  const hit = blocks.find((block) => under.some((each) => block.contains(each)));
  if (hit && rect.top >= middle(hit)) hit.after(el);
  else if (hit) hit.before(el);
  else {
    const below = blocks.find((block) => middle(block) > rect.top);
    if (below) below.before(el);
    else container.append(el);
  }
  el.style.maxWidth = '100%';
  if (rect.width >= 1) el.style.width = `${Math.round(rect.width)}px`;
  return true;
}

/**
 * The element is appended first, because applyInsertGeometry leaves alone what doesn't stand
 * directly in the container of its context.
 */
function placeIn(target: HTMLElement, el: HTMLElement, context: LayoutContext | null): void {
  target.append(el);
  if (context) stampContractUnit(el, context.profile);
  applyInsertGeometry(el);
}

function containerUnder(el: HTMLElement, { left, top }: InsertRect): Element {
  let at = document.elementFromPoint(Math.max(1, left) + 2, Math.max(1, top) + 2);
  while (at && at !== document.body && at !== document.documentElement) {
    // A container needs two blocks of its own, so that there is something to go between; smaller
    // wrappers are climbed out of.
    if (!isOverlayElement(at) && !el.contains(at) && ownChildren(at).length >= 2) return at;
    at = at.parentElement;
  }
  let container: Element = document.body;
  // Goes down from the body through lone wrappers. With a style and a main in the body, main is
  // the only one that counts, and it is returned once it holds two paragraphs.
  for (;;) {
    const children = ownChildren(container).filter((child) => child !== el && !child.matches(UNSEEN));
    const [only] = children;
    if (children.length !== 1 || !only?.matches('main, div, section, article') || !only.children.length)
      return container;
    container = only;
  }
}

const UNSEEN = 'script, style, template, noscript, link, meta';

function ownChildren(el: Element): HTMLElement[] {
  return [...el.children].filter(
    (child): child is HTMLElement => child instanceof HTMLElement && !isOverlayElement(child),
  );
}
