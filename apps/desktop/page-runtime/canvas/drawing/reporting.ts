/** Tells the shell what has changed in the open drawing, keeps the drawing open while the page around it changes, closes it. */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { DRAW_EDIT_ATTR } from '#shared/page/editor-marks.ts';
import { noteChangedElement } from '../../core/collaboration/own-changes.ts';
import { sendUntold } from '../../core/frame/content-report.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { innerPieces, joinPieces } from '../../core/operations/inner-markup.ts';
import { putInner } from '../../core/operations/put-inner.ts';
import { leaveKeyboardToText } from '../../core/tool-kit/tool-dialog.ts';
import { leaveAndRemove } from '../../core/tool-kit/tool-elements.ts';
import { goBackToLine, isOpeningCaret } from '../../documents/object-chips/choose-objects.ts';
import { DrawingSteps } from './drawing-steps.ts';
import { drawArmEditChrome, drawEditChromeOff } from './edit-chrome.ts';
import { DRAW_CANVAS, drawing, traceDrawing } from './open-drawing.ts';
import { belowFrame, drawPick } from './picking.ts';
import { placeDrawStrip, setDrawStripTool } from './strip.ts';
import { dropSuggestion } from './suggestions.ts';

/** Reports the drawing after an edit. It makes no step of the page's history. */
export function drawChanged(): void {
  const { canvas } = drawing;
  clearTimeout(writing);
  writing = 0;
  if (!canvas) return;
  steps?.note(contentOf(canvas));
  report(canvas);
}

/** For letters: the shell hears of them at once, and what is written in one go is one step. */
export function drawChangedSoon(): void {
  telling ||= window.setTimeout(() => drawing.canvas && report(drawing.canvas), TELLS_MS);
  clearTimeout(writing);
  writing = window.setTimeout(drawChanged, PAUSE_MS);
}

/** Words of a label that the shell has not heard of go to it now. */
export function flushLabel(): void {
  if (writing) drawChanged();
}

/** From here on the changes of this drawing can be taken back. */
export function beginSteps(canvas: HTMLElement): void {
  told = contentOf(canvas);
  steps = new DrawingSteps(told);
}

/**
 * Where nothing is left to take back in the drawing, what has been done in the page since it was opened is next. One that has just been
 * put in goes again, unless something is drawn there.
 */
export function takeDrawStep(dir: 'undo' | 'redo'): void {
  flushLabel();
  const { canvas } = drawing;
  const content = canvas && steps?.go(dir);
  if (canvas && content === null && dir === 'undo' && isPageNext(canvas)) {
    const step = undoManager.undoStack.at(-1)!;
    const drawn = steps!.last;
    takenAway = step === drawing.madeBy && drawn ? { step, id: getOrAssignElementId(canvas), drawn } : null;
    leaveDrawEdit();
    performUndo();
    return;
  }
  if (!canvas || typeof content !== 'string') return;
  const picked = drawing.picked && elementIdOf(drawing.picked);
  const byHand = drawing.isPickedByHand;
  belowFrame()?.remove();
  putInner(canvas, content);
  steps?.respell(contentOf(canvas));
  drawArmEditChrome(canvas);
  pickAgain(canvas, picked, byHand);
  report(canvas);
}

/** To be told after each undo and redo: a drawing that was taken back to its beginning, and then away, comes back with all of its shapes. */
export function bringBackDrawn(): void {
  if (!takenAway || undoManager.undoStack.at(-1) !== takenAway.step) return;
  const { id, drawn } = takenAway;
  takenAway = null;
  const canvas = elementsHolding(document, id)[0];
  if (!(canvas instanceof HTMLElement) || contentOf(canvas)) return;
  putInner(canvas, drawn);
  report(canvas);
}

/** For "undo" in the shell's bar, after which the keyboard is still the drawing's. */
export function takeInnerStep(dir: 'undo' | 'redo'): boolean {
  const { canvas, strip } = drawing;
  const focused = document.activeElement;
  if (!canvas || !(strip?.contains(focused) || canvas.contains(focused))) return false;
  takeDrawStep(dir);
  return true;
}

/** Looks for the drawing where the page was replaced around it. When it is gone, nothing is open any more. */
export function reacquireDrawCanvas(): void {
  const { canvas } = drawing;
  if (!canvas || canvas.isConnected) return;
  traceDrawing('reacquire');
  const id = elementIdOf(canvas);
  const live =
    (id && elementsHolding(document, id).find((el) => el.matches(DRAW_CANVAS))) ||
    document.querySelector(`${DRAW_CANVAS}[${DRAW_EDIT_ATTR}]`) ||
    document.querySelector(DRAW_CANVAS);
  if (!(live instanceof HTMLElement)) {
    leaveDrawEdit();
    return;
  }
  goOnWith(live);
  if (drawing.strip) placeDrawStrip(drawing.strip, live.getBoundingClientRect());
}

/** Goes on with another element that is the same drawing. */
export function adoptDrawCanvas(next: HTMLElement): void {
  const { canvas } = drawing;
  if (!canvas || next === canvas) return;
  const [id, nextId] = [elementIdOf(canvas), elementIdOf(next)];
  if (id && nextId && id !== nextId) return;
  traceDrawing('adopt');
  goOnWith(next);
}

/** A newer version of the page was put in, or an undo went through it. */
export function keepDrawingOpen(): void {
  const { canvas } = drawing;
  if (!canvas?.isConnected) {
    reacquireDrawCanvas();
    return;
  }
  flushLabel();
  // What others have drawn is not ours to take back.
  if (!steps?.isAt(contentOf(canvas))) beginSteps(canvas);
  else if (canvas.hasAttribute('draggable')) return;
  drawArmEditChrome(canvas);
  if (drawing.picked && !drawing.picked.isConnected) pickAgain(canvas, elementIdOf(drawing.picked), false);
  else drawPick(drawing.picked, drawing.isPickedByHand);
}

export function leaveDrawEdit(): void {
  flushLabel();
  dropSuggestion();
  const { canvas, strip } = drawing;
  const focused = document.activeElement;
  const hadKeyboard = focused === document.body || strip?.contains(focused) || canvas?.contains(focused);
  Object.assign(drawing, {
    canvas: null,
    strip: null,
    madeBy: null,
    drag: null,
    line: null,
    picked: null,
    isPickedByHand: false,
  });
  steps = null;
  following?.abort();
  following = null;
  if (canvas) {
    traceDrawing('leave');
    if (canvas.contains(focused)) (focused as HTMLElement).blur();
    drawEditChromeOff(canvas);
    const selection = getSelection();
    if (canvas.contains(selection?.anchorNode ?? null)) selection?.removeAllRanges();
    postToHost('doc:draw-mode', { editing: false });
    aiPartner.scheduleAiTarget();
  }
  if (!strip) return;
  leaveAndRemove(strip);
  if (!hadKeyboard) return;
  leaveKeyboardToText(strip);
  if (canvas) leaveOpeningCaret(canvas);
}

/** Whoever has written nowhere yet goes on beside the drawing. */
function leaveOpeningCaret(canvas: Element): void {
  const [object, host] = [canvas.closest('[data-lx-object]'), textEditing.editingElement()];
  const { anchorNode, anchorOffset } = getSelection()!;
  if (host && object?.parentElement === host && anchorNode && isOpeningCaret(anchorNode, anchorOffset))
    goBackToLine(object, host);
}

/** The strip stays beside the drawing until that is closed. */
export function followDrawing(): void {
  following?.abort();
  following = new AbortController();
  const { signal } = following;
  const follow = () => {
    const { strip, canvas } = drawing;
    if (strip && canvas) placeDrawStrip(strip, canvas.getBoundingClientRect());
  };
  addEventListener('scroll', follow, { capture: true, passive: true, signal });
  const measure = () => {
    if (drawing.strip) setDrawStripTool(drawing.strip, drawing.tool);
    follow();
  };
  addEventListener('resize', measure, { signal });
}

const TELLS_MS = 150;
const PAUSE_MS = 1000;
/** The shell may answer a report with new content. */
const LOOK_AGAIN_MS = 400;

let steps: DrawingSteps | null = null;
let takenAway: { step: UndoEntry; id: string; drawn: string } | null = null;
let following: AbortController | null = null;
let writing = 0;
let telling = 0;
/** What the shell knows of the drawing. */
let told = '';

function isPageNext(canvas: Element): boolean {
  const newest = undoManager.undoStack.at(-1);
  if (!newest) return false;
  return newest === drawing.madeBy ? !contentOf(canvas) : newest.timestamp > drawing.openedAt;
}

/** With an id for all that was drawn anew. */
function contentOf(canvas: Element): string {
  assignIdsToDescendants(canvas);
  return joinPieces(innerPieces(canvas));
}

function report(canvas: HTMLElement): void {
  clearTimeout(telling);
  telling = 0;
  const content = contentOf(canvas);
  if (content === told) return;
  told = content;
  const host = canvas.closest('figure') ?? canvas.parentElement ?? canvas;
  for (const el of [host, canvas]) getOrAssignElementId(el);
  noteChangedElement(canvas);
  sendUntold(buildCssSelector(host));
  requestAnimationFrame(reacquireDrawCanvas);
  setTimeout(reacquireDrawCanvas, LOOK_AGAIN_MS);
}

function goOnWith(canvas: HTMLElement): void {
  const picked = drawing.picked && elementIdOf(drawing.picked);
  const byHand = drawing.isPickedByHand;
  Object.assign(drawing, { canvas, picked: null, drag: null, line: null });
  drawArmEditChrome(canvas);
  beginSteps(canvas);
  pickAgain(canvas, picked, byHand);
}

function pickAgain(canvas: HTMLElement, id: string | null, byHand: boolean): void {
  const now = id ? [...canvas.children].find((el) => elementIdOf(el) === id) : undefined;
  drawPick((now as HTMLElement | undefined) ?? null, byHand);
}
