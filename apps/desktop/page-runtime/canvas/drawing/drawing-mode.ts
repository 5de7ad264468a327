/** Opens a drawing: from then on its shapes are picked, drawn, written in and connected, until the person is done. */

import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { __lxHidePencil } from '../../core/hover/edit-pencil.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { clearMultiSelection } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { __hideDiscoverHint } from '../../core/teaching/discover-hint.ts';
import { labelOf } from '../lines/shape-boxes.ts';
import { drawArmEditChrome } from './edit-chrome.ts';
import { DRAW_CANVAS, drawing, drawnAround, traceDrawing } from './open-drawing.ts';
import { drawPick } from './picking.ts';
import { takeKeyboard } from './pointer.ts';
import { beginSteps, followDrawing, leaveDrawEdit } from './reporting.ts';
import { placeDrawStrip } from './strip.ts';
import { drawSetTool } from './tool-choice.ts';
import { drawStrip } from './tools.ts';

/**
 * Leaves the page's other modes first, then fills the shared `drawing` state, and only then builds
 * the chrome and tells the host. It can return without opening anything, so a caller can't count
 * on the drawing being open afterwards.
 */
export function enterDrawEdit(canvas: HTMLElement): void {
  traceDrawing(`enter:${drawing.canvas === canvas ? 'same' : 'new'}`);
  // A drawing that is open already is left as it is: going on would leave and reopen it, and drop
  // what is picked.
  if (drawing.canvas === canvas || blockedByReadOnly() || isElementLockedByAI(canvas)) return;
  // Has to run while `drawing.canvas` still names the previous drawing, before the new one is
  // written there.
  leaveDrawEdit();
  if (textEditing.editingElement()) textEditing.stopTextEditing();
  try {
    deselectElement();
    if (multiSelectedElements.length) clearMultiSelection();
    __lxHidePencil();
    __hideDiscoverHint();
  } catch {
    // What is still shown over the page goes with the next press.
  }
  beginSteps(canvas);
  // Changes the shared object in place, so every module that imports `drawing` sees the new
  // canvas.
  Object.assign(drawing, { canvas, openedAt: Date.now() });
  drawArmEditChrome(canvas);
  const strip = drawStrip();
  document.body.append(strip);
  drawPick(null);
  drawSetTool('select');
  placeDrawStrip(strip, canvas.getBoundingClientRect());
  takeKeyboard();
  followDrawing();
  aiPartner.scheduleAiTarget();
  postToHost('doc:draw-mode', { editing: true });
}

/**
 * In the drawing that is open, a double click picks a shape and starts writing in its label. In
 * any other it opens the drawing and picks the shape under the pointer.
 */
export function onDrawDoubleClick(event: MouseEvent): void {
  const target = elementOf(event.target);
  const canvas = __EDITOR_MODE_DETECT__ && target ? drawingMeantBy(target) : null;
  if (!canvas || !target) return;
  if (canvas === drawing.canvas) {
    const shape = drawnAround(target);
    const label = shape && labelOf(shape);
    // A shape without a label leaves the event untouched.
    if (!label) return;
    drawPick(shape);
    writeIn(label);
    return;
  }
  event.preventDefault();
  // Keeps listeners that come later from acting on the same double click as well.
  event.stopImmediatePropagation();
  enterDrawEdit(canvas);
  // A double click makes the browser select a word; that selection is dropped.
  getSelection()?.removeAllRanges();
  const shape = drawnAround(target);
  if (shape) drawPick(shape, true);
}

/** The drawing around a press, or the selected one when the press was on the frame around it. */
function drawingMeantBy(target: Element): HTMLElement | null {
  // A drawing around the press wins over the selected one. A press on chrome may also mean a
  // drawing inside the selected element, while one elsewhere on the page counts only if the
  // selected element is itself a drawing.
  const around = target.closest<HTMLElement>(DRAW_CANVAS);
  if (around) return around;
  return isOverlayElement(target) ? selectedDrawing() : ownDrawing();
}

/** What is selected, or the first drawing in it. */
export function selectedDrawing(): HTMLElement | null {
  // `querySelector` looks only at descendants, so the selected element itself is tested first.
  return ownDrawing() ?? selectedElement?.querySelector<HTMLElement>(DRAW_CANVAS) ?? null;
}

function ownDrawing(): HTMLElement | null {
  // The `instanceof` test also covers the case that nothing is selected.
  return selectedElement instanceof HTMLElement && selectedElement.matches(DRAW_CANVAS)
    ? selectedElement
    : null;
}

/** Puts the caret behind the words of a label. */
export function writeIn(label: HTMLElement): void {
  writeAt(label);
  const selection = getSelection();
  // Selecting the whole content and collapsing to its end works for any number of nodes in the
  // label; in an empty one the caret stands at its start.
  selection?.selectAllChildren(label);
  selection?.collapseToEnd();
}
