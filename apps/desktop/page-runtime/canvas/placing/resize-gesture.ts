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
import { edgesOf, type ResizeHandle, resizedBox } from './resize-box.ts';
import { rotatedBoxGeometry } from './rotation.ts';
import { collectSnapCandidates } from './snap-candidates.ts';

export function startResize(el: HTMLElement, handle: ResizeHandle, press: MouseEvent, cursor: string): void {
  if (refusesGesture(el)) return;
  const resize = gridResize(el) ?? freeResize(el);
  if (!resize) return;
  const box = beginReshaping(el);
  followHandle(cursor, {
    move(event) {
      box.reset();
      resize(handle, event.clientX - press.clientX, event.clientY - press.clientY, event);
      box.changed();
    },
    end(cancelled) {
      teardownSnapGuides();
      box.end('Resize', cancelled);
    },
  });
}

/** A freely placed box as it was at the press. */
export interface PressedBox {
  /** Where its border is drawn, in pixels of the page. */
  box: Box;
  /** How far that is from its coordinates. */
  shift: { x: number; y: number };
  /** In radians. */
  turn: number;
  container: Container;
}

/** Sizes a freely placed box by the way of a handle along its own edges. It records nothing. */
export function applyAbsoluteResize(
  el: HTMLElement,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  { box: start, shift, turn, container }: PressedBox,
  clamps: boolean,
  keepAspect = false,
): void {
  const sized = resizedBox(start, handle, dx, dy, { within: clamps ? container : null, keepAspect });
  const box = turn ? turnedInPlace(start, sized, turn) : sized;
  const write = (side: keyof Box, px: number) => writeStyle(el, side, lengthFor(el, side, px, container));
  for (const side of ['width', 'height'] as const) {
    if (differs(box[side], start[side])) write(side, writtenSize(el, side, box[side]));
  }
  // A box that its transform centres moves with its size.
  const now = shift.x || shift.y ? drawnShift(el) : shift;
  if (differs(box.left - now.x, start.left - shift.x)) write('left', box.left - now.x);
  if (differs(box.top - now.y, start.top - shift.y)) write('top', box.top - now.y);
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
  const drawn = el.getBoundingClientRect();
  const turn = (rotatedBoxGeometry(el, drawn).deg * Math.PI) / 180;
  const start = { box: { left: left + shift.x, top: top + shift.y, ...size }, shift, turn, container };
  const stays = !turn && contractProfileFor(el)?.bounds === 'clamp-to-container';
  const isPicture = showsPicture(el);
  let lines: SnapLines | null = null;

  return (handle, dx, dy, event) => {
    const keepAspect = isPicture !== event.shiftKey;
    let way = { dx, dy, guides: {} };
    if ((event.altKey || event.metaKey) && !turn) {
      lines ??= snapLinesFor(el);
      way = snappedWay(drawn, handle, dx, dy, lines, keepAspect);
    }
    const [cos, sin] = [Math.cos(turn) / container.scale, Math.sin(turn) / container.scale];
    const [x, y] = [way.dx * cos + way.dy * sin, way.dy * cos - way.dx * sin];
    applyAbsoluteResize(el, handle, x, y, start, stays, keepAspect);
    drawSnapGuides(way.guides);
  };
}

/** A turned box turns around its middle, which has moved: this keeps the other edges where the person sees them. */
function turnedInPlace(start: Box, box: Box, turn: number): Box {
  const dx = box.left + box.width / 2 - start.left - start.width / 2;
  const dy = box.top + box.height / 2 - start.top - start.height / 2;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  return { ...box, left: box.left + dx * cos - dy * sin - dx, top: box.top + dx * sin + dy * cos - dy };
}

interface SnapLines {
  xs: number[];
  ys: number[];
}

function snapLinesFor(el: Element): SnapLines {
  const { verticals, horizontals } = collectSnapCandidates(el);
  return { xs: verticals.map(({ value }) => value), ys: horizontals.map(({ value }) => value) };
}

/** The way of the pointer, drawn to the nearest lines. A box in fixed proportions can only meet one. */
function snappedWay(
  { left, top, right, bottom, width, height }: DOMRect,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  { xs, ys }: SnapLines,
  keepAspect: boolean,
) {
  const edges = edgesOf(handle);
  const isAcross = edges.left || edges.right;
  const isDown = edges.top || edges.bottom;
  const leadsAcross = Math.abs(dx) / width >= Math.abs(dy) / height;
  const locks = keepAspect && isAcross && isDown;
  const x =
    isAcross && (!locks || leadsAcross) ? nearestGroupSnap([(edges.left ? left : right) + dx], xs) : null;
  const y = isDown && (!locks || !leadsAcross) ? nearestGroupSnap([(edges.top ? top : bottom) + dy], ys) : null;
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
