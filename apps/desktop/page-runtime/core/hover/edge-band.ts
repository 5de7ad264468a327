/**
 * Where a box can be grabbed: a band along its edge, outside the words in it. There the pointer turns into the move
 * cursor, also at the rim of a box whose text is being written.
 */
import { __EDITOR_MODE_DETECT__, __IS_TOUCH } from '../frame/frame-state.ts';
import { chromeStyle, elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { playOwns } from '../locks/play-objects.ts';
import { wouldMoveGroup } from '../multi-selection/group-drag.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { isCanvasSurface } from '../selection/element-selection.ts';
import { __lxGestureInFlight, __lxInDragMode } from './gesture-phase.ts';
import { __lxResolveInnermostTarget, isCard } from './hover-target.ts';
import { onGlyphsInside } from './words-at-point.ts';

/** How deep the band reaches inside and outside a box's edge. */
export const EDGE_BAND_IN_PX = 6;
export const EDGE_BAND_OUT_PX = 6;
/** So far from the pointer a unit is still looked for. */
export const HOVER_EDGE_BUFFER = 8;

export const EDGE_MOVE_MARKER = 'data-lxp-edge-move';
export const RIM_MOVE_MARKER = 'data-lxp-rim-move';
const MOVE_CURSOR_STYLE_ID = 'lx-move-cursor';

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Whether a point lies on the band around a box's edge. A tiny box would be all edge and has none. */
export function isPointInEdgeBand(
  box: Box,
  x: number,
  y: number,
  bandIn = EDGE_BAND_IN_PX,
  bandOut = EDGE_BAND_OUT_PX,
  suppressTiny = true,
): boolean {
  const isTiny = box.right - box.left < 4 * bandIn || box.bottom - box.top < 4 * bandIn;
  if (suppressTiny && isTiny) return false;
  return isInside(box, x, y, bandOut) && !isInside(box, x, y, -bandIn);
}

/** The block of the flowing page that a drag at an element would move. */
export function flowDragTargetFor(el: Element): HTMLElement | null {
  const target = __lxResolveInnermostTarget(el) ?? (isCard(el) ? el : null);
  if (!(target instanceof HTMLElement) || !target.parentElement || target.matches('html, body')) return null;
  if (isCanvasSurface(target)) return null;
  return textEditing.caretContextFor(target) || !canvas.isBlockLevelUnit(target) ? null : target;
}

/** The movable unit whose edge is at a point, or near it. */
export function coordinateUnitNearPoint(x: number, y: number): HTMLElement | null {
  const b = HOVER_EDGE_BUFFER;
  const seen = new Set<Element>();
  let nearest: HTMLElement | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const [dx, dy] of PROBES) {
    const at = document.elementFromPoint(x + dx * b, y + dy * b);
    if (!at || isOverlayElement(at)) continue;
    const unit = canvas.coordinateOwnerFor(at) ?? flowDragTargetFor(at);
    if (!unit || seen.has(unit)) continue;
    seen.add(unit);
    const box = unit.getBoundingClientRect();
    if (box.width < 2 || box.height < 2 || !isPointInEdgeBand(box, x, y, b, b, false)) continue;
    const away = Math.hypot(Math.max(box.left - x, 0, x - box.right), Math.max(box.top - y, 0, y - box.bottom));
    if (away < least) {
      least = away;
      nearest = unit;
    }
  }
  return nearest;
}

/** Keeps the move cursor where a press would grab a box. */
export function handleEdgeBandMouseMove(event: MouseEvent): void {
  if (!__EDITOR_MODE_DETECT__ || __IS_TOUCH || playOwns(event)) return;
  const target = elementOf(event.target);
  const { clientX: x, clientY: y } = event;
  if (isOverlayElement(target)) {
    clearEditEdgeBand();
    clearEdgeHoverCursor();
    return;
  }
  const typing = textEditing.editingElement();
  if (typing?.isConnected && markRim(typing, target, x, y)) return;
  if (!typing?.isConnected) clearEditEdgeBand();
  if (__lxGestureInFlight() || __lxInDragMode()) {
    clearEdgeHoverCursor();
    return;
  }
  // All of a selected group can be grabbed, not only its edge.
  const unit = wouldMoveGroup(x, y) ? target : coordinateUnitNearPoint(x, y);
  if (unit?.isConnected && target) setEdgeHoverCursor(target, unit);
  else clearEdgeHoverCursor();
}

/** Marks an element for the move cursor. A slide or drawing surface is never moved. */
export function setEdgeHoverCursor(el: Element, unit: Element = el): void {
  if (isCanvasSurface(unit) || (isCanvasSurface(el) && !el.contains(unit))) {
    clearEdgeHoverCursor();
    return;
  }
  if (el === edgeHoverCursorEl && el.hasAttribute(EDGE_MOVE_MARKER)) return;
  clearEdgeHoverCursor();
  ensureMoveCursorCss();
  edgeHoverCursorEl = el;
  el.setAttribute(EDGE_MOVE_MARKER, '');
}

export function clearEdgeHoverCursor(): void {
  edgeHoverCursorEl?.removeAttribute(EDGE_MOVE_MARKER);
  edgeHoverCursorEl = null;
}

export function clearEditEdgeBand(): void {
  editEdgeBandActive?.removeAttribute(RIM_MOVE_MARKER);
  editEdgeBandActive = null;
}

export function ensureMoveCursorCss(): void {
  chromeStyle(
    MOVE_CURSOR_STYLE_ID,
    'move-cursor',
    `[${EDGE_MOVE_MARKER}], [${RIM_MOVE_MARKER}] { cursor: move !important; }`,
  );
}

const PROBES = [
  [0, 0],
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
] as const;

let edgeHoverCursorEl: Element | null = null;
let editEdgeBandActive: Element | null = null;

/**
 * While text is written: marks the rim of its box. Answers true when the pointer belongs to the writing, so that
 * nothing else is marked.
 */
function markRim(typing: HTMLElement, target: Element | null, x: number, y: number): boolean {
  if (textEditing.isCaretTextHost(typing)) {
    clearEditEdgeBand();
    clearEdgeHoverCursor();
    return true;
  }
  const rim = textEditing.editingRimUnit() ?? typing;
  const box = rim.getBoundingClientRect();
  const inBox = isInside(box, x, y, 0);
  const onEdge =
    isPointInEdgeBand(box, x, y, EDGE_BAND_IN_PX, EDGE_BAND_OUT_PX, false) &&
    !onGlyphsInside(rim, x, y) &&
    (inBox || coordinateUnitNearPoint(x, y) === rim);
  if (!inBox && !onEdge) {
    clearEditEdgeBand();
    return false;
  }
  clearEdgeHoverCursor();
  const marked = target instanceof HTMLElement ? target : rim;
  if (!onEdge) clearEditEdgeBand();
  else if (editEdgeBandActive !== marked) {
    clearEditEdgeBand();
    ensureMoveCursorCss();
    editEdgeBandActive = marked;
    marked.setAttribute(RIM_MOVE_MARKER, '');
  }
  return true;
}

/** `grow` widens the box on every side; its border counts as inside. */
function isInside(box: Box, x: number, y: number, grow: number): boolean {
  return x >= box.left - grow && x <= box.right + grow && y >= box.top - grow && y <= box.bottom + grow;
}
