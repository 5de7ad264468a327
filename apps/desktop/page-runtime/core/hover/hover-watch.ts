/** Feeds the hover chrome: what the pointer is on, at most once per frame, and what moved under it by a scroll. */
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, waitsForTouchEditing } from '../frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { __pinHoverFor } from '../hygiene/hover-rules.ts';
import { playOwns } from '../locks/play-objects.ts';
import { positionMultiHighlights } from '../multi-selection/multi-highlights.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { commitForkOpen } from '../tool-kit/link-chips.ts';
import { clearEdgeHoverCursor, handleEdgeBandMouseMove } from './edge-band.ts';
import {
  __lxCancelHoverSwitch,
  __lxHidePencil,
  __lxPencilFor,
  __lxReanchorAfterScroll,
  __lxShowPencilFor,
  notePointerPlace,
  pencilShows,
  switchHoverSoon,
} from './edit-pencil.ts';
import { __lxGestureInFlight, hideDuringDrags } from './gesture-phase.ts';
import { hoverTargetFor } from './hover-target.ts';
import { __lxReanchorTableGrip, __lxSyncTableGrip } from './table-grip.ts';

export function installHoverChrome(): void {
  document.addEventListener('mousemove', noteMove, { capture: true, passive: true });
  document.documentElement.addEventListener('mouseleave', leavePage);
  document.addEventListener('scroll', noteScroll, { capture: true, passive: true });
  addEventListener('resize', noteScroll, { passive: true });
  // Something was put in above, or taken out.
  new ResizeObserver(noteScroll).observe(document.documentElement);
  hideDuringDrags(__lxHidePencil);
  hideDuringDrags(clearEdgeHoverCursor);
}

let lastMove: MouseEvent | null = null;
let moveFrame = 0;
let __lxScrollRaf = 0;
/** What was under the pointer at the last look. Nothing changes while the pointer stays on it. */
let lastTarget: Element | null = null;

function noteMove(event: MouseEvent): void {
  lastMove = event;
  if (!moveFrame) moveFrame = requestAnimationFrame(lookUnderPointer);
}

function lookUnderPointer(): void {
  moveFrame = 0;
  const event = lastMove;
  lastMove = null;
  if (!event || !__EDITOR_MODE_DETECT__ || waitsForTouchEditing()) return;
  const target = elementOf(event.target);
  if (!target?.isConnected) return;
  const onPage = !isOverlayElement(target);
  // The page's hover styles work in every state of the frame.
  if (onPage && !event.buttons) __pinHoverFor(target);
  if (__EDITOR_READONLY || commitForkOpen()) return;

  const { clientX: x, clientY: y } = event;
  notePointerPlace(x, y);
  handleEdgeBandMouseMove(event);
  if (target === lastTarget) return;
  if (!onPage) {
    // On the way to a handle, a pill or a grip, what they belong to stays as it is.
    __lxCancelHoverSwitch();
    lastTarget = null;
    return;
  }
  if (event.buttons || __lxGestureInFlight()) return;
  lastTarget = target;
  if (playOwns(event) || isWritingBlock() || sheets.sheetEntryCell(target)) {
    __lxHidePencil();
    return;
  }
  __lxSyncTableGrip(target, x, y);
  showHoverFor(hoverTargetFor(target, x, y));
}

function showHoverFor(el: Element | null): void {
  if (!el || el === selectedElement) {
    if (pencilShows()) switchHoverSoon(__lxHidePencil);
    else __lxHidePencil();
    return;
  }
  if (el === __lxPencilFor) {
    __lxCancelHoverSwitch();
    return;
  }
  // The pill is only reached across what lies between: it waits for a moment before it goes elsewhere.
  if (pencilShows()) switchHoverSoon(() => el.isConnected && __lxShowPencilFor(el));
  else __lxShowPencilFor(el);
}

/** Text that is edited as one block has the pointer to itself. */
function isWritingBlock(): boolean {
  const typing = textEditing.editingElement();
  return typing !== null && !textEditing.isCaretTextHost(typing);
}

function leavePage(): void {
  lastTarget = null;
  __pinHoverFor(null);
  __lxHidePencil();
  clearEdgeHoverCursor();
}

function noteScroll(): void {
  __lxReanchorTableGrip();
  if (__lxScrollRaf) return;
  __lxScrollRaf = requestAnimationFrame(() => {
    __lxScrollRaf = 0;
    lastTarget = null;
    __lxReanchorAfterScroll();
    positionMultiHighlights();
  });
}
