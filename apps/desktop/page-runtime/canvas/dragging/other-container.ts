/** Hands a dragged box over to another slide, drawing or grid, when it is released there. */
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import { PRESENTATION_V1 } from '#shared/page/format/visual-contracts.ts';
import { NOTES_ATTR } from '#shared/page/speaker-notes.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { gridChannelFor, readGridPlacement } from '../grid/grid-placement.ts';
import { type ViewportRect, writeCoordsFromRect } from '../grid/place-at-rectangle.ts';
import { isCoordinateContainer } from '../layout/coordinate-owner.ts';
import { isAbsolutelyPositioned, placedChildren } from '../layout/placement-tests.ts';
import { closedDrawingAround, layoutContextFor } from '../layout-contexts.ts';
import { recordGesture } from '../placing/gesture-step.ts';
import { rotatedBoxGeometry } from '../placing/rotation.ts';
import { attributeSteps, moveBefore, movedBetween } from './moved-between.ts';

/** `drawn` is where the box was seen at its release. Answers whether another container has taken it. */
export function dropIntoOtherContainer(
  box: HTMLElement,
  { x, y }: { x: number; y: number },
  drawn: ViewportRect,
): boolean {
  const home = box.parentElement;
  if (!home) return false;
  const target = coordinateContainerUnderPoint(
    x,
    y,
    box,
    home,
    holds(home, x, y) ? null : containerAround(home),
  );
  if (!target) return false;
  const cells = readGridPlacement(box);
  const { colVar = null, rowVar = null } = cells ? gridChannelFor(box, cells) : {};
  const moved = movedBetween(home, target, () =>
    moveBefore(box, target, target.querySelector(`:scope > [${NOTES_ATTR}]`)),
  );
  const placed = attributeSteps([target, box], () => {
    for (const property of [...COORDINATES, colVar, rowVar]) if (property) writeStyle(box, property, '');
    writeStyle(box, 'transform', writtenStyle(box, 'transform').replace(MOVES, '').trim());
    placeAnew(box, drawn);
  });
  recordGesture([...moved, ...placed], 'move-container', [home, target]);
  selectElementForEdit(box);
  return true;
}

/** Where an element is seen, as if it were not turned. */
export function uprightBoxOf(el: Element): ViewportRect {
  const { cx, cy, w, h } = rotatedBoxGeometry(el);
  return { left: cx - w / 2, top: cy - h / 2, width: w, height: h };
}

/**
 * The smallest container under a point that places what it holds, and may take the dragged element. Of the containers
 * around the element only `homeParent` may. A drawing that nobody edits takes nothing.
 */
export function coordinateContainerUnderPoint(
  x: number,
  y: number,
  dragged: Element,
  home: Element,
  homeParent: Element | null,
): HTMLElement | null {
  let smallest: HTMLElement | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const el of document.querySelectorAll<HTMLElement>('body, body *')) {
    if (!el.firstElementChild || el === home || dragged.contains(el)) continue;
    if ((el.contains(dragged) && el !== homeParent) || !holds(el, x, y)) continue;
    if (isOverlayElement(el) || closedDrawingAround(el) || !isCoordinateContainer(el)) continue;
    const { width, height } = el.getBoundingClientRect();
    if (width * height >= least) continue;
    least = width * height;
    smallest = el;
  }
  return smallest;
}

function containerAround(home: Element): Element | null {
  let at = home.parentElement;
  while (at && !isCoordinateContainer(at)) at = at.parentElement;
  return at;
}

function holds(el: Element, x: number, y: number): boolean {
  const { left, right, top, bottom } = el.getBoundingClientRect();
  return x >= left && x <= right && y >= top && y <= bottom;
}

/** Gives a box coordinates in the container in which it stands now. */
function placeAnew(box: HTMLElement, drawn: ViewportRect): void {
  const context = layoutContextFor(box);
  if (!context) return;
  const isGrid = context.profile.coordinate === 'grid-cells';
  if (isGrid && isAbsolutelyPositioned(box)) writeStyle(box, 'position', 'relative');
  if (context.markered && context.profile === PRESENTATION_V1.editorProfile) {
    box.setAttribute('data-lumivex-box', '');
  }
  const neighbour = placedChildren(context.container).find(
    (child) => child !== box && readGridPlacement(child),
  );
  const channel = neighbour && gridChannelFor(neighbour, readGridPlacement(neighbour)!);
  writeCoordsFromRect(box, drawn, context, channel);
}

const COORDINATES = 'position left top right bottom inset width height gridColumn gridRow gridArea'.split(' ');
const MOVES = /\btranslate(?:X|Y|3d)?\([^()]*\)\s*/g;
