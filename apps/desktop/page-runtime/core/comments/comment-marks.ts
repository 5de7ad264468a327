/** A border and a badge over each commented element, which follow it while the page scrolls and changes. */
import { OVERLAY_ATTR, RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { i18n } from '../frame/frame-strings.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { chromeElement, chromeStyle } from '../frame/runtime-chrome.ts';
import { getElementId } from '../identity/element-ids.ts';
import { tkIcon, tkRoot } from '../tool-kit/tool-elements.ts';
import { defineToolCss, tkCss } from '../tool-kit/tool-styles.ts';
import { elementById, scrollToCommented } from './comment-places.ts';
import { commentWidget } from './loaded-widget.ts';

export function installCommentMarks(): void {
  onHostMessage('comment:highlight', highlightCommented);
  onHostMessage('comment:set-view', (mode) => {
    // How much is shown is for the stylesheet to say.
    document.documentElement.setAttribute(VIEW_ATTR, mode);
  });
}

/** Marks these elements and no others. */
export function highlightCommented(ids: string[]): void {
  // The ids come by message, so their form is checked here: anything but an array counts as an
  // empty list, which clears all marks, and entries that aren't strings are dropped.
  const wanted = Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [];
  // The same ids in the same order keep their marks and are only placed anew; another order builds
  // them again. A layer that has been taken out of the page is rebuilt even for the same ids.
  if (layer?.isConnected && wanted.join(' ') === marks.map(({ id }) => id).join(' ')) {
    placeSoon();
    return;
  }
  layer?.remove();
  layer = null;
  marks = [];
  // Ends the listeners and the size observer of the previous set, which would otherwise pile up
  // with each new list.
  following?.abort();
  if (!wanted.length) return;
  ensureStyles();
  layer = chromeElement('div', 'comment-marks');
  marks = wanted.map(markFor);
  layer.append(...marks.flatMap(({ border, badge }) => [border, badge]));
  document.body.append(layer);
  follow();
  placeMarks();
}

/** Whether somebody has commented on the element, or on words right in it. */
export function isCommented(el: Element): boolean {
  // Goes by the ids asked for, not by what is drawn: an element whose mark is hidden still counts,
  // its ancestors don't.
  return marks.length > 0 && marks.some(({ id }) => id === getElementId(el));
}

interface Mark {
  id: string;
  border: HTMLElement;
  badge: HTMLElement;
  /**
   * Looked up on placing, and again once it has left the page; null while no element has the id.
   */
  el: Element | null;
}

/** On the root element: "expand", "minimize" or "hide". */
const VIEW_ATTR = `${RUNTIME_ATTR_PREFIX}comment-view`;
/**
 * With an element's right edge at 500 and its top at 100, the badge stands at left 468, top 79.
 * Being 20px in size, it ends 12px before that edge and 1px above the element.
 */
const BADGE_FROM_RIGHT = 32;
const BADGE_ABOVE = 21;

let layer: HTMLElement | null = null;
let marks: Mark[] = [];
let following: AbortController | null = null;
/**
 * The animation frame that is pending, 0 when none is.
 */
let placing = 0;

function markFor(id: string): Mark {
  const border = chromeElement('div', 'comment-border');
  const badge = tkRoot('lxk-comment-badge', 'comment-badge', 'button');
  badge.type = 'button';
  badge.setAttribute('data-comment-badge-id', id);
  badge.setAttribute('aria-label', i18n('comments.open'));
  badge.title = i18n('comments.open');
  badge.append(tkIcon('message', 12, 2.4));
  // Keeps focus and text selection where they are when the badge is pressed with the mouse.
  badge.addEventListener('mousedown', (event) => event.preventDefault());
  badge.addEventListener('click', () => commentWidget?.openThreadsOf(id));
  // It stands over the page: the browser scrolls nowhere for whoever has come to it by key.
  badge.addEventListener('focus', () => {
    // In a window 800px high, a badge at 300 stays put, while one at 500 or above the upper edge
    // brings its element to the middle.
    const { top } = badge.getBoundingClientRect();
    if (top < 0 || top > innerHeight / 2) scrollToCommented(id);
  });
  return { id, border, badge, el: null };
}

function follow(): void {
  following = new AbortController();
  const { signal } = following;
  // Scroll events of inner containers don't bubble, so they are caught on the way down. Marks move
  // at once here, not a frame later.
  document.addEventListener('scroll', placeMarks, { capture: true, passive: true, signal });
  addEventListener('resize', placeSoon, { signal });
  document.addEventListener('input', placeSoon, { capture: true, signal });
  const sizes = new ResizeObserver(placeSoon);
  sizes.observe(document.body);
  // An observer takes no signal and has to be disconnected by hand.
  signal.addEventListener('abort', () => sizes.disconnect());
}

/**
 * Gathers any number of changes into one placing in the next frame.
 */
function placeSoon(): void {
  if (!placing) placing = requestAnimationFrame(placeMarks);
}

function placeMarks(): void {
  cancelAnimationFrame(placing);
  // Without this reset, placeSoon would take a frame for pending forever and never ask for
  // another.
  placing = 0;
  // Everything is measured before anything is moved, so that the page is laid out once.
  const boxes = marks.map((mark) => {
    if (!mark.el?.isConnected) mark.el = elementById(mark.id);
    const box = mark.el?.getBoundingClientRect();
    // An element without width and height, such as one that isn't displayed, has its mark hidden
    // until a later placing finds it with a size.
    return box?.width || box?.height ? box : null;
  });
  marks.forEach(({ border, badge }, i) => {
    const box = boxes[i];
    border.hidden = badge.hidden = !box;
    if (!box) return;
    // Viewport coordinates fit as they are, since border and badge are both fixed.
    border.style.left = `${box.left}px`;
    border.style.top = `${box.top}px`;
    border.style.width = `${box.width}px`;
    border.style.height = `${box.height}px`;
    tkCss(badge, { left: `${box.right - BADGE_FROM_RIGHT}px`, top: `${box.top - BADGE_ABOVE}px` });
  });
}

/**
 * Minimized, the borders go and the badges stay; "hide" takes away the whole layer.
 */
function ensureStyles(): void {
  chromeStyle(
    'lx-comment-marks',
    'comment-marks-css',
    `[${OVERLAY_ATTR}="comment-border"] {
      all: initial;
      position: fixed !important;
      z-index: 2147482800 !important;
      display: block;
      box-sizing: border-box !important;
      border-radius: 4px !important;
      outline: 1px solid rgba(217,155,20,0.45) !important;
      outline-offset: 3px !important;
      pointer-events: none !important;
    }
    [${OVERLAY_ATTR}="comment-border"][hidden],
    [${VIEW_ATTR}="minimize"] [${OVERLAY_ATTR}="comment-border"],
    [${VIEW_ATTR}="hide"] [${OVERLAY_ATTR}="comment-marks"] { display: none !important; }`,
  );
  defineToolCss('comment-badge', BADGE_CSS);
}

const BADGE_CSS = `
.lxk-comment-badge {
  position: fixed;
  z-index: 2147482801;
  display: grid;
  place-items: center;
  width: 20px;
  height: 20px;
  padding: 0;
  border: 0;
  border-radius: 10px 10px 10px 3px;
  background: light-dark(#f3c452, #e7b765);
  color: #3d2c05;
  box-shadow: var(--ds-shadow-1);
  cursor: pointer;
  transition: scale var(--ds-quick) var(--ds-ease);
}
.lxk-comment-badge:hover { scale: 1.15; }
.lxk-comment-badge::after { content: ""; position: absolute; inset: -8px; }
`;
