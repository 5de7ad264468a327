/**
 * What the page looks like while a box is dragged over it. It is told by marks of the runtime, never by the page's own
 * styles: whatever happens meanwhile, none of it is saved.
 */
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { __lxSetDragMode } from '../../core/hover/gesture-phase.ts';

const LIFTED = 'data-lxp-lifted';
const OPENED = 'data-lxp-opened';
const DRAGGING = 'data-lxp-dragging';
const TAKEN = 'data-lxp-taken';

/**
 * Raises an element above its neighbours, and lets it out of its container. Answers what puts both back. A container that
 * is scrolled stays closed: it would lose its place.
 */
export function beginDragLift(el: HTMLElement, container?: HTMLElement | null): () => void {
  look();
  el.setAttribute(LIFTED, '');
  const isClipped = container && /hidden|clip/.test(getComputedStyle(container).overflow);
  const opens = isClipped && !container.scrollTop && !container.scrollLeft;
  container?.setAttribute(OPENED, opens ? 'wide' : '');
  return () => {
    el.removeAttribute(LIFTED);
    container?.removeAttribute(OPENED);
  };
}

/** Takes an element out of sight, with the room that it had. Answers what puts it back. */
export function takeFromFlow(el: Element): () => void {
  look();
  el.setAttribute(TAKEN, '');
  return () => el.removeAttribute(TAKEN);
}

/**
 * The hand over the page, and no words selected on the way. Only a selection that has begun needs a page without any words to
 * select: there, the browser looks for some through all of the text with every picture.
 */
export function beginDragMode(): void {
  look();
  document.addEventListener('selectstart', refuse, true);
  document.addEventListener('selectionchange', letWordsGo);
  document.body.setAttribute(DRAGGING, hasWords() ? 'words' : '');
  __lxSetDragMode(true);
}

export function endDragMode(): void {
  document.removeEventListener('selectstart', refuse, true);
  document.removeEventListener('selectionchange', letWordsGo);
  document.body.removeAttribute(DRAGGING);
  __lxSetDragMode(false);
}

function refuse(event: Event): void {
  event.preventDefault();
}

/** A hand that sets out slowly has begun to select before the drag does, over no letter yet. */
function letWordsGo(): void {
  if (document.body.getAttribute(DRAGGING) !== '' || !hasWords()) return;
  document.body.setAttribute(DRAGGING, 'words');
  getSelection()?.removeAllRanges();
}

function hasWords(): boolean {
  return getSelection()?.isCollapsed === false;
}

function look(): void {
  chromeStyle(
    'lx-drag-look',
    'drag-look',
    `[${LIFTED}] { z-index: 2147483646 !important; transition: none !important; }
/* Below the lines that show where the box will land. */
[${OPENED}] { z-index: 2147483644 !important; }
[${OPENED}="wide"] { overflow: visible !important; }
[${TAKEN}] { display: none !important; }
body[${DRAGGING}] { cursor: grabbing !important; }
body[${DRAGGING}="words"] { user-select: none !important; }`,
  );
}
