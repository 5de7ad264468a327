/**
 * The pointer in an open drawing. It picks, moves and resizes, and draws shapes and lines; none of its presses reaches the
 * page. In the label of the picked shape it is the browser's, which puts the caret there.
 */

import type { CanvasRect } from '#shared/draw/canvas-geometry.ts';
import { LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { __lxHidePencil } from '../../core/hover/edit-pencil.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { aspectOf, pointIn, rectOf } from '../lines/canvas-places.ts';
import { isConnector } from '../lines/connector-box.ts';
import { startConnector } from '../lines/draw-connector.ts';
import { followShapes } from '../lines/following.ts';
import { buildDrawShape, placeBox, writtenPlace } from '../lines/shape-boxes.ts';
import { hoverConnect } from '../lines/sites.ts';
import { resizeCursorOf } from './draw-frame.ts';
import { drawSetCursor } from './edit-chrome.ts';
import { type Corner, drawing, drawnAround, focusedLabel, isInDrawing, traceDrawing } from './open-drawing.ts';
import { belowFrame, drawHover, drawPaintFrame, drawPick } from './picking.ts';
import { drawChanged } from './reporting.ts';
import { closeDrawPanel } from './strip-panels.ts';
import { drawSetTool } from './tool-choice.ts';

export function onDrawPointerDown(event: PointerEvent): void {
  const { canvas, strip, tool } = drawing;
  if (!canvas || strip?.contains(event.target as Node)) return;
  if (strip) closeDrawPanel(strip);
  if (!isInDrawing(event.target)) {
    // The keys are for what was pressed there.
    if (!isOverlayElement(event.target)) drawPick(null);
    return;
  }
  event.stopImmediatePropagation();
  if (drawing.drag) onDrawPointerUp(event, true);
  if (event.button !== 0 || !event.isPrimary) return;
  if (textEditing.editingElement()) textEditing.stopTextEditing();
  pressWrites = tool === 'select' && drawHover(event).writes;
  if (pressWrites) return;
  takeKeyboard();
  if (tool === 'select') pressToPick(event, canvas);
  else if (tool === 'connector') pressToConnect(event, canvas);
  else pressToDraw(event, canvas, tool);
  if (drawing.drag) hearBeyondFrame(event, canvas);
}

export function onDrawPointerMove(event: PointerEvent): void {
  const { canvas, drag, tool } = drawing;
  if (!canvas) return;
  if (drag) {
    event.stopImmediatePropagation();
    follow(event, canvas);
  } else if (isInDrawing(event.target)) {
    event.stopImmediatePropagation();
    __lxHidePencil();
    if (tool === 'connector') hoverConnect(canvas, event.clientX, event.clientY);
    else if (tool === 'select') showCursor(event);
  }
}

/** `late` when the next press tells of a release that the frame didn't hear. */
export function onDrawPointerUp(event: PointerEvent, late = false): void {
  const { canvas, drag, picked, line } = drawing;
  if (!canvas || !drag) return;
  traceDrawing(`up:${event.type}:${drag.kind}${late ? ':late' : ''}`);
  if (!late) event.stopImmediatePropagation();
  drawing.drag = null;
  if (drag.kind === 'connect') {
    drawing.line = null;
    if (line?.end()) {
      getOrAssignElementId(line.box);
      assignIdsToDescendants(line.box);
      drawPick(line.box);
      drawChanged();
    }
    drawSetTool('select');
    return;
  }
  if (drag.kind === 'draw' && picked) {
    const { left, top, width } = writtenPlace(picked) ?? rectOf(picked, canvas);
    if (width < 2) {
      placeBox(picked, { left: Math.min(left, 76), top: Math.min(top, 70), width: 24, height: 26 });
      drawPaintFrame();
    }
    if (drawing.tool !== 'select') drawSetTool('select');
  }
  drawChanged();
}

/** Everything else that the mouse does in the drawing is nobody's business. */
export function onDrawMouseEvent(event: MouseEvent): void {
  if (!isInDrawing(event.target)) return;
  event.stopImmediatePropagation();
  if (!pressWrites && (event.type === 'mousedown' || event.type === 'contextmenu')) event.preventDefault();
}

/** The keys go to the strip as long as no label is written in, and never to the text around the drawing. */
export function takeKeyboard(): void {
  focusedLabel()?.blur();
  writeAt(drawing.strip);
}

/** A box that is drawn or resized is at least so wide and high, in percent. */
const LEAST_SIDE = 3;

/** A drawing is shown about half as high as a slide: this is as strong there as the outlines of its shapes. */
const LINE_WEIGHT = '3';

/** The last press was the browser's: it put the caret into a label. */
let pressWrites = false;

/** A drag goes on outside the drawing and outside the window. */
function hearBeyondFrame({ pointerId }: PointerEvent, canvas: HTMLElement): void {
  try {
    canvas.setPointerCapture(pointerId);
  } catch {
    // The pointer is gone already.
  }
}

function pressToPick(event: PointerEvent, canvas: HTMLElement): void {
  const { shape, corner } = drawHover(event);
  const line = drawnAround(event.target);
  if (!corner && line && isConnector(line)) {
    drawPick(line, true);
    return;
  }
  if (shape !== drawing.picked || !shape) drawPick(shape);
  if (!shape) return;
  const place = writtenPlace(shape) ?? rectOf(shape, canvas);
  drawing.drag = corner
    ? { kind: 'size', corner, place }
    : { kind: 'move', from: pointAt(event, canvas), place };
  drawSetCursor(corner ? resizeCursorOf(corner) : 'move');
}

function pressToConnect({ clientX: x, clientY: y }: PointerEvent, canvas: HTMLElement): void {
  drawPick(null);
  drawing.line = startConnector(canvas, x, y, getOrAssignElementId, belowFrame(), drawing.connKind);
  drawing.line.box.setAttribute(LINE_ATTRS.weight, LINE_WEIGHT);
  drawing.drag = { kind: 'connect' };
}

function pressToDraw(event: PointerEvent, canvas: HTMLElement, shapeId: string): void {
  const from = pointAt(event, canvas);
  const shape = buildDrawShape(canvas, shapeId, { left: from.x, top: from.y, width: 0, height: 0 });
  if (!shape) return;
  canvas.insertBefore(shape, belowFrame());
  shape.querySelector('[data-lx-shape-text]')?.setAttribute('contenteditable', 'true');
  getOrAssignElementId(shape);
  assignIdsToDescendants(shape);
  drawPick(shape);
  drawing.drag = { kind: 'draw', from };
}

function follow(event: PointerEvent, canvas: HTMLElement): void {
  const { drag, picked, line } = drawing;
  if (drag?.kind === 'connect') line?.move(event.clientX, event.clientY, event.shiftKey);
  if (!drag || drag.kind === 'connect' || !picked) return;
  const now = pointAt(event, canvas);
  const aspect = aspectOf(canvas);
  if (drag.kind === 'move') placeBox(picked, moved(drag.place, now.x - drag.from.x, now.y - drag.from.y));
  else if (drag.kind === 'draw') placeBox(picked, spanned(drag.from, now, event.shiftKey ? 1 / aspect : 0));
  else placeBox(picked, resized(drag.place, drag.corner, now, keepsShape(picked, event)));
  followShapes(canvas, [picked]);
  drawPaintFrame();
}

/** Pictures keep their proportions, and other shapes do with Shift. */
function keepsShape(picked: Element, { shiftKey }: PointerEvent): boolean {
  return picked.hasAttribute('data-lx-draw-image') !== shiftKey;
}

/** On the canvas, also when the pointer has left it. */
function moved(place: CanvasRect, dx: number, dy: number): CanvasRect {
  const within = (start: number, length: number) =>
    Math.max(Math.min(0, 100 - length), Math.min(start, Math.max(0, 100 - length)));
  return { ...place, left: within(place.left + dx, place.width), top: within(place.top + dy, place.height) };
}

/** `widthByHeight` in percent of the canvas; 0 leaves the sides free. */
function spanned(
  from: { x: number; y: number },
  to: { x: number; y: number },
  widthByHeight: number,
): CanvasRect {
  let [width, height] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
  if (widthByHeight) {
    height = Math.max(height, width / widthByHeight);
    width = height * widthByHeight;
  }
  return {
    left: to.x < from.x ? from.x - width : from.x,
    top: to.y < from.y ? from.y - height : from.y,
    width,
    height,
  };
}

/** The opposite corner stays. */
function resized(place: CanvasRect, corner: Corner, to: { x: number; y: number }, keeps: boolean): CanvasRect {
  const isWest = corner[1] === 'w';
  const isNorth = corner[0] === 'n';
  const [right, bottom] = [place.left + place.width, place.top + place.height];
  let width = Math.max(LEAST_SIDE, isWest ? right - to.x : to.x - place.left);
  let height = Math.max(LEAST_SIDE, isNorth ? bottom - to.y : to.y - place.top);
  if (keeps && place.width && place.height) {
    const grown = Math.max(width / place.width, height / place.height);
    [width, height] = [place.width * grown, place.height * grown];
  }
  return {
    left: isWest ? right - width : place.left,
    top: isNorth ? bottom - height : place.top,
    width,
    height,
  };
}

function pointAt({ clientX, clientY }: PointerEvent, canvas: HTMLElement): { x: number; y: number } {
  const { x, y } = pointIn(canvas, clientX, clientY);
  return { x: Math.max(0, Math.min(100, x)), y: Math.max(0, Math.min(100, y)) };
}

function showCursor(event: PointerEvent): void {
  const { shape, writes, corner } = drawHover(event);
  const isOnLine = !corner && elementOf(event.target)?.closest('[data-lx-line]');
  if (corner) drawSetCursor(resizeCursorOf(corner));
  else drawSetCursor(writes ? 'text' : shape && !isOnLine ? 'move' : null);
}
