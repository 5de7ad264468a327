/** The one drawing of the frame that is open, with what is picked and what is going on in it. */
import type { CanvasRect } from '#shared/draw/canvas-geometry.ts';
import type { ConnKind } from '#shared/draw/connector.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { CanvasPoint } from '#shared/page/format/drawing-values.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import type { DrawnConnector } from '../lines/draw-connector.ts';

export type Corner = 'nw' | 'ne' | 'se' | 'sw';

/** What the pointer does between its press and its release. */
export type DrawDrag =
  | { kind: 'draw'; from: CanvasPoint }
  | { kind: 'connect' }
  | { kind: 'move'; from: CanvasPoint; place: CanvasRect }
  | { kind: 'size'; corner: Corner; place: CanvasRect };

/** A shape that could come next. */
export interface NextShape {
  for: HTMLElement;
  /** Where it would stand. */
  at: CanvasRect;
  s: { shape: string; label: string };
}

export const drawing = {
  canvas: null as HTMLElement | null,
  strip: null as HTMLElement | null,
  /** The page's step that has put it in, where it was opened with that. */
  madeBy: null as UndoEntry | null,
  openedAt: 0,
  /** A shape, a picture or a line of the canvas. */
  picked: null as HTMLElement | null,
  /** The person has picked the line, not only drawn it. */
  isPickedByHand: false,
  drag: null as DrawDrag | null,
  line: null as DrawnConnector | null,
  tool: 'select',
  connKind: 'arrow' as ConnKind,
  suggestion: null as NextShape | null,
  /** When the shell was asked for a picture; 0 when it wasn't. */
  pictureAskedAt: 0,
  lastLabel: null as HTMLElement | null,
};

export const DRAW_CANVAS = '[data-lx-draw]';
export const SHAPE_LABEL = '[data-lx-shape-text]';

export function drawCanvas(): HTMLElement | null {
  return drawing.canvas;
}

/** For whoever looks for the reason why a drawing closed. */
export function traceDrawing(point: string): void {
  frameLog.debug('[draw]', point);
}

export function isInDrawing(target: EventTarget | null): target is Element {
  return target instanceof Element && drawing.canvas?.contains(target) === true;
}

/** The label of the open drawing that an element stands in. */
export function labelAround(target: EventTarget | null): HTMLElement | null {
  return isInDrawing(target) ? target.closest<HTMLElement>(SHAPE_LABEL) : null;
}

/** The label that is being written. */
export function focusedLabel(): HTMLElement | null {
  return labelAround(document.activeElement);
}

/** The child of the canvas that an element belongs to, when it is a shape, a picture or a line. */
export function drawnAround(target: EventTarget | null): HTMLElement | null {
  const drawn = isInDrawing(target) ? target.closest<HTMLElement>('[data-lx-shape], [data-lx-line]') : null;
  return drawn?.parentElement === drawing.canvas ? drawn : null;
}
