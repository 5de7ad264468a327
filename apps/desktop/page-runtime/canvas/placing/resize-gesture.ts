/**
 * Drags an edge or a corner of a selected box. Shift keeps its proportions, which pictures keep by themselves and lose with
 * Shift; with Alt or Meta the edge is drawn to what stands near it.
 */
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { nearestGroupSnap } from '../../core/multi-selection/group-snap.ts';
import { isGridPositioned } from '../layout/placement-tests.ts';
import { contractProfileFor } from '../layout-contexts.ts';
import {
  type Box,
  boxIn,
  type Container,
  containerOf,
  drawnShift,
  lengthFor,
  writtenSize,
} from './box-units.ts';
import { refusesGesture } from './gesture-step.ts';
import { drawSnapGuides, teardownSnapGuides } from './guides.ts';
import { followHandle } from './handle-drag.ts';
import { beginReshaping } from './reshaped-box.ts';
import { edgesOf, type ResizeHandle, resizedBox, type Sizing } from './resize-box.ts';
import { rotatedBoxGeometry } from './rotation.ts';
import { collectSnapCandidates, type SnapCandidates } from './snap-candidates.ts';

export function startResize(el: HTMLElement, handle: ResizeHandle, press: MouseEvent, cursor: string): void {
  if (refusesGesture(el)) return;
  const resize = gridResize(el) ?? freeResize(el);
  if (!resize) return;
  const box = beginReshaping(el);
  followHandle(cursor, {
    move(event) {
      resize(handle, event.clientX - press.clientX, event.clientY - press.clientY, event);
      box.changed();
    },
    end(cancelled) {
      teardownSnapGuides();
      box.end('Resize', cancelled);
    },
  });
}

/** Sizes a freely placed box, whose place and size at the press are `start`. It records nothing. */
export function applyAbsoluteResize(
  el: HTMLElement,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  start: Box,
  clamps: boolean,
  keepAspect = false,
): void {
  const container = containerOf(el);
  if (!container) return;
  const within = clamps ? container : null;
  writeBox(el, start, resizedBox(start, handle, dx, dy, { within, keepAspect }), container);
}

type Resize = (handle: ResizeHandle, dx: number, dy: number, event: MouseEvent) => void;

/** A box in the cells of a grid takes up more or fewer of them. */
export type GridResizer = (el: HTMLElement) => ((handle: ResizeHandle, dx: number, dy: number) => void) | null;

export function resizeGridBoxesWith(resizer: GridResizer): void {
  gridResizer = resizer;
}

let gridResizer: GridResizer = () => null;

function gridResize(el: HTMLElement): Resize | null {
  return isGridPositioned(el) ? gridResizer(el) : null;
}

function freeResize(el: HTMLElement): Resize | null {
  const container = containerOf(el);
  if (!container) return null;
  const { left, top, ...size } = boxIn(el);
  const shift = drawnShift(el);
  const start = { left: left + shift.x, top: top + shift.y, ...size };
  const drawn = el.getBoundingClientRect();
  const turn = (rotatedBoxGeometry(el, drawn).deg * Math.PI) / 180;
  const stays = !turn && contractProfileFor(el)?.bounds === 'clamp-to-container';
  const isPicture = showsPicture(el);
  let lines: SnapCandidates | null = null;

  return (handle, dx, dy, event) => {
    const keepAspect = isPicture !== event.shiftKey;
    const sizing: Sizing = { within: stays ? container : null, keepAspect };
    // The way along the edges of the box, in pixels of the page.
    const [cos, sin] = [Math.cos(turn) / container.scale, Math.sin(turn) / container.scale];
    let [x, y] = [dx * cos + dy * sin, dy * cos - dx * sin];
    let guides = {};
    if ((event.altKey || event.metaKey) && !turn) {
      lines ??= collectSnapCandidates(el);
      const snapped = snappedWay(drawn, handle, dx, dy, lines, keepAspect);
      [x, y] = [snapped.dx / container.scale, snapped.dy / container.scale];
      guides = snapped.guides;
    }
    const box = resizedBox(start, handle, x, y, sizing);
    writeBox(el, start, turn ? turnedInPlace(start, box, turn) : box, container, shift);
    drawSnapGuides(guides);
  };
}

/** Writes only what differs from the start. */
function writeBox(el: HTMLElement, start: Box, box: Box, container: Container, shift = { x: 0, y: 0 }): void {
  for (const side of ['width', 'height'] as const) {
    if (differs(box[side], start[side]))
      writeStyle(el, side, lengthFor(el, side, writtenSize(el, side, box[side]), container));
  }
  // A box that its transform centres moves with its size.
  const now = shift.x || shift.y ? drawnShift(el) : shift;
  for (const [side, before, after] of [
    ['left', shift.x, now.x],
    ['top', shift.y, now.y],
  ] as const) {
    if (differs(box[side] - after, start[side] - before))
      writeStyle(el, side, lengthFor(el, side, box[side] - after, container));
  }
}

/** A turned box turns around its middle, which has moved: this keeps the other edges where the person sees them. */
function turnedInPlace(start: Box, box: Box, turn: number): Box {
  const dx = box.left + box.width / 2 - start.left - start.width / 2;
  const dy = box.top + box.height / 2 - start.top - start.height / 2;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  return { ...box, left: box.left + dx * cos - dy * sin - dx, top: box.top + dx * sin + dy * cos - dy };
}

/** The way of the pointer, drawn to the nearest lines. A box in fixed proportions can only meet one. */
function snappedWay(
  { left, top, right, bottom, width, height }: DOMRect,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  { verticals, horizontals }: SnapCandidates,
  keepAspect: boolean,
) {
  const edges = edgesOf(handle);
  const isAcross = edges.left || edges.right;
  const isDown = edges.top || edges.bottom;
  const leadsAcross = Math.abs(dx) / width >= Math.abs(dy) / height;
  const locks = keepAspect && isAcross && isDown;
  const meet = (edge: number, lines: SnapCandidates['verticals']) =>
    nearestGroupSnap(
      [edge],
      lines.map(({ value }) => value),
    );
  const x = isAcross && (!locks || leadsAcross) ? meet((edges.left ? left : right) + dx, verticals) : null;
  const y = isDown && (!locks || !leadsAcross) ? meet((edges.top ? top : bottom) + dy, horizontals) : null;
  return {
    dx: locks && !leadsAcross ? 0 : dx + (x?.adjust ?? 0),
    dy: locks && leadsAcross ? 0 : dy + (y?.adjust ?? 0),
    guides: { ...(x && { vertical: x.line }), ...(y && { horizontal: y.line }) },
  };
}

/** Pictures look wrong in other proportions. */
function showsPicture(el: Element): boolean {
  if (el.matches(PICTURE)) return true;
  return !/\S/.test(el.textContent) && el.querySelectorAll(PICTURE).length === 1;
}

const PICTURE = 'img, video, picture, [data-lx-crop]';

function differs(a: number, b: number): boolean {
  return Math.abs(a - b) > 0.005;
}
