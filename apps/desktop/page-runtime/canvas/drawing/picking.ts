/** Picks a shape, a picture or a line of the open drawing, and tells what a press at a place would do. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { connectorColour, connKindOf, isConnector } from '../lines/connector-box.ts';
import { drawShapeFormat, drawShapeNear } from '../lines/shape-boxes.ts';
import { buildDrawFrame, CORNERS, DRAW_FRAME_ID } from './draw-frame.ts';
import { type Corner, drawing, labelAround } from './open-drawing.ts';
import { placeDrawStrip, setDrawConnKind, setDrawFormat } from './strip.ts';
import { scheduleSuggestion } from './suggestions.ts';

/** Reach of the corners of what is picked, in pixels. */
export const DRAW_CORNER_PX = 8;

export function drawPick(el: HTMLElement | null, byHand = false): void {
  const isLine = el !== null && isConnector(el);
  drawing.picked = el;
  drawing.isPickedByHand = byHand && isLine;
  drawPaintFrame();
  scheduleSuggestion(el);
  const { strip, canvas } = drawing;
  if (!strip || !canvas) return;
  setDrawConnKind(strip, isLine ? connKindOf(el) : drawing.connKind);
  setDrawFormat(strip, el && (isLine ? { line: connectorColour(el) } : drawShapeFormat(el)));
  placeDrawStrip(strip, canvas.getBoundingClientRect());
}

/** Puts the frame where the picked element stands now. A line glows instead. */
export function drawPaintFrame(): void {
  const { canvas, picked } = drawing;
  if (!canvas) return;
  const frame = frameOf(canvas);
  if (!picked?.isConnected) {
    frame?.remove();
    drawGlowConnector(null);
    return;
  }
  const around = frame ?? canvas.appendChild(buildDrawFrame(DRAW_FRAME_ID));
  for (const side of ['left', 'top', 'width', 'height'] as const) around.style[side] = picked.style[side];
  const isLine = isConnector(picked);
  around.style.display = isLine ? 'none' : 'block';
  drawGlowConnector(isLine ? picked : null);
}

/** The wide paths that take the pointer for the lines: the picked line's is seen. */
export function drawGlowConnector(picked: Element | null): void {
  for (const path of drawing.canvas?.querySelectorAll(`[${OVERLAY_ATTR}="connector-hit"]`) ?? []) {
    const glows = picked?.contains(path) === true;
    path.setAttribute('stroke', glows ? 'rgba(26,115,232,.32)' : 'transparent');
    path.setAttribute('stroke-width', glows ? '7' : '14');
  }
}

/** What is drawn from now on stands below the frame. */
export function belowFrame(): Element | null {
  return drawing.canvas && frameOf(drawing.canvas);
}

export interface DrawHover {
  shape: HTMLElement | null;
  /** A press would put the caret into the label. */
  writes: boolean;
  corner?: Corner;
}

export function drawHover({ clientX: x, clientY: y, target }: MouseEvent): DrawHover {
  const { canvas, picked } = drawing;
  if (!canvas) return { shape: null, writes: false };
  if (picked?.isConnected && !isConnector(picked)) {
    const { left, top, right, bottom } = picked.getBoundingClientRect();
    const corner = CORNERS.find((name) => {
      const [cornerX, cornerY] = [name[1] === 'w' ? left : right, name[0] === 'n' ? top : bottom];
      return Math.abs(x - cornerX) <= DRAW_CORNER_PX && Math.abs(y - cornerY) <= DRAW_CORNER_PX;
    });
    if (corner) return { shape: picked, writes: false, corner };
  }
  const near = drawShapeNear(canvas, x, y);
  if (!near) return { shape: null, writes: false };
  return {
    shape: near.shape,
    writes: near.shape === picked && !near.edge && labelAround(target) !== null,
  };
}

function frameOf(canvas: Element): HTMLElement | null {
  return canvas.querySelector<HTMLElement>(`:scope > [id="${DRAW_FRAME_ID}"]`);
}
