/** The line around what the pointer is on: it says what a click would pick, before the click. */
import { chromeElement } from '../frame/runtime-chrome.ts';
import { playingObjectOf } from '../locks/play-objects.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { CHROME_EASE, HOVER_RING_CSS, KEEPS_COLOURS } from '../selection/chrome-look.ts';
import { isCanvasSurface } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { gesturePhase, setGesturePhase, settleGesturePhase } from './gesture-phase.ts';
import { __lxIsLeafInteractive } from './hover-target.ts';

/**
 * Set only once an outline is really placed, and null again as soon as it is cleared. The pill's
 * code reads it after scrolling to place the outline anew.
 */
export let __lxHoverOutlineFor: Element | null = null;

export function __lxShowHoverOutline(el: Element): void {
  if (el === selectedElement || isCanvasSurface(el) || standsAside(el)) {
    __lxClearHoverOutline();
    return;
  }
  setGesturePhase('hover', el);
  const { cx, cy, w, h, deg } = canvas.rotatedBoxGeometry(el);
  // Both sides must reach 4 px: a box of 200 by 3 gets no outline. Clearing also gives back the
  // hover phase that was set just above.
  if (w < 4 || h < 4) {
    __lxClearHoverOutline();
    return;
  }
  const outline = __lxEnsureHoverOutline();
  // The size watcher calls this function again for the same element, so a new watcher is made only
  // when the element changes.
  if (el !== __lxHoverOutlineFor) __lxWatchHoverSize(el);
  __lxHoverOutlineFor = el;
  const { style } = outline;
  // The box is placed unturned around its centre, and the rotation then turns it about that
  // centre. With cx 100 and w 40, left is 80px.
  style.left = `${cx - w / 2}px`;
  style.top = `${cy - h / 2}px`;
  style.width = `${w}px`;
  style.height = `${h}px`;
  style.transform = deg ? `rotate(${deg}deg)` : '';
  style.background = __lxIsLeafInteractive(el) ? 'rgba(13,148,136,0.10)' : '';
  style.display = 'block';
}

export function __lxClearHoverOutline(): void {
  if (__lxHoverOutline) __lxHoverOutline.style.display = 'none';
  __lxHoverResizeObs?.disconnect();
  __lxHoverResizeObs = null;
  __lxHoverOutlineFor = null;
  // Only the hover phase is given up here; a selection, typing or a drag keeps its own.
  if (gesturePhase() === 'hover') settleGesturePhase();
}

export function __lxEnsureHoverOutline(): HTMLElement {
  // An outline that is no longer in the body is made anew, for instance after the body's content
  // was replaced.
  if (__lxHoverOutline && document.body.contains(__lxHoverOutline)) return __lxHoverOutline;
  __lxHoverOutline = chromeElement('div', 'hover-outline');
  // The reset has to come first, or it would undo the declarations after it. Without
  // pointer-events:none the outline itself would be hit instead of the element below it.
  __lxHoverOutline.style.cssText = [
    'all:initial',
    'position:fixed',
    'display:none',
    'box-sizing:border-box',
    'pointer-events:none',
    'border-radius:3px',
    'z-index:2147482900',
    `box-shadow:${HOVER_RING_CSS};${KEEPS_COLOURS}`,
    `transition:box-shadow 0.12s ${CHROME_EASE},border-color 0.12s,opacity 0.12s`,
  ].join(';');
  document.body.append(__lxHoverOutline);
  return __lxHoverOutline;
}

/** Hover chrome leaves alone what has an editor of its own, what plays, and the flowing text of a document. */
export function standsAside(el: Element): boolean {
  return documents.lxOwnsMedia(el) || playingObjectOf(el) !== null || isFlowingText(el);
}

let __lxHoverOutline: HTMLElement | null = null;
let __lxHoverResizeObs: ResizeObserver | null = null;

/**
 * Text with a caret context counts as flowing unless the element is an object in that text or a
 * control of the document.
 */
function isFlowingText(el: Element): boolean {
  if (!textEditing.caretContextFor(el)) return false;
  return !canvas.caretObjectFor(el) && !documents.isDocProseControl(el);
}

function __lxWatchHoverSize(el: Element): void {
  __lxHoverResizeObs?.disconnect();
  let frame = 0;
  let first = true;
  __lxHoverResizeObs = new ResizeObserver(() => {
    // The first report only says that watching has begun.
    if (first) {
      first = false;
      return;
    }
    // Several reports before the next frame lead to one redraw.
    if (frame) return;
    frame = requestAnimationFrame(() => {
      frame = 0;
      // Disconnecting the observer doesn't cancel a frame already asked for, so by now the outline
      // may be hidden or belong to another element.
      const shown = __lxHoverOutline?.style.display === 'block';
      if (shown && el === __lxHoverOutlineFor && el.isConnected) __lxShowHoverOutline(el);
    });
  });
  __lxHoverResizeObs.observe(el);
}
