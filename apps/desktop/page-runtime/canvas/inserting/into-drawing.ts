/** While a drawing is open, new shapes, words and lines are drawn in it. */

import type { ConnKind } from '#shared/draw/connector.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { drawing } from '../drawing/open-drawing.ts';
import { belowFrame, drawPick } from '../drawing/picking.ts';
import { drawChanged } from '../drawing/reporting.ts';
import { drawSetTool } from '../drawing/tool-choice.ts';
import { runDrawTool } from '../drawing/tools.ts';
import { shapesOf } from '../lines/canvas-places.ts';
import { buildDrawShape, labelOf, setDrawShapeFormat } from '../lines/shape-boxes.ts';

/** Answers whether a drawing is open. Words alone are a shape that isn't seen. */
export function drawNewShape(id: string, isText = false): boolean {
  const { canvas } = drawing;
  if (!canvas?.isConnected) return false;
  const step = (shapesOf(canvas).length % 5) * 4;
  const box = buildDrawShape(canvas, id, { left: 30 + step, top: 28 + step, width: 24, height: 26 });
  if (!box) return true;
  if (isText) for (const part of ['fill', 'line'] as const) setDrawShapeFormat(box, part, 'none');
  canvas.insertBefore(box, belowFrame());
  getOrAssignElementId(box);
  assignIdsToDescendants(box);
  const label = labelOf(box)!;
  label.setAttribute('contenteditable', 'true');
  drawSetTool('select');
  drawPick(box);
  drawChanged();
  if (isText) writeAt(label);
  return true;
}

/** The next press in the open drawing begins the line. */
export function drawNewLine(kind: ConnKind): boolean {
  if (!drawing.canvas?.isConnected) return false;
  drawPick(null);
  runDrawTool(`set:conn:${kind}`);
  return true;
}
