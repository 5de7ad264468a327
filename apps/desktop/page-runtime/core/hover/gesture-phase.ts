/**
 * What the person's hand is doing on the page: one phase for the whole frame, so that hover chrome never fights a drag
 * or the typing. Drags of every kind switch drag mode on when they start to move and off when they end.
 */
import { docShellOn } from '../frame/frame-state.ts';
import { postToHost } from '../frame/host-link.ts';
import { holdPointer } from '../input/held-pointer.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectedElement } from '../selection/selected-element.ts';

export type GesturePhase = 'idle' | 'hover' | 'selected' | 'editing' | 'dragging';

/** Pixels that a press must travel on one axis before it moves a box. */
export const GROUP_DRAG_THRESHOLD = 4;
/** For this long after a drag, a gesture still counts as under way. */
export const DRAG_HOVER_GRACE_MS = 320;

export let __gesturePhase: GesturePhase = 'idle';
export let __gestureEl: Element | null = null;

export function gesturePhase(): GesturePhase {
  return __gesturePhase;
}

/** A drag keeps its phase until it ends, and typing gives way only to a drag, an object of the document, or nothing. */
export function setGesturePhase(phase: GesturePhase, el: Element | null, force = false): void {
  if (!force && __gesturePhase === 'dragging' && phase !== 'dragging') return;
  if (!force && __gesturePhase === 'editing' && (phase === 'selected' || phase === 'hover')) {
    if (!isDocumentObject(el)) return;
  }
  const subject = phase === 'idle' ? null : el;
  if (phase === __gesturePhase && subject === __gestureEl) return;
  __gesturePhase = phase;
  __gestureEl = subject;
  publish();
}

export function __lxInDragMode(): boolean {
  return __lxDragMode;
}

export function __lxSetDragMode(on: boolean): void {
  if (on === __lxDragMode) return;
  __lxDragMode = on;
  if (on) {
    holdPointer();
    setGesturePhase('dragging', selectedElement, true);
    for (const hide of hiddenByDrags) hide();
    postToHost('close-context-menu');
  } else {
    settleGesturePhase(true);
    __lxNoteDragEnded();
  }
}

export function __lxNoteDragEnded(): void {
  __lxDragEndedAt = performance.now();
}

/** Back to what holds without a gesture: the selection, or nothing. */
export function settleGesturePhase(force = false): void {
  setGesturePhase(selectedElement ? 'selected' : 'idle', selectedElement, force);
}

/** A drag is moving something, or has only just ended. */
export function __lxGestureInFlight(): boolean {
  return (
    __lxDragMode ||
    canvas.flowDragRuns() ||
    runningDrags.some(({ runs }) => runs()) ||
    performance.now() - __lxDragEndedAt < DRAG_HOVER_GRACE_MS
  );
}

/** Chrome that must not stand in the way of a drag tells here how it hides. */
export function hideDuringDrags(hide: () => void): void {
  hiddenByDrags.add(hide);
}

/** Each kind of drag tells here whether one of its own is moving, and how that ends as if it had not been. */
export function countAsDrag(runs: () => boolean, cancel: () => void): void {
  if (!runningDrags.some((known) => known.runs === runs)) runningDrags.push({ runs, cancel });
}

/** Takes back what the person's hand is doing now. Answers whether it was moving something. */
export function cancelDrags(): boolean {
  const running = runningDrags.filter(({ runs }) => runs());
  for (const { cancel } of running) cancel();
  return running.length > 0;
}

let __lxDragMode = false;
let __lxDragEndedAt = Number.NEGATIVE_INFINITY;
const hiddenByDrags = new Set<() => void>();
const runningDrags: { runs: () => boolean; cancel: () => void }[] = [];

function isDocumentObject(el: Element | null): boolean {
  return (
    docShellOn && el !== null && textEditing.caretContextFor(el) !== null && canvas.caretObjectFor(el) !== null
  );
}

function publish(): void {
  try {
    Object.assign(window, { __lxGesture: { phase: __gesturePhase, id: __gestureEl?.id || null } });
  } catch {
    // The page has sealed its window.
  }
}
